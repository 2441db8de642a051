import { longestRange, shortestRange, usualRange } from './limits.ts';

/** In milliseconds. */
const slow = 4000;
/** In milliseconds. No answer from nearby takes so long to begin. */
const far = 10;

/** A range that has arrived. Times are in milliseconds. */
export interface ReceivedRange {
  size: number;
  /** From the request to the last byte. */
  time: number;
  /** The shortest time in which any answer of the storage has begun. */
  distance: number;
}

/** How long the next ranges are to be, after they have been of this length. */
export function nextLength(length: number, { size, time, distance }: ReceivedRange): number {
  if (time > slow) return Math.max(length / 2, shortestRange);
  // A range that is so many times as long is not slow, either.
  const times = Math.floor(slow / 2 / time);
  const longest = isFar({ size, time, distance }) ? longestRange : usualRange;
  return Math.max(length, Math.min(size * times, longest));
}

/**
 * Whether the storage is far away for so fast a line: nothing would arrive for so much of a range's time that the others
 * do not fill the line meanwhile.
 */
export function isFar({ size, time, distance }: ReceivedRange): boolean {
  const usualTime = distance + (time - distance) * (usualRange / size);
  return distance > Math.max(far, usualTime / 4);
}
