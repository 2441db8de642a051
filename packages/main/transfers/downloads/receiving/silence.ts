/**
 * A connection on which nothing moves for so long is given up: that is what a computer finds after it slept. In
 * milliseconds.
 */
export const longestSilence = 30_000;

export function nothingArrived(): Error {
  const message = `Nothing has arrived for ${longestSilence / 1000} seconds.`;
  return Object.assign(new Error(message), { code: 'ETIMEDOUT' });
}
