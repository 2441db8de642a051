/*
 * Pins how the input format is detected and which warning appears when the selected compression
 * contradicts the key or the headers.
 */
import { expect, test } from 'vitest';
import { compressionMismatchWarning, detectSelectInputFormat } from './storedAs.ts';

// A compression suffix is taken off first, and a known ending then beats the content type:
// `2026/sales.CSV.gz` is CSV despite application/json. Only the `export` rows reach the type, with
// CSV as the last resort.
test.each([
  ['2026/sales.CSV.gz', 'application/json', 'CSV'],
  ['events.ndjson.bz2', '', 'JSON'],
  ['part-0.parquet', 'text/csv', 'PARQUET'],
  ['export', 'application/json', 'JSON'],
  ['export', 'application/vnd.apache.parquet', 'PARQUET'],
  ['export', '', 'CSV'],
])('%s of the type "%s" is read as %s', (key, type, format) =>
  expect(detectSelectInputFormat(key, type)).toBe(format),
);

const fails = " S3 Select fails if the compression doesn't match the stored bytes.";
// An undefined `info` stands for headers that couldn't be read, so the last warning speaks of the
// key only and makes no claim about metadata.
test.each([
  ['sales.csv.gz', { compressionHint: 'GZIP' }, 'GZIP', undefined],
  ['sales.csv', {}, 'NONE', undefined],
  [
    'sales.csv.gz',
    { compressionHint: 'GZIP' },
    'NONE',
    'This object looks GZIP-compressed (its key ends in .gz), but None is selected.',
  ],
  [
    'sales.csv',
    { compressionHint: 'GZIP' },
    'BZIP2',
    'This object looks GZIP-compressed (its Content-Encoding says so), but BZIP2 is selected.',
  ],
  [
    'data.csv',
    {},
    'GZIP',
    "This object doesn't look GZIP-compressed: its key has no .gz or .gzip suffix and its metadata reports no GZIP encoding.",
  ],
  ['data.csv', undefined, 'BZIP2', "This object doesn't look BZIP2-compressed: its key has no .bz2 suffix."],
] as const)('%s with %o read as %s', (key, info, selected, warning) =>
  expect(compressionMismatchWarning({ key, info }, selected)).toBe(warning && warning + fails),
);
