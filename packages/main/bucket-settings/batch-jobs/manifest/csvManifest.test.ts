/*
 * Pins down how the rows of a manifest are split, counted and decoded, odd input included.
 */
import { expect, test } from 'vitest';
import { countCsvManifestRows, splitCsvLine } from './csvManifest.ts';

test.each([
  ['films,a', ['films', 'a']],
  ['films,"a,b ""c"""', ['films', 'a,b "c"']],
  ['a"b,c"d,', ['ab,cd', '']],
  ['films,"open,end', ['films', 'open,end']],
  ['', ['']],
])('%s', (line, fields) => {
  expect(splitCsvLine(line)).toEqual(fields);
});

test('each line with something in it is an object', () => {
  // The blank line is no object, 100% can't be decoded and stays as it is, and a row without a key
  // gives an empty one.
  const text = 'films,%C3%BC+1.mov\r\n\r\nfilms,100%.mov\r\nalone';
  expect(countCsvManifestRows(text, false)).toEqual({
    rows: 3,
    sampleKeys: ['ü+1.mov', '100%.mov', ''],
    bytesCounted: text.length,
    sourceBucket: 'films',
  });
});

test('where the end is missing, only whole rows count', () => {
  // ü takes two bytes, so the whole rows are 9 + 8 = 17 bytes long.
  expect(countCsvManifestRows('films,ü\nfilms,b\nfilms,c', true)).toMatchObject({
    rows: 2,
    bytesCounted: 17,
  });
  expect(countCsvManifestRows('films,a', true)).toMatchObject({ rows: 0, bytesCounted: 0, sourceBucket: '' });
});
