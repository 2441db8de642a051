/** The last key that was pressed anywhere in the window. */
let lastKey = '';
globalThis.addEventListener?.(
  'keydown',
  ({ key }) => {
    lastKey = key;
  },
  true,
);

/**
 * Whether the user has brought the focus to this control by the keyboard. A menu or dialog that has closed only gives it
 * back: no reason to explain the control, or to cover what is beside it.
 */
export function isWalkedTo(control: Element): boolean {
  return /^(Tab|Arrow|Home|End|Page)/.test(lastKey) && control.matches(':focus-visible');
}
