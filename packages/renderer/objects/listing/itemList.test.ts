/*
 * Checks the incremental reader and view against small pages of keys. One test pins what a single
 * read leaves out and rewrites; the other drives one long-lived reader and view through a chain of
 * steps and compares each result with that of a fresh pair, so leftover state would show.
 */
import type { ListedObject } from '@corvane/bridge/objects/browsing.ts';
import { expect, test } from 'vitest';
import { createListView, createPageReader } from './itemList.ts';
import type { ObjectSort } from './sortObjects.ts';

const file = (key: string, size = 0): ListedObject => ({ key, isFolder: false, size });
const folder = (key: string): ListedObject => ({ key, isFolder: true, size: 0 });

test('pages become one list without the folder itself and without what comes again', () => {
  // The file 'a/' equals the prefix and drops out, and the second 'a/2' is already in the key set,
  // so five objects give four items.
  const read = createPageReader();
  const first = { objects: [folder('a/ b /'), file('a/'), file('a/1'), file('a/2')] };
  const second = { objects: [file('a/2'), { ...file('a//3'), lastModified: 1_000, storageClass: null }] };
  const { items, keys } = read([first, second], 'a/');
  expect(items.flat().map(({ displayName }) => displayName)).toEqual([' b /', '1', '2', '/3']);
  expect(items.flat().at(-1)).toEqual({
    key: 'a//3',
    displayName: '/3',
    isFolder: false,
    size: 0,
    lastModified: new Date(1_000),
    storageClass: undefined,
  });
  expect([...keys]).toEqual(['a/ b /', 'a/1', 'a/2', 'a//3']);
});

test('a list that grows, shrinks, changes, is filtered and sorted is the same as one made at once', () => {
  // Keys repeat across pages: page 0 gives 0, 3, 6, 9, 12 and page 2 gives 14, 0, 3, 6, 9, of
  // which only 14 is new.
  const pages = Array.from({ length: 6 }, (_, page) => ({
    objects: Array.from({ length: 5 }, (_, index) => file(`${(page * 7 + index * 3) % 17}`, index % 3)),
  }));
  const odd = ({ displayName }: { displayName: string }) => Number(displayName) % 2 === 1;
  const bySize: ObjectSort = { key: 'size', direction: 'desc' };
  const byName: ObjectSort = { key: 'name', direction: 'asc' };
  // The view compares predicate and sort by identity, so the steps share these constants; an
  // inline one would force a rebuild each time.
  const steps = [
    [1, undefined, undefined],
    [3, undefined, undefined],
    [3, undefined, bySize],
    [5, undefined, bySize],
    [6, odd, bySize],
    [2, odd, byName],
    [4, odd, byName],
    [4, undefined, undefined],
  ] as const;

  const [read, view] = [createPageReader(), createListView()];
  for (const [count, predicate, sort] of steps) {
    const shown = pages.slice(0, count);
    const { items } = read(shown, '');
    const list = view(items, predicate, sort);
    expect(list).toEqual(createListView()(createPageReader()(shown, '').items, predicate, sort));
    // Nothing is made anew when nothing has changed.
    expect(view(read(shown, '').items, predicate, sort)).toBe(list);
  }
});
