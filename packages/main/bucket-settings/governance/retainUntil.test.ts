/*
 * Checks which inputs count as a retention date in the future, with the clock held at noon UTC on
 * 1 January 2030.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { parseRetainUntil } from './retainUntil.ts';

const now = Date.UTC(2030, 0, 1, 12);
beforeEach(() => void vi.useFakeTimers({ now, toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

test.each([
  ['2030-06-01T10:00', new Date(2030, 5, 1, 10).getTime()],
  ['2030-06-01T10:00:30.5Z', Date.UTC(2030, 5, 1, 10, 0, 30, 500)],
  ['2030-06-01T10:00+02:00', Date.UTC(2030, 5, 1, 8)],
  ['2030-06-01', Date.UTC(2030, 5, 1)],
  [now + 1, now + 1],
])('reads %j', (given, time) => {
  expect(parseRetainUntil(given).getTime()).toBe(time);
});

// `now` itself is refused because the comparison is strict, while `now + 1` is read above;
// `2031-06-31` names a day that June lacks.
test.each([
  now,
  '2030-01-01T11:59:59Z',
  '06/07/2031',
  '2031-13-01',
  '2031-06-31',
  '2031-02-29T10:00Z',
  'tomorrow',
  '',
  Number.NaN,
  null,
  undefined,
  true,
  [now + 1],
])('refuses %j', (given) => {
  expect(() => parseRetainUntil(given)).toThrow('Retention date must be in the future');
});
