/*
 * Feeds typed texts to the vector reader and checks the values or their count.
 */
import { expect, test } from 'vitest';
import { countVectorValues, readVectorValues } from './vectorValues.ts';

test('takes numbers as they are copied from elsewhere', () => {
  expect(readVectorValues(' [0.5, -1e-3, 2] ')).toEqual([0.5, -0.001, 2]);
  expect(readVectorValues('.5 -1E-3,\n+2.')).toEqual([0.5, -0.001, 2]);
});

// The bracket chooses the parser: blank plain text counts 0, while "[]" is refused with -1.
test.each([
  ['', 0],
  [',', 0],
  ['[]', -1],
  ['[1, null]', -1],
  ['[1, 2', -1],
  ['1; 2', -1],
  ['0x10', -1],
  ['3.5e38', -1],
  ['[1e999]', -1],
  ['-3.4028234663852886e38', 1],
])('%j has %i values', (text, count) => {
  expect(countVectorValues(text)).toBe(count);
});
