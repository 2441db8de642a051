/*
 * Pins the arithmetic of the upload estimates: the cost, the speeds taken from earlier runs, and
 * the time that follows from the median speed.
 */
import { expect, test } from 'vitest';
import {
  bytesPerSecondSamplesFromHistory,
  estimateUploadCost,
  estimateUploadTimeSeconds,
} from './uploadEstimate.ts';

test('an upload costs its requests once and its storage each month', () => {
  expect(estimateUploadCost({ bytes: 1024 ** 3, fileCount: 1000, region: 'EU-NORTH-1' })).toEqual({
    region: 'eu-north-1',
    bytes: 1024 ** 3,
    fileCount: 1000,
    storageMonthlyUsd: 0.0228,
    putRequestsUsd: 0.005,
    totalUpfrontUsd: 0.005,
    storagePricePerGbMonth: 0.0228,
    disclaimer: expect.stringContaining('Estimate only'),
  });
  // Negative bytes become 0 and 2.9 files become 2, which cost 2 / 1000 * 0.005 = 0.00001. Without
  // a Region the default price applies.
  expect(estimateUploadCost({ bytes: -5, fileCount: 2.9 })).toMatchObject({
    region: '',
    bytes: 0,
    fileCount: 2,
    storageMonthlyUsd: 0,
    putRequestsUsd: expect.closeTo(0.00001, 12),
    storagePricePerGbMonth: 0.025,
  });
  expect(estimateUploadCost({ bytes: Number.NaN })).toMatchObject({ bytes: 0, fileCount: 0 });
});

// Sorted, the speeds 10, 20 and 1000 have the median 20, so 100 bytes take 5 seconds. With four
// speeds the middle two, 20 and 30, average 25, which gives 4.
test.each([
  [0, [], 0],
  [Number.NaN, [10], 0],
  [100, [], undefined],
  [100, [0, -1, Number.NaN, Number.POSITIVE_INFINITY], undefined],
  [100, [10, 1000, 20], 5],
  [100, [30, 10, 1000, 20], 4],
])('%d bytes at speeds of %j take %s seconds', (bytes, speeds, seconds) => {
  expect(estimateUploadTimeSeconds(bytes, speeds)).toBe(seconds);
});

test('only runs that went well and transferred something tell how fast uploads are', () => {
  const run = { status: 'success', bytesTransferred: 5_000_000, durationMs: 2000 };
  const others = [
    { status: 'failed' },
    { bytesTransferred: 0 },
    { bytesTransferred: null },
    { durationMs: 0 },
  ];
  // Each of the others spoils one field of the good run, so only the first and the last count.
  const history = [run, ...others.map((other) => ({ ...run, ...other })), { ...run, durationMs: 1000 }];
  expect(bytesPerSecondSamplesFromHistory(history)).toEqual([2_500_000, 5_000_000]);
});
