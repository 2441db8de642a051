const isWrittenIn = 'input:not([type=checkbox]), textarea, select, [contenteditable]';
const isOpen = ':is([role=dialog], [role=alertdialog], [role=menu], [role=listbox])[data-state=open]';

/** Whether the keys are for writing, or for a dialog or menu, so that they mean nothing to the list behind. */
export function areKeysTaken({ target }: KeyboardEvent): boolean {
  return (target as Element).closest(isWrittenIn) !== null || document.querySelector(isOpen) !== null;
}
