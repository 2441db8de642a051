/*
 * Checks that the range of months stays between 1 and 13, falls back to 6 for no usable number and
 * crosses the turn of the year.
 */
import { expect, test } from 'vitest';
import { lastNMonthsRange } from './lastMonths.ts';

// 2.7 is rounded down to 2, which gives November and December.
test.each([
  ['2026-12-25', 6, '2026-07-01', '2027-01-01'],
  ['2026-12-25', 13, '2025-12-01', '2027-01-01'],
  ['2026-12-25', 40, '2025-12-01', '2027-01-01'],
  ['2026-12-25', -1, '2026-12-01', '2027-01-01'],
  ['2026-12-25', 2.7, '2026-11-01', '2027-01-01'],
  ['2026-12-25', Number.NaN, '2026-07-01', '2027-01-01'],
  ['2026-01-31', undefined, '2025-08-01', '2026-02-01'],
])('on %s, %s months are those from %s to %s', (today, months, Start, End) => {
  expect(lastNMonthsRange(months, new Date(`${today}T23:59Z`))).toEqual({ Start, End });
});
