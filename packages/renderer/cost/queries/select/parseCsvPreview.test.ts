/*
 * Pins how CSV results are split: quoted cells, kept spaces and carriage returns, empty lines as
 * rows, and the widest row as the column count.
 */
import { expect, test } from 'vitest';
import { parseCsvPreview } from './parseCsvPreview.ts';

test.each([
  [
    '1,"Smith, Ann"\n2,"says ""hi"""\n',
    [
      ['1', 'Smith, Ann'],
      ['2', 'says "hi"'],
    ],
    2,
  ],
  ['"two\nlines",\n', [['two\nlines', '']], 2],
  [' a ,b\r\n1\n', [[' a ', 'b\r'], ['1']], 2],
  ['\n\n', [[''], ['']], 1],
  ['a;b\n', [['a;b']], 1],
])('%j', (records, rows, columnCount) => expect(parseCsvPreview(records)).toEqual({ rows, columnCount }));

test('drops a row that was cut in the middle', () => {
  // The quote before `two` is never closed, so only that row goes.
  expect(parseCsvPreview('1,a\n2,"two\n', true).rows).toEqual([['1', 'a']]);
});
