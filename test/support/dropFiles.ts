import type { Locator } from 'playwright-core';

/** Drops files and folders of this computer on an element of the window, as a user does from the desktop. */
export async function dropFiles(target: Locator, paths: string[]): Promise<void> {
  const page = target.page();
  const box = await target.boundingBox();
  if (!box) throw new Error(`${target} is not to be seen.`);
  const session = await page.context().newCDPSession(page);
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    // No hand is faster, and the program gets ready to tell the paths meanwhile.
    if (type === 'drop') await new Promise((resolve) => setTimeout(resolve, 200));
    await session.send('Input.dispatchDragEvent', {
      type,
      x: box.x + box.width / 2,
      y: box.y + box.height / 2,
      data: { items: [], files: paths, dragOperationsMask: 1 },
    });
  }
  await session.detach();
}
