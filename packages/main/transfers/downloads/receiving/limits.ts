/** How many connections receive large objects, for all downloads together. */
export const connectionCount = 8;

/** In bytes. With a range of this length on each connection, any line is full, unless it is fast and the storage far away. */
export const usualRange = 4 * 1024 * 1024;

/** In bytes. Each connection has a buffer of this size, which takes up as much memory as its longest range has. */
export const longestRange = 4 * usualRange;

/** In bytes. A range should take no more than a few seconds: what waits for one before it is lost at a stop. */
export const shortestRange = usualRange / 16;

/** In bytes. A larger object is worth several connections; of a smaller one nothing is written before all has arrived. */
export const longestWholeObject = 2 * usualRange;
