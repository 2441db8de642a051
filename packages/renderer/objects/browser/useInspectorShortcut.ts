import { useEffect } from 'react';
import { inspectorStore, tellNotHereYet } from '../../window/index.ts';
import { areKeysTaken } from './areKeysTaken.ts';

/** Ctrl+\ or ⌘\ opens and closes the Inspector; with Shift it is for the bucket's permissions there. */
export function useInspectorShortcut(): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const { key, ctrlKey, metaKey, shiftKey } = event;
      if (!(ctrlKey || metaKey) || (key !== '\\' && key !== '|')) return;
      if (areKeysTaken(event)) return;
      event.preventDefault();
      if (shiftKey) tellNotHereYet('The permissions editor');
      else void inspectorStore.getState().toggleOpen();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
