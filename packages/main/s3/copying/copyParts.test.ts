/*
 * Checks how many byte ranges an object is split into, and where the first and last lie.
 */
import { expect, it } from 'vitest';
import { partRanges } from './copyParts.ts';

// One byte beyond 10,000 parts of 104857600 makes each but the last a byte larger.
it.each([
  [5_368_709_120, 52, 'bytes=0-104857599', 'bytes=5347737600-5368709119'],
  [1_048_576_000_000, 10_000, 'bytes=0-104857599', 'bytes=1048471142400-1048575999999'],
  [1_048_576_000_001, 10_000, 'bytes=0-104857600', 'bytes=1048471152399-1048576000000'],
])('copies %i bytes in %i parts', (size, count, first, last) => {
  const ranges = partRanges(size);
  expect([ranges.length, ranges[0], ranges.at(-1)]).toEqual([count, first, last]);
});
