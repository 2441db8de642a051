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
  const usualTime = distance + (time - distance) * (usualRange / size);
  // Nothing would arrive for so much of it that the other connections do not fill the line meanwhile.
  const isFar = distance > Math.max(far, usualTime / 4);
  // A range that is so many times as long is not slow, either.
  const times = Math.floor(slow / 2 / time);
  return Math.max(length, Math.min(size * times, isFar ? longestRange : usualRange));
}
