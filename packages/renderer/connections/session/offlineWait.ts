/** Milliseconds between two looks whether the network is back. */
export const offlineWait = 10_000;
