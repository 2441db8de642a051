/*
 * Checks that a failure in one lane keeps the other, still busy at that moment, from taking a
 * further item.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { inLanes } from './inLanes.ts';

test('begins nothing more after a failure', async () => {
  const begun: number[] = [];
  const working = inLanes(2, [1, 2, 3, 4], async (item) => {
    begun.push(item);
    if (item === 1) throw new Error('This one cannot be done.');
    await nextTurn();
  });
  await expect(working).rejects.toThrow('This one cannot be done.');
  // Lets the second lane finish item 2; not before then could it take 3.
  await nextTurn();
  expect(begun).toEqual([1, 2]);
});
