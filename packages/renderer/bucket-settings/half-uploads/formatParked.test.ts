/*
 * Pins the texts for sizes, costs and ages at their edges, with undefined always giving a dash and
 * not a zero.
 */
import { expect, test } from 'vitest';
import { formatMonthlyUsd, formatParkedBytes, formatUploadAge } from './formatParked.ts';

test.each([
  [undefined, '—'],
  [0, '0 B'],
  [1536, '1.50 KB'],
  [15_360, '15.0 KB'],
  [153_600, '150 KB'],
  [5 * 1024 ** 3, '5.00 GB'],
])('%s bytes are %s', (bytes, text) => expect(formatParkedBytes(bytes)).toBe(text));

test.each([
  [undefined, '—'],
  [0, '$0.00'],
  [0.004, '<$0.01'],
  [12.345, '$12.35'],
])('%s dollars are %s', (usd, text) => expect(formatMonthlyUsd(usd)).toBe(text));

// Months and years are rounded down: 45 / 30 gives 1 month, 400 / 365 gives 1 year.
test.each([
  [undefined, '—'],
  [-1, 'today'],
  [0, 'today'],
  [1, '1 day ago'],
  [29, '29 days ago'],
  [45, '1 mo ago'],
  [400, '1 yr ago'],
])('%s days are %s', (days, text) => expect(formatUploadAge(days)).toBe(text));
