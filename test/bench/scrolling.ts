import type { Locator, Page } from 'playwright-core';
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
  const frames = await spinWheel(page, middle, [rows * height]);
  return { frames, rows: Math.abs((await indexOf()) - from) };
}

/**
 * Scrolls an element so many pixels down and up, a short one several times, and answers with the milliseconds between the
 * frames.
 */
export async function scrollToAndFro(page: Page, element: Locator, distance: number): Promise<number[]> {
  const { x, y, width, height } = (await element.boundingBox())!;
  const most = await element.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight);
  const way = Math.min(most, distance);
  const ways = Array.from({ length: Math.round(distance / way) }, () => [way, -way]).flat();
  return await spinWheel(page, { x: x + width / 2, y: y + height / 2 }, ways);
}

/**
 * Scrolls by so many pixels after each other, down or, when negative, up, and answers with the milliseconds between the
 * frames.
 */
export async function spinWheel(
  page: Page,
  place: { x: number; y: number },
  distances: readonly number[],
): Promise<number[]> {
  const devTools = await page.context().newCDPSession(page);
  const framesSoFar = await watchFrames(page);
  for (const distance of distances) {
    await devTools.send('Input.synthesizeScrollGesture', {
      ...place,
      yDistance: -distance,
      speed,
      gestureSourceType: 'mouse',
      preventFling: true,
    });
  }
  const frames = await framesSoFar();
  await devTools.detach();
  return frames;
}
