/*
 * Writes small reports into real SQLite files in temporary folders and checks what the readers
 * make of them: folder pages, class sums, key searches, filtered searches and lifecycle counts.
 * Rows go from row() through write(), which runs a ReportWriter to its end and opens the result
 * with useReport; the tests then question that report and compare keys or sums. The folders are
 * gathered in one shared list, which the hook after each test empties. Ages are measured from a
 * fixed time, so no result depends on the clock.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import type { InventoryFilter } from '@corvane/bridge/local-index/inventoryFilter.ts';
import { afterEach, describe, expect, test } from 'vitest';
import { aggregateCandidates } from './aggregateCandidates.ts';
import { browseFolder } from './browseFolder.ts';
import { closeReport, type ReportFile, useReport } from './reportFile.ts';
import { ReportWriter } from './reportWriter.ts';
import { searchKeys } from './searchKeys.ts';
import { searchRows } from './searchRows.ts';
import { readStorageClasses } from './storageClasses.ts';

const folders: string[] = [];
afterEach(() => {
  // splice(0) empties the list while handing out its folders, so the next test starts with none.
  for (const folder of folders.splice(0)) {
    // useReport keeps the connection open under this same path, and Windows does not delete a file
    // that is open.
    closeReport(join(folder, 'report.db'));
    rmSync(folder, { recursive: true });
  }
});

const day = 86_400_000;
const now = Date.UTC(2027, 0, 31);

/**
 * By default a current object of one byte, 40 days old, which is past the 30 days that the
 * lifecycle test asks for.
 */
const row = (key: string, more: Partial<InventoryObjectRow> = {}): InventoryObjectRow => ({
  key,
  versionId: '',
  size: 1,
  lastModified: now - 40 * day,
  storageClass: 'STANDARD',
  isLatest: 1,
  isDeleteMarker: 0,
  ...more,
});

function write(rows: Iterable<InventoryObjectRow>): { report: ReportFile; objectCount: number } {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-report-'));
  folders.push(folder);
  const path = join(folder, 'report.db');
  const writer = new ReportWriter(path);
  for (const each of rows) writer.add(each);
  // The order matters: finish() commits, builds the indexes and closes the writer's connection
  // before useReport opens the file to read it.
  return { ...writer.finish(), report: useReport(path) };
}

describe('a folder', () => {
  const keysOf = (report: ReportFile, prefix: string) =>
    browseFolder(report, { prefix, limit: 100, offset: 0 }).objects.map(({ key }) => key);

  test('shows its files and folders in the order of their keys, without what is deleted or old', () => {
    // "a/b" comes twice but may show only once, "a/" stands for the folder itself and is no child
    // of it, and "b//c" has a folder with an empty name inside "b/".
    const { report } = write([
      ...['a0', 'a/b', 'a/', 'a/c/d', 'a.txt', 'logs/', 'Ü/x', '😀/x', '￼', 'a/b', 'b//c'].map((key) =>
        row(key),
      ),
      row('gone', { isDeleteMarker: 1 }),
      row('old/x', { isLatest: 0, versionId: '1' }),
    ]);
    // The order is that of UTF-8 bytes: "." is before "/", and "/" before "0". The emoji comes
    // last, though JavaScript's own comparison would put it before "￼", since its first surrogate
    // is the lower code unit.
    expect(keysOf(report, '')).toEqual(['a.txt', 'a/', 'a0', 'b/', 'logs/', 'Ü/', '￼', '😀/']);
    expect(keysOf(report, 'a/')).toEqual(['a/b', 'a/c/']);
    expect(keysOf(report, 'b/')).toEqual(['b//']);
    expect(browseFolder(report, { prefix: '', limit: 2, offset: 0 })).toEqual({
      totalChildren: 8,
      objects: [
        { key: 'a.txt', isFolder: false, size: 1, lastModified: now - 40 * day, storageClass: 'STANDARD' },
        { key: 'a/', isFolder: true, size: 0 },
      ],
    });
    // A page that starts behind the last of the 8 children reports a total of 0, not 8, so the
    // total can't be taken from an empty page.
    expect(browseFolder(report, { prefix: '', limit: 2, offset: 8 })).toEqual({
      totalChildren: 0,
      objects: [],
    });
  });

  test('with thousands of files and folders has every one of them on one page', () => {
    // Padding to five digits makes the order of the keys the same as that of the numbers.
    const names = Array.from({ length: 1200 }, (_, index) => `many/${String(index).padStart(5, '0')}`);
    // Every third name is a folder with two keys below it, one of them nested deeper, and must
    // still count as a single child.
    const { report } = write(
      names.flatMap((name, index) => (index % 3 ? [row(name)] : [row(`${name}/x`), row(`${name}/y/z`)])),
    );
    const expected = names.map((name, index) => (index % 3 ? name : `${name}/`));
    const found: string[] = [];
    // Signposts stand at children 250, 500, 750 and 1000. Pages of 170 don't line up with them:
    // the one from 170 to 339 runs across the first, and the last one, from 1190, holds only 10
    // children.
    for (let offset = 0; offset < 1200; offset += 170) {
      const { objects, totalChildren } = browseFolder(report, { prefix: 'many/', limit: 170, offset });
      expect(totalChildren).toBe(1200);
      found.push(...objects.map(({ key }) => key));
    }
    expect(found).toEqual(expected);
  });
});

