import { useEffect } from 'react';
import { inspectorStore } from '../../window/index.ts';
import { areKeysTaken } from './areKeysTaken.ts';

/** Ctrl+\ or ⌘\ opens and closes the Inspector; with Shift it shows the next of the bucket's permissions there. */
export function useInspectorShortcut(): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const { key, ctrlKey, metaKey, shiftKey } = event;
      if (!(ctrlKey || metaKey) || (key !== '\\' && key !== '|')) return;
      if (areKeysTaken(event)) return;
      event.preventDefault();
      const { toggleOpen, setOpen, cyclePermissionsTab } = inspectorStore.getState();
      if (!shiftKey) return void toggleOpen();
      void setOpen(true);
      void cyclePermissionsTab();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
