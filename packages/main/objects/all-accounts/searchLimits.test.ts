/*
 * Checks that values which are not usable numbers give the defaults, and that others are cut to
 * whole numbers within bounds.
 */
import { expect, test } from 'vitest';
import { normalizeGlobalSearchLimits } from './searchLimits.ts';

// The string "70" gives 50.
test.each([
  [undefined, undefined, 50, 10_000],
  ['70', Number.NaN, 50, 10_000],
  [0, 10, 1, 1000],
  [500, 1_000_000, 100, 100_000],
  [7.9, 2500.5, 7, 2500],
])('of %s hits and %s objects a search takes %i and %i', (results, objects, ...limits) => {
  const wanted = { maxResultsPerBucket: results, maxObjectsScannedPerBucket: objects };
  expect(Object.values(normalizeGlobalSearchLimits(wanted))).toEqual(limits);
});
