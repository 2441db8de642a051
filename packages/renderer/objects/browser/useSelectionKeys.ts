import { pressedLetter } from '@corvane/bridge/pressedLetter.ts';
import { useEffect, useEffectEvent } from 'react';
import { areKeysTaken } from './areKeysTaken.ts';

interface Selection {
  selectAll: () => void;
  clear: () => void;
}

/** Ctrl+A or ⌘+A checks the shown objects, wherever in the window the focus is; Escape unchecks them. */
export function useSelectionKeys(isListShown: () => boolean, { selectAll, clear }: Selection): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, shiftKey, altKey, defaultPrevented } = event;
    if (shiftKey || altKey || defaultPrevented || areKeysTaken(event) || !isListShown()) return;
    const hasCommand = ctrlKey || metaKey;
    if (hasCommand && pressedLetter(event) === 'a') {
      // The browser would mark the page's text.
      event.preventDefault();
      selectAll();
    } else if (!hasCommand && key === 'Escape') clear();
  });
  useEffect(() => {
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
