import { expect, test } from 'vitest';
import { firstInOrder } from './firstInOrder.ts';

test.each([0, 1, 3, 50, 100, 1000])('the first %i of many are those of the sorted list', async (most) => {
  // Each number below 100 once, in no order that one could rely on, and then once more.
  const items = Array.from({ length: 200 }, (_, index) => ({ place: index, value: (index * 37) % 100 }));
  const compare = (one: (typeof items)[0], other: (typeof items)[0]) => one.value - other.value;
  expect(await firstInOrder(items, most, compare)).toEqual(items.toSorted(compare).slice(0, most));
});
