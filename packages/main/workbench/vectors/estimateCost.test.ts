/*
 * Checks priceVectors against sums worked out by hand. At 1 MiB a vector, the count divided by
 * 1024 gives the stored GiB.
 */
import { expect, test } from 'vitest';
import { priceVectors } from './estimateCost.ts';

test('prices storage, queries and writing, with less for what queries find beyond the first vectors', () => {
  const size = { vectorCount: 1_100_000, storedBytes: 2 ** 20, searchedBytes: 2 ** 20 };
  const { storagePerMonth, queriesPerMonth, writtenOnce } = priceVectors(size, 1_000_000);
  expect(storagePerMonth).toBeCloseTo((1_100_000 / 1024) * 0.06);
  expect(writtenOnce).toBeCloseTo((1_100_000 / 1024) * 0.2);
  // 100,000 and 1,000,000 vectors of a MiB each.
  expect(queriesPerMonth).toBeCloseTo(2.5 + 1e6 * ((1e5 * 0.004 + 1e6 * 0.002) / 2 ** 20));
  // Without vectors only the price per query is left: a million queries at 2.5 dollars a million.
  expect(priceVectors({ ...size, vectorCount: 0 }, 1_000_000).queriesPerMonth).toBeCloseTo(2.5);
});
