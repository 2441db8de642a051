import { useEffect } from 'react';
import { useStore } from 'zustand';
import { textEditsStore } from '../../objects/index.ts';
import { accessEditsStore } from '../../window/index.ts';

/** Lets the program ask before it ends while there are unsaved edits. */
export function useUnsavedEdits(): void {
  const ofPermissions = useStore(accessEditsStore, ({ edits }) => edits.length > 0);
  const ofTexts = useStore(textEditsStore, ({ edits }) => edits.length > 0);
  useEffect(() => {
    const edited = [
      ...(ofPermissions ? ['permissions' as const] : []),
      ...(ofTexts ? ['texts' as const] : []),
    ];
    void api.tellOfUnsavedEdits(edited).catch(console.warn);
  }, [ofPermissions, ofTexts]);
}
