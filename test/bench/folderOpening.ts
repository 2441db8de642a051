import type { Page } from 'playwright-core';

/**
 * Opens a folder and answers how many milliseconds after the click the first frame with its files was painted. The
 * folder gets the focus only then: the program reads ahead while the mouse rests on one.
 */
export async function openFolder(page: Page, name: string): Promise<number> {
  const row = page.locator(`tr[aria-label="Open folder ${name}"]`);
  return await row.evaluate(async (folder: HTMLElement) => {
    const file = 'tr[aria-label^="Open object"]';
    if (document.querySelector(file)) throw new Error('There are files on the screen already.');
    const { promise: painted, resolve } = Promise.withResolvers<void>();
    // Tells of an element once it was part of a frame.
    const frames = new IntersectionObserver(() => {
      frames.disconnect();
      resolve();
    });
    const changes = new MutationObserver(() => {
      const row = document.querySelector(file);
      if (!row) return;
      changes.disconnect();
      frames.observe(row);
    });
    changes.observe(document, { subtree: true, childList: true });
    const start = performance.now();
    folder.focus();
    folder.click();
    await painted;
    return performance.now() - start;
  });
}
