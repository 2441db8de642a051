/** How many connections receive large objects, for all downloads together. */
export const connectionCount = 8;

/** In bytes. Each connection has a buffer of this size. */
export const longestRange = 4 * 1024 * 1024;
