import { useEffect } from 'react';
import { inspectorStore } from '../inspector/inspectorStore.ts';

/** Opens the command palette with Cmd+K or Ctrl+K, wherever the focus is. */
export function usePaletteShortcut(): void {
  useEffect(() => {
    const open = (event: KeyboardEvent) => {
      if (!(event.metaKey || event.ctrlKey) || event.key.toLowerCase() !== 'k') return;
      event.preventDefault();
      event.stopPropagation();
      inspectorStore.getState().setPaletteOpen(true);
    };
    window.addEventListener('keydown', open, true);
    return () => window.removeEventListener('keydown', open, true);
  }, []);
}
