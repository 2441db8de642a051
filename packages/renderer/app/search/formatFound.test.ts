/*
 * Checks sizes around the steps between units, zero, and one beyond the largest unit.
 */
import { expect, test } from 'vitest';
import { formatSize } from './formatFound.ts';

test.each([
  [0, '0 B'],
  [1, '1.00 B'],
  [1023, '1023.00 B'],
  [1024, '1.00 KB'],
  [1536, '1.50 KB'],
  [5 * 1024 ** 4, '5.00 TB'],
  [2 ** 60, '1024.00 PB'],
])('%i bytes read %s', (bytes, text) => {
  expect(formatSize(bytes)).toBe(text);
});
