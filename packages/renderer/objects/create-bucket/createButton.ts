/** The sidebar's button that makes buckets. It stands over their list, and only there. */
export function findCreateButton(): HTMLElement | null {
  return document.querySelector('[data-create-bucket-trigger]');
}

/**
 * For a dialog that closes: gives the focus to the sidebar's create button when what had it before is gone, such as the
 * button that offers to make the first bucket.
 */
export function focusCreateButton(): void {
  // The dialog looks for what had it right after this.
  queueMicrotask(() => {
    if (document.activeElement === document.body) findCreateButton()?.focus();
  });
}
