/** How many connections receive large objects, for all downloads together. */
export const connectionCount = 8;

/** In bytes. Each connection has a buffer of this size. */
export const longestRange = 4 * 1024 * 1024;

/** In bytes. Up to here an object is received in one piece, before any of it is written. */
export const longestWholeObject = 1024 * 1024;
