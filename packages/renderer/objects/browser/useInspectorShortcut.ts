import { useEffect } from 'react';
import { inspectorStore, tellNotHereYet } from '../../window/index.ts';

/** Where the keys are for writing, or for a dialog. */
const elsewhere =
  'input:not([type=checkbox]), textarea, select, [contenteditable], [role=dialog], [role=alertdialog]';

/** Ctrl+\ or ⌘\ opens and closes the Inspector; with Shift it is for the bucket's permissions there. */
export function useInspectorShortcut(): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const { key, ctrlKey, metaKey, shiftKey, target } = event;
      if (!(ctrlKey || metaKey) || (key !== '\\' && key !== '|')) return;
      if ((target as Element).closest(elsewhere)) return;
      event.preventDefault();
      if (shiftKey) tellNotHereYet('The permissions editor');
      else void inspectorStore.getState().toggleOpen();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
