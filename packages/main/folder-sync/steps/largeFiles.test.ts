/*
 * Checks two calculations with fixed numbers: the part size for a file, and the wait after a
 * failed abort.
 */
import { expect, test } from 'vitest';
import { computeAdaptivePartSize } from './adaptivePartSize.ts';
import { nextAbortAttemptDelay } from './discardUpload.ts';

const mebibyte = 1024 ** 2;

test.each([
  [100 * mebibyte + 1, 10],
  [9000 * 10 * mebibyte, 10],
  [9000 * 10 * mebibyte + 1, 11],
  [200 * 1024 * mebibyte, 23],
  [5 * 1024 ** 2 * mebibyte, 583],
])('a file of %i bytes is sent in parts of %i MiB', (size, partSize) => {
  // 200 GiB over 9000 parts is 22.8 MiB, rounded up to 23.
  expect(computeAdaptivePartSize(size)).toBe(partSize * mebibyte);
});

test('waits longer after each failed abort, up to an hour', () => {
  // Doubles from 60 seconds; the seventh, 3840, is cut to 3600.
  const delays = [1, 2, 6, 7, 5000].map(nextAbortAttemptDelay);
  expect(delays.map((delay) => delay / 1000)).toEqual([60, 120, 1920, 3600, 3600]);
});
