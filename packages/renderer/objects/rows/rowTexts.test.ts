/*
 * Checks the texts and kinds that rows show for sizes, listings, keys and names. The functions
 * under test are called directly, without drawing anything. Expected counts are built with
 * `formatCount`, because the grouping of digits depends on the locale of the machine.
 */
import { expect, test } from 'vitest';
import { describeListingStatus, type ListingStatus } from './describeListingStatus.ts';
import { fileKindForKey } from './fileKind.ts';
import { formatCount, formatObjectSize } from './formatObjectSize.ts';
import { splitName } from './splitName.ts';

// 1023 stays in whole bytes, and 1024 is the first to be divided. The units end at PB, so 1024 **
// 6 is not divided a sixth time and reads 1024.00 PB.
test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1.00 KB'],
  [5_766_000_000, '5.37 GB'],
  [1024 ** 5, '1.00 PB'],
  [1024 ** 6, '1024.00 PB'],
  [undefined, '—'],
  [-1, '—'],
  [Number.NaN, '—'],
])('a size of %s bytes reads %s', (bytes, text) => expect(formatObjectSize(bytes)).toBe(text));

const listing: ListingStatus = {
  source: 's3',
  latencyMs: 99.94,
  loaded: 1000,
  total: undefined,
  hasMore: true,
  isContinuous: true,
  indexUpdatedAt: undefined,
};
const thousand = formatCount(1000);

test.each([
  [{ total: 4321 }, `${thousand} of ${formatCount(4321)} loaded`],
  [{}, `${thousand} loaded so far`],
  [{ hasMore: false }, `${thousand} objects`],
  [{ loaded: 1, hasMore: false }, '1 object'],
  [{ total: 999, hasMore: false }, `${thousand} objects`],
  [{ isContinuous: false }, undefined],
  [{ isContinuous: false, total: 1 }, '1 object'],
])('a listing with %o counts as "%s"', (changes, count) =>
  expect(describeListingStatus({ ...listing, ...changes, showTiming: false }).count).toBe(count),
);

test('a listing tells its source, its age and, to developers, its speed', () => {
  // A live listing has no snapshot, even when `indexUpdatedAt` is set.
  expect(describeListingStatus({ ...listing, indexUpdatedAt: 5, showTiming: true })).toMatchObject({
    sourceLabel: 'Live S3',
    live: true,
    snapshot: undefined,
    timing: '99.9 ms',
  });
  const indexed = { ...listing, source: 'local-index', latencyMs: 1250.4, indexUpdatedAt: 5 } as const;
  expect(describeListingStatus({ ...indexed, showTiming: true })).toMatchObject({
    sourceLabel: 'Local Index',
    live: false,
    snapshot: `Snapshot from ${new Date(5).toLocaleString()}`,
    timing: `${formatCount(1250)} ms`,
  });
  expect(describeListingStatus({ ...listing, showTiming: false }).timing).toBeUndefined();
});

// A slash at the end makes a folder in spite of ".zip", and a dot in a parent folder gives no
// extension. Plain objects inherit a property called "constructor", so a bare lookup by that word
// would find something.
test.each([
  ['a/photo.JPG', 'image'],
  ['a.b/README', 'file'],
  ['.env', 'data'],
  ['logs.zip/', 'folder'],
  ['backup.tar.gz', 'archive'],
  ['constructor', 'file'],
])('%s is shown as %s', (key, kind) => expect(fileKindForKey(key)).toBe(kind));

test('a name loses its middle, never a part of a character, and its blanks are told apart', () => {
  // Several emoji held together by invisible joiners: one character to the reader, many code units
  // to a string.
  const family = '👩‍👩‍👧‍👦';
  // Joins the pieces with a bar, so that a name cut in two shows the bar at the cut. The Arabic
  // name below must come out without one.
  const parts = (name: string) => Object.values(splitName(name)).join('|');
  expect(splitName('notes.txt')).toEqual({ leading: '', start: 'notes.txt', end: '', trailing: '' });
  expect(splitName('  a b ')).toEqual({ leading: '  ', start: 'a b', end: '', trailing: ' ' });
  expect(splitName('   ')).toMatchObject({ start: '', end: '' });
  expect(splitName('part-00000-6a1d7c1e-43f1.parquet')).toMatchObject({ end: 'f1.parquet' });
  expect(splitName(`a long name with a family ${family}.png`).end).toBe(`${family}.png`);
  expect(splitName('two\nlines').start).toBe('two␊lines');
  expect(parts('تقرير-الربع-الأول-من-السنة-المالية.pdf')).toContain('تقرير-الربع-الأول-من-السنة-المالية.pdf');
});
