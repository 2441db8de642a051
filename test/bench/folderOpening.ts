import type { JSHandle, Locator, Page } from 'playwright-core';

interface Opening {
  start: number;
  /** When the first frame with the folder's files was painted. */
  painted: Promise<number>;
}

/**
 * Opens a folder and answers how many milliseconds after the click the first frame with its files was painted. The
 * folder gets the focus only then: the program reads ahead while the mouse rests on one.
 */
export async function openFolder(page: Page, name: string): Promise<number> {
  const row = folderRow(page, name);
  const opening = await watchOpening(row);
  await row.evaluate((folder: HTMLElement, opening) => {
    opening.start = performance.now();
    folder.focus();
    folder.click();
  }, opening);
  return await timeOf(opening);
}

/**
 * Opens a folder with the mouse and answers how many milliseconds after the release of its button the first frame with
 * the files was painted. The program has read ahead by then, since the pointer came to the folder.
 */
export async function openFolderByHand(page: Page, name: string): Promise<number> {
  const row = folderRow(page, name);
  const { x, y, height } = (await row.boundingBox())!;
  const opening = await watchOpening(row);
  await row.evaluate((folder: HTMLElement, opening) => {
    folder.addEventListener('pointerup', ({ timeStamp }) => {
      opening.start = timeStamp;
    });
  }, opening);
  await page.mouse.move(x + 100, y + height / 2);
  await page.mouse.down();
  await page.waitForTimeout(80);
  await page.mouse.up();
  return await timeOf(opening);
}

const folderRow = (page: Page, name: string) => page.locator(`tr[aria-label="Open folder ${name}"]`);

const timeOf = (opening: JSHandle<Opening>) =>
  opening.evaluate(async (opening) => (await opening.painted) - opening.start);

async function watchOpening(row: Locator): Promise<JSHandle<Opening>> {
  return await row.evaluateHandle((): Opening => {
    const file = 'tr[aria-label^="Open object"]';
    if (document.querySelector(file)) throw new Error('There are files on the screen already.');
    const { promise: painted, resolve } = Promise.withResolvers<number>();
    // Tells of an element once it was part of a frame.
    const frames = new IntersectionObserver(() => {
      frames.disconnect();
      resolve(performance.now());
    });
    const changes = new MutationObserver(() => {
      const row = document.querySelector(file);
      if (!row) return;
      changes.disconnect();
      frames.observe(row);
    });
    changes.observe(document, { subtree: true, childList: true });
    return { start: 0, painted };
  });
}
