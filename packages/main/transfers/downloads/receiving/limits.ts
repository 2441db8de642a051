/** How many connections receive large objects, for all downloads together. */
export const connectionCount = 8;

/** In bytes. Each connection has a buffer of this size. */
export const longestRange = 4 * 1024 * 1024;

/** In bytes. A larger object is worth several connections; of a smaller one nothing is written before all has arrived. */
export const longestWholeObject = 2 * longestRange;