// Both rows of 7 and 5 bytes have the same key and version, so the unique index fails at first and
// the writer deletes the earlier row. STANDARD then sums up to 7, not 12, and the row without a
// class is shown as UNKNOWN.
test('the last row of a version that is listed twice counts, and each class is summed up', () => {
  const { report, objectCount } = write([
    row('a', { size: 5 }),
    row('a', { size: 7 }),
    row('a', { size: 2, versionId: '1', isLatest: 0, storageClass: undefined }),
  ]);
  expect(objectCount).toBe(2);
  expect(readStorageClasses(report)).toEqual([
    { storageClass: 'STANDARD', count: 1, bytes: 7 },
    { storageClass: 'UNKNOWN', count: 1, bytes: 2 },
  ]);
});

describe('a search for keys', () => {
  // As wildcards, "%" would let "50%" find "a 500 b" too, and "_" would let "0_b" find "00b".
  // Patterns of fewer than three characters, such as "ü" or "😀+", have no run of three to look up
  // and are found by LIKE alone.
  test.each([
    ['50%', ['a 50% b']],
    ['0_b', ['0_b']],
    ['A 5', ['a 50% b', 'a 500 b']],
    ['ü', ['Grüße/😀+1']],
    ['😀+', ['Grüße/😀+1']],
    ['"x', ['it\'s "x"']],
    ['old', []],
    ['nowhere', []],
  ])('finds %s as it is written', (pattern, expected) => {
    const keys = ['a 50% b', 'a 500 b', '0_b', '00b', 'Grüße/😀+1', 'it\'s "x"'];
    // "old" is in the report but not current, so a search for it must come back empty.
    const { report } = write([...keys.map((key) => row(key)), row('old', { isLatest: 0 })]);
    const { rows, totalMatched } = searchKeys(report, { pattern, limit: 10 });
    expect(rows.map(({ key }) => key)).toEqual(expected);
    expect(totalMatched).toBe(expected.length);
  });

  test('counts up to a limit, also of a word that nearly all keys have, and looks into one folder alone', () => {
    // 5050 keys begin with "Logs" and 5050 with "logs". Together they are more than the 10,000
    // rows up to which amongRare narrows a search, so "REPORT" is looked for without it.
    const keys = Array.from({ length: 10_100 }, (_, index) =>
      row(`${index % 2 ? 'Logs' : 'logs'}/report-${index}`),
    );
    const { report } = write(keys);
    const question = { pattern: 'REPORT', limit: 2 };
    // Counting stops at 10,001, one above the default cap, which is how the search knows that
    // there are more than the 10,000 it reports.
    expect(searchKeys(report, question)).toMatchObject({
      totalMatched: 10_000,
      countCapped: true,
      rows: [{ key: 'Logs/report-1' }, { key: 'Logs/report-10001' }],
    });
    // The pattern ignores case but the prefix does not, so just the 5050 keys in "logs/" are left,
    // below the cap.
    expect(searchKeys(report, { ...question, prefix: 'logs/' })).toMatchObject({
      totalMatched: 5050,
      countCapped: false,
      rows: [{ key: 'logs/report-0' }, { key: 'logs/report-10' }],
    });
  });
});

