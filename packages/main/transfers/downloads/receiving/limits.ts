/** How many connections receive one object at once. */
export const connectionCount = 8;

/** In bytes. Each connection has a buffer of this size. */
export const longestRange = 6 * 1024 * 1024;
