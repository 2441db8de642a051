/*
 * Pins how one line of a CSV report is split into cells, and how a reader made from column names
 * turns CSV and Parquet records into equal rows. The two readers are built once, from differently
 * spelled names, and the CSV one then takes several records.
 */
import { expect, test } from 'vitest';
import { parseInventoryCsvRecord } from './csvRecords.ts';
import { rowReader } from './rowReader.ts';

test.each([
  ['a,"b,c","d""e"', ['a', 'b,c', 'd"e']],
  ['"","""",', ['', '"', '']],
  ['x"y,"open,', ['x"y', 'open,']],
  ['', ['']],
])('reads the cells of %s', (line, cells) => {
  expect(parseInventoryCsvRecord(line)).toEqual(cells);
});

test('reads CSV and Parquet records alike, but for their keys', () => {
  const csv = rowReader(['Bucket', 'Key', 'VersionId', 'IsLatest', 'Size', 'LastModifiedDate', 'ETag'], {
    areKeysEncoded: true,
  });
  const parquet = rowReader([
    'bucket',
    'key',
    'version_id',
    'is_latest',
    'size',
    'last_modified_date',
    'e_tag',
  ]);
  const time = '2027-01-02T03:04:05.000Z';
  const expected = {
    versionId: '',
    isLatest: 1,
    isDeleteMarker: 0,
    size: 12,
    lastModified: Date.parse(time),
    etag: 'e',
  };
  expect(csv(['b', 'a+b%2B%25%F0%9F%98%80', '', 'TRUE', '12', time, 'e'])).toEqual({
    key: 'a b+%😀',
    ...expected,
  });
  expect(parquet(['b', 'a+b%2B', undefined, true, 12n, new Date(time), 'e'])).toEqual({
    key: 'a+b%2B',
    ...expected,
  });
  // Cells that cannot be understood leave their field undefined, which toEqual treats like a
  // missing one. The flag 'yes' is neither 'true' nor '1', so it gives 0.
  expect(csv(['b', '100%', 'v', 'yes', 'abc', 'soon', ''])).toEqual({
    key: '100%',
    versionId: 'v',
    isLatest: 0,
    isDeleteMarker: 0,
  });
  expect(csv(['b', '', '', '', '', '', ''])).toBeUndefined();
});