describe('a filtered search', () => {
  const { condition, search } = {
    // The cast lets tests pass columns, operators and values that the type would not allow.
    condition: (column: string, operator: string, value: unknown) =>
      ({ kind: 'condition', column, operator, value }) as InventoryFilter,
    search: (report: ReportFile, filter?: InventoryFilter) =>
      searchRows(report, { filter, limit: 100, offset: 0 }).rows.map(({ key }) => key),
  };
  // "axb.json" has neither size, class nor time, to show how filters treat missing values; its
  // name differs from "a_b.json" only where "_" could act as a wildcard.
  const rows = [
    row('Photos/A.json', { size: 200 }),
    row('a_b.json', { size: 50, storageClass: 'GLACIER' }),
    row('axb.json', { size: undefined, storageClass: undefined, lastModified: undefined }),
    row('dir/'),
    row('old', { isLatest: 0 }),
  ];

  // A missing size satisfies neither "size > 100" nor its negation, yet a missing class does count
  // as different from "standard". "equals" on a key minds case, while "contains", "startsWith" and
  // "glob" don't, and "*" also matches across "/". Old versions are found too, unlike in a key
  // search.
  test.each<[string, InventoryFilter | undefined, string[]]>([
    ['nothing', undefined, ['Photos/A.json', 'a_b.json', 'axb.json', 'dir/', 'old']],
    ['size > 100', condition('size', 'greaterThan', 100), ['Photos/A.json']],
    [
      'not size > 100',
      { kind: 'negation', child: condition('size', 'greaterThan', 100) },
      ['a_b.json', 'dir/', 'old'],
    ],
    ['class = glacier', condition('storageClass', 'equals', 'glacier'), ['a_b.json']],
    ['class != standard', condition('storageClass', 'notEquals', 'standard'), ['a_b.json', 'axb.json']],
    ['key = a.json', condition('key', 'equals', 'photos/A.json'), []],
    ['contains a_b', condition('key', 'contains', 'A_B.js'), ['a_b.json']],
    ['glob', condition('key', 'glob', '*.json'), ['Photos/A.json', 'a_b.json', 'axb.json']],
    ['glob a?b', condition('key', 'glob', 'A?b.json'), ['a_b.json', 'axb.json']],
    ['folders', condition('isFolder', 'equals', true), ['dir/']],
    ['old', condition('isLatest', 'equals', false), ['old']],
    [
      'one of two, and large',
      {
        kind: 'allOf',
        children: [
          condition('key', 'contains', 'json'),
          {
            kind: 'anyOf',
            children: [condition('key', 'startsWith', 'photos/'), condition('size', 'lessThan', 60)],
          },
        ],
      },
      ['Photos/A.json', 'a_b.json'],
    ],
  ])('lets through: %s', (_name, filter, expected) => {
    const { report } = write(rows);
    expect(search(report, filter)).toEqual(expected);
  });

  test('refuses what it does not know, and binds every value', () => {
    const { report } = write(rows);
    const wrong = [
      condition("size) OR ('1'", 'equals', 1),
      condition('size', 'contains', 1),
      condition('size', 'equals', '1 OR 1'),
      condition('size', 'equals', Number.NaN),
      condition('isLatest', 'notEquals', true),
      { kind: 'allOf', children: [] },
      { kind: 'sql' },
      null,
    ];
    // The null at the end is left out, as searchRows takes it for no filter and would give back
    // rows instead of throwing.
    for (const filter of wrong.slice(0, -1))
      expect(() => search(report, filter as InventoryFilter)).toThrow(/^(The index cannot|This filter is)/);
    // Bound as a value, the quotes stay part of the text, which equals no key.
    expect(search(report, condition('key', 'equals', "x' OR '1' = '1"))).toEqual([]);
  });

  test('sorts and pages, and counts all that match', () => {
    const { report } = write(rows);
    // By falling size the rows are 200, 50, then "dir/" and "old" with 1 each, and last the one
    // without a size. Skipping one gives "a_b.json" and either of the two that tie, hence any
    // string.
    const page = searchRows(report, { limit: 2, offset: 1, orderBy: 'size', orderDir: 'desc' });
    expect({ ...page, rows: page.rows.map(({ key }) => key) }).toEqual({
      totalMatched: 5,
      rows: ['a_b.json', expect.any(String)],
    });
  });
});

test('lifecycle candidates are counted by age, folder with its case, size, class and version', () => {
  const { report } = write([
    row('logs/small'),
    row('logs/unknown', { size: undefined }),
    row('Logs/x'),
    row('logs_x'),
    row('logs/just', { lastModified: now - 30 * day, storageClass: '' }),
    row('logs/young', { lastModified: now - 30 * day + 1 }),
    row('logs/timeless', { lastModified: undefined }),
    row('logs/cold', { storageClass: 'GLACIER', size: 200_000 }),
    row('logs/small', { versionId: '1', isLatest: 0 }),
    row('logs/gone', { isDeleteMarker: 1 }),
  ]);
  const query = { prefix: 'logs/', olderThanDays: 30, versions: 'current' as const, now };
  // "small", "unknown" and "just" remain: exactly 30 days is old enough, one millisecond less is
  // not, and no time at all never is. The unknown size adds nothing to the bytes, but each object
  // is billed for at least 40,960 or 131,072 bytes.
  expect(aggregateCandidates(report, { ...query, exceptStorageClasses: ['GLACIER'] })).toEqual({
    objectCount: 3,
    bytes: 2,
    billedBytes40K: 3 * 40_960,
    billedBytes128K: 3 * 131_072,
    byStorageClass: [{ storageClass: 'STANDARD', objectCount: 3, bytes: 2 }],
  });
  // Without the exception for GLACIER, "cold" is the only one large enough, and above the minimum
  // its real 200,000 bytes are billed.
  expect(aggregateCandidates(report, { ...query, objectSizeGreaterThan: 131_071 })).toMatchObject({
    objectCount: 1,
    billedBytes128K: 200_000,
  });
  expect(aggregateCandidates(report, { ...query, versions: 'noncurrent' })).toMatchObject({ objectCount: 1 });
});
