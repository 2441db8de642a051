/*
 * Collects the timestamps of animation frames in an object that lives in the page; the returned
 * function ends the loop and reads them through a handle.
 */
import type { Page } from 'playwright-core';

/** Watches the window's frames until it is asked for the milliseconds between them. */
export async function watchFrames(page: Page): Promise<() => Promise<number[]>> {
  const watch = await page.evaluateHandle(() => {
    const watch = { times: [] as number[], goesOn: true };
    const look = (time: number) => {
      watch.times.push(time);
      if (watch.goesOn) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
    return watch;
  });
  return async () => {
    const times = await watch.evaluate((watch) => {
      watch.goesOn = false;
      return watch.times;
    });
    // After slice(1), the index points to the frame before: 0, 16 and 33 give 16 and 17.
    return times.slice(1).map((time, index) => time - times[index]!);
  };
}
