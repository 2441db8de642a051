import { useEffect } from 'react';
import { useStore } from 'zustand';
import { accessEditsStore } from '../../window/index.ts';

/** Lets the program ask before it ends while there are unsaved edits. */
export function useUnsavedEdits(): void {
  const areThere = useStore(accessEditsStore, ({ edits }) => edits.length > 0);
  useEffect(() => void api.tellOfUnsavedEdits(areThere).catch(console.warn), [areThere]);
}
