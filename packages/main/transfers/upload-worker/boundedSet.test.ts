/*
 * Checks that adding 'a' again does not save it from eviction once 'c' exceeds the limit of two.
 */
import { expect, it } from 'vitest';
import { BoundedSet } from './boundedSet.ts';

it('drops what was added first, whether or not it was added again', () => {
  const set = new BoundedSet<string>(2);
  for (const value of ['a', 'b', 'a', 'c']) set.add(value);
  expect(['a', 'b', 'c'].filter((value) => set.has(value))).toEqual(['b', 'c']);
});
