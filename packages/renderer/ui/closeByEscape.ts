import type { KeyboardEvent } from 'react';

/** Closes a pane by Escape from each of its controls, unless a menu or a tooltip has taken the key for itself. */
export function closeByEscape(close: () => void): (event: KeyboardEvent) => void {
  return (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    close();
  };
}
