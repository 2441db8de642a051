/*
 * Reduces the edits held in three stores and the filled forms to four booleans, and tells the
 * program which kinds are unsaved. The list goes out once on mount, even when empty, and again
 * whenever one of the booleans changes.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { textEditsStore } from '../../objects/index.ts';
import { accessEditsStore, unsavedHandlerStore } from '../../window/index.ts';
import { useFilledForms } from './useFilledForms.ts';

/** Lets the program ask before it ends, or the window closes, while there are unsaved edits. */
export function useUnsavedEdits(): void {
  // The selector yields a boolean, so going from one edit to two sends nothing.
  const ofPermissions = useStore(accessEditsStore, ({ edits }) => edits.length > 0);
  const ofTexts = useStore(textEditsStore, ({ edits }) => edits.length > 0);
  const ofHandler = useStore(unsavedHandlerStore, ({ isUnsaved }) => isUnsaved);
  const ofForms = useFilledForms();
  useEffect(() => {
    const edited = [
      ...(ofPermissions ? ['permissions' as const] : []),
      ...(ofTexts || ofHandler ? ['texts' as const] : []),
      ...(ofForms ? ['forms' as const] : []),
    ];
    void api.tellOfUnsavedEdits(edited).catch(console.warn);
  }, [ofPermissions, ofTexts, ofHandler, ofForms]);
}
