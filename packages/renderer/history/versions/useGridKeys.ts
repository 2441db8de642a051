import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';

/** The button in a table that has the keyboard, or had it last. */
interface Place {
  button: HTMLElement;
  row: number;
  /** How far right the button stands, in pixels. */
  left: number;
}

/**
 * Makes the buttons in a table's rows one stop of the Tab key: the arrow keys lead from row to row and from button to button.
 * When a row goes, the keyboard stays at its place.
 */
export function useGridKeys() {
  const table = useRef<HTMLTableElement>(null);
  const place = useRef<Place>(undefined);

  /** Has Tab lead to the button, or to the one that has taken its place. */
  const settle = (button = place.current?.button) => {
    const rows = rowsOf(table.current!);
    const row = rows.findIndex((buttons) => buttons.some((one) => one === button));
    if (button && row >= 0) place.current = { button, row, left: leftOf(button) };
    const { row: lastRow, left } = place.current ?? { row: 0, left: 0 };
    const stop = row < 0 ? nearestTo(left, rows[Math.min(lastRow, rows.length - 1)]) : button;
    for (const one of rows.flat()) one.tabIndex = one === stop ? 0 : -1;
    return stop;
  };

  // Rows and buttons come and go with each reading.
  useLayoutEffect(() => {
    const wasLost = place.current?.button.isConnected === false && document.activeElement === document.body;
    const stop = settle();
    if (wasLost) stop?.focus();
  });

  return {
    ref: table,
    role: 'grid',
    // A question about a row that is gone by then gives the keyboard back to the table.
    tabIndex: -1,
    onFocus({ target, currentTarget }: FocusEvent<HTMLElement>) {
      if (target !== currentTarget) settle(target);
      else if (target.matches(':focus-visible')) settle()?.focus();
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const next = place.current && buttonAfterKey(event, rowsOf(event.currentTarget), place.current);
      if (!next) return;
      event.preventDefault();
      next.focus();
    },
  };
}

function buttonAfterKey(
  { key, ctrlKey, metaKey }: KeyboardEvent,
  rows: HTMLElement[][],
  { button, row, left }: Place,
): HTMLElement | undefined {
  const buttons = rows[row] ?? [];
  const index = buttons.indexOf(button);
  const isFar = ctrlKey || metaKey;
  switch (key) {
    case 'ArrowDown':
      return nearestTo(left, rows[row + 1]);
    case 'ArrowUp':
      return nearestTo(left, rows[row - 1]);
    case 'ArrowRight':
      return buttons[index + 1];
    case 'ArrowLeft':
      return buttons[index - 1];
    case 'Home':
      return isFar ? nearestTo(left, rows[0]) : buttons[0];
    case 'End':
      return isFar ? nearestTo(left, rows.at(-1)) : buttons.at(-1);
    default:
      return undefined;
  }
}

const rowsOf = (table: HTMLElement) =>
  [...table.querySelectorAll('tbody tr')].map((row) => [...row.querySelectorAll('button')]);

const leftOf = (button: HTMLElement) => button.getBoundingClientRect().left;

function nearestTo(left: number, buttons: HTMLElement[] = []): HTMLElement | undefined {
  const distanceTo = (button: HTMLElement) => Math.abs(leftOf(button) - left);
  return buttons.toSorted((one, other) => distanceTo(one) - distanceTo(other))[0];
}
