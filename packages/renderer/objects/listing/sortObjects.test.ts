/*
 * Checks the order that `sortObjects` gives to one small list, and the round of directions that
 * `nextSortState` makes, read through `ariaSortFor`. The cases of the first test can share the
 * list, since sorting returns a copy, or the list itself when there is no sort.
 */
import { expect, test } from 'vitest';
import type { ObjectListItem } from '../../window/index.ts';
import { ariaSortFor, nextSortState, type ObjectSort, sortObjects } from './sortObjects.ts';

const item = (displayName: string, size?: number, day?: number): ObjectListItem => ({
  key: displayName,
  displayName,
  isFolder: displayName.endsWith('/'),
  size,
  lastModified: day === undefined ? undefined : new Date(day),
  storageClass: undefined,
});
/**
 * The day of "a" is NaN, which makes an invalid date. It has to count as no date at all, so "a"
 * stands beside "none" at the end, whichever way the dates go.
 */
const items = [
  item('b10', 5, 2),
  item('B2', 5, 3),
  item('none'),
  item('a', 9, Number.NaN),
  item('z/'),
  item('y/'),
];

test.each<[ObjectSort | undefined, string]>([
  [undefined, 'b10 B2 none a z/ y/'],
  [{ key: 'name', direction: 'asc' }, 'y/ z/ a B2 b10 none'],
  [{ key: 'name', direction: 'desc' }, 'z/ y/ none b10 B2 a'],
  // Equal sizes are in the names' order, and what has none is last, either way.
  [{ key: 'size', direction: 'desc' }, 'y/ z/ a B2 b10 none'],
  [{ key: 'size', direction: 'asc' }, 'y/ z/ B2 b10 a none'],
  [{ key: 'lastModified', direction: 'desc' }, 'y/ z/ B2 b10 a none'],
  [{ key: 'lastModified', direction: 'asc' }, 'y/ z/ b10 B2 a none'],
])('sorted by %o', (sort, names) => {
  expect(
    sortObjects(items, sort)
      .map(({ displayName }) => displayName)
      .join(' '),
  ).toBe(names);
});

test('each column goes through its usual direction, the other one and none', () => {
  for (const [column, directions] of [
    ['name', ['ascending', 'descending', 'none']],
    ['size', ['descending', 'ascending', 'none']],
  ] as const) {
    // The round starts on a third column, so the first click has to change the column and ignore
    // the old direction.
    let sort: ObjectSort | undefined = { key: 'lastModified', direction: 'asc' };
    const seen = directions.map(() => {
      sort = nextSortState(sort, column);
      return ariaSortFor(sort, column);
    });
    expect(seen).toEqual(directions);
  }
});
