import { expect, test } from 'vitest';
import { nextLength, type ReceivedRange } from './rangeLength.ts';

const KiB = 1024;
const MiB = 1024 * KiB;

/** Asks for ranges until their length stays the same. Each takes the distance, and then its time on the line. */
function settle(bytesPerSecond: number, distance: number, length = 256 * KiB): number {
  for (let round = 0; round < 20; round++) {
    const range: ReceivedRange = {
      size: length,
      time: distance + (length / bytesPerSecond) * 1000,
      distance,
    };
    length = nextLength(length, range);
  }
  return length;
}

test.each([
  ['a fast line from nearby', 200 * MiB, 1, 4 * MiB],
  ['a fast line from far away', 200 * MiB, 60, 8 * MiB],
  ['an ordinary line from far away', 12 * MiB, 60, 4 * MiB],
  ['a slow line', 200 * KiB, 60, 256 * KiB],
])('takes as much at once over %s as it needs', (_, bytesPerSecond, distance, length) => {
  expect(settle(bytesPerSecond, distance)).toBe(length);
});

test('takes less as soon as a line has become slow', () => {
  expect(settle(200 * KiB, 60, 16 * MiB)).toBeLessThanOrEqual(MiB);
});
