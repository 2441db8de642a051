/** How many ranges of large objects are received at once, for all downloads together. */
export const receivedCount = 8;

/** How many are asked for at once: over a fast line from far away, most wait for the storage's answer at any moment. */
export const askedCount = 6 * receivedCount;

/** In bytes. With so many ranges of this length any line is full, unless it is fast and the storage far away. */
export const usualRange = 4 * 1024 * 1024;

/** In bytes. Each range that is received has a place of this size, which takes up as much memory as its longest range has. */
export const longestRange = 2 * usualRange;

/** In bytes. A range should take no more than a few seconds: what waits for one before it is lost at a stop. */
export const shortestRange = usualRange / 16;

/** In bytes. A larger object is worth several connections; of a smaller one nothing is written before all has arrived. */
export const longestWholeObject = 2 * usualRange;
