/** The failure of each request that this version does not answer yet, by which the window knows it. */
export const notBuiltYet = 'This is not available yet in this version of Corvane.';
