/*
 * Checks sizes at the steps between units, beyond the largest unit, and values that are no size at
 * all.
 */
import { expect, test } from 'vitest';
import { formatObjectSize } from './formatObjectSize.ts';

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
