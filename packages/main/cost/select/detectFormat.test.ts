/*
 * Runs detectFormat over a table of names, types and encodings, and compares both of its answers.
 */
import { expect, test } from 'vitest';
import { detectFormat } from './detectFormat.ts';

// toEqual takes an undefined property for a missing one, so rows without compression also match
// results that have no compressionHint.
test.each([
  ['DATA.CSV', '', '', 'CSV', undefined],
  ['data', 'text/csv', '', 'CSV', undefined],
  ['data', 'text/CSV', '', null, undefined],
  ['data.ndjson', '', '', 'JSON', undefined],
  ['data.json', '', 'aws-chunked,GZIP', 'JSON', 'GZIP'],
  ['data.parquet', '', 'gzip', 'PARQUET', undefined],
  ['data.csv.gz', 'application/json', '', 'CSV', 'GZIP'],
  ['data.jsonl.bz2', '', '', 'JSON', 'BZIP2'],
  ['data.tsv.gz', '', '', 'CSV', 'GZIP'],
  ['data.tsv.bz2', 'application/x-bzip2', '', null, undefined],
])('%s, "%s", "%s": %s, %s', (key, type, encoding, detectedFormat, compressionHint) =>
  expect(detectFormat(key, type, encoding)).toEqual({ detectedFormat, compressionHint }),
);
