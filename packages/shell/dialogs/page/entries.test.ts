/*
 * Checks the way from a folder's listing to its rows: entries are built, filtered, sorted and then
 * searched by typed letters. Tests that start from the shared listing build their own entries,
 * because reading anew changes the kept ones in place.
 */
import { expect, it } from 'vitest';
import { type Entry, entriesOf, findTyped, sortEntries, visibleEntries } from './entries.ts';

const listing = {
  state: 'listed' as const,
  folders: ['.cache', 'b', 'a10', 'a9'],
  files: ['Report 10.PDF', 'report 9.pdf', '.profile', 'notes.tar.gz'],
  hidden: ['.profile', '.cache'],
};
const names = (entries: readonly Entry[]) => entries.map(({ name }) => name);

it('puts folders first and hidden things last, and counts numbers by their value, in both directions', () => {
  const entries = entriesOf(listing);
  const order = { by: 'name' as const, descending: false };
  const folders = ['a9', 'a10', 'b'];
  const files = ['notes.tar.gz', 'report 9.pdf', 'Report 10.PDF'];
  const hidden = ['.cache', '.profile'];
  expect(names(sortEntries(entries, order))).toEqual([...folders, ...files, ...hidden]);
  // Only the order within a group turns round. The hidden two stay put because .cache is a folder
  // and .profile a file, which is settled before the direction counts.
  expect(names(sortEntries(entries, { ...order, descending: true }))).toEqual([
    ...folders.toReversed(),
    ...files.toReversed(),
    ...hidden,
  ]);
});

it('sorts by size, equal ones by name, and what is unknown as the smallest', () => {
  const entries = ['c', 'b', 'a', 'unknown'].map((name, index): Entry => {
    // Null details count as -1, below a real size. c and b tie at 5 and go in as c, b, so only the
    // comparison by name can swap them.
    const details = name === 'unknown' ? null : { size: index === 2 ? 1 : 5, modified: 0 };
    return { name, isFolder: false, isHidden: false, details };
  });
  expect(names(sortEntries(entries, { by: 'size', descending: false }))).toEqual(['unknown', 'a', 'b', 'c']);
});

it('shows files of the wanted types, and hidden ones on demand', () => {
  const entries = entriesOf(listing);
  // The cut drops b, a10 and a9, which pass whatever the types are and come before the files.
  const visible = (extensions: string[], showHidden = false) =>
    names(visibleEntries(entries, { extensions, showHidden })).slice(3);
  expect(visible(['pdf'])).toEqual(['Report 10.PDF', 'report 9.pdf']);
  expect(visible(['tar.gz', 'zip'])).toEqual(['notes.tar.gz']);
  expect(visible(['*'])).toEqual(['Report 10.PDF', 'report 9.pdf', 'notes.tar.gz']);
  // All 8 entries pass here, so 5 are left after the cut.
  expect(visible([], true)).toHaveLength(5);
});

it('keeps an entry the same while its folder is read again', () => {
  const before = entriesOf(listing);
  const after = entriesOf({ ...listing, files: ['notes.tar.gz', 'new'] }, before);
  // toContain compares objects by identity, so an equal copy would fail.
  expect(before).toContain(after.find(({ name }) => name === 'notes.tar.gz'));
  expect(names(after)).toEqual([...listing.folders, 'notes.tar.gz', 'new']);
});

it.each([
  ['n', 0, 2],
  ['no', 0, 2],
  ['no', 2, 2],
  // One letter again and again goes on to the next.
  ['n', 2, 3],
  ['nn', 3, 2],
  ['x', 0, -1],
])('finds %j from row %i at row %i', (typed, from, found) => {
  // A single letter starts one row after `from`; nn counts as n, so from 3 it wraps to row 0 and
  // finds Notes at 2.
  const rows = ['apple', 'Ärzte', 'Notes', 'new'].map((name) => ({ name, isFolder: false, isHidden: false }));
  expect(findTyped(rows, typed, from)).toBe(found);
});
