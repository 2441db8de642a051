/*
 * Compares the sort in portions with `toSorted`, around the length of one run and beyond it.
 */
import { expect, test } from 'vitest';
import { sortInPortions } from './sortInPortions.ts';

test.each([0, 1, 5000, 17_001])(
  '%i items come in their order, and equal ones in that of the list',
  async (count) => {
    // Ranks repeat every 3000 items, so items 0, 3000 and 6000 are equal although the last lies in
    // another run.
    const items = Array.from({ length: count }, (_, index) => ({ index, rank: (index * 7919) % 3000 }));
    const byRank = (one: { rank: number }, other: { rank: number }) => one.rank - other.rank;
    expect(await sortInPortions(items, byRank)).toEqual(items.toSorted(byRank));
  },
);
