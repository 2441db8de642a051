import type { Page } from 'playwright-core';
import { watchFrames } from './frames.ts';

/** In pixels a second: a wheel that is spun as fast as it goes. */
const speed = 20_000;

export interface Scroll {
  /** The milliseconds between the frames. */
  frames: number[];
  /** How many rows passed. */
  rows: number;
}

/** Scrolls by so many rows as a mouse wheel does, up when negative. Rows that are not there yet are loaded on the way. */
export async function scrollBy(page: Page, rows: number): Promise<Scroll> {
  const row = page.locator('tr[data-row-index]').first();
  const indexOf = async () => Number(await row.getAttribute('data-row-index'));
  const { height } = (await row.boundingBox())!;
  const middle = await page.evaluate(() => ({ x: innerWidth / 2, y: innerHeight / 2 }));
  const from = await indexOf();
  const framesSoFar = await watchFrames(page);
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Input.synthesizeScrollGesture', {
    ...middle,
    yDistance: -rows * height,
    speed,
    gestureSourceType: 'mouse',
    preventFling: true,
  });
  await devTools.detach();
  return { frames: await framesSoFar(), rows: Math.abs((await indexOf()) - from) };
}
