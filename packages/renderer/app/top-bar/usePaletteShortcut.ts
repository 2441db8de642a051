import { pressedLetter } from '@corvane/bridge/pressedLetter.ts';
import { useEffect } from 'react';
import { flushSync } from 'react-dom';
import { inspectorStore } from '../../window/index.ts';

/** Opens the command palette with Cmd+K or Ctrl+K, wherever the focus is. */
export function usePaletteShortcut(): void {
  useEffect(() => {
    const open = (event: KeyboardEvent) => {
      if (!(event.metaKey || event.ctrlKey) || pressedLetter(event) !== 'k') return;
      event.preventDefault();
      event.stopPropagation();
      // Then the window takes no input.
      if (document.querySelector('[data-slot=busy-overlay]')) return;
      closeMenu();
      inspectorStore.getState().setPaletteOpen(true);
    };
    window.addEventListener('keydown', open, true);
    return () => window.removeEventListener('keydown', open, true);
  }, []);
}

/** An open menu would stay underneath, and be in the way afterwards. Its button has the focus then. */
function closeMenu(): void {
  const menu = document.activeElement?.closest('[role=menu]');
  if (!menu) return;
  const button = document.querySelector<HTMLElement>('[aria-haspopup=menu][aria-expanded=true]');
  flushSync(() => menu.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  button?.focus();
}
