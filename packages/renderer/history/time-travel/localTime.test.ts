/*
 * Converts in both directions between a field's local time and a UTC text, in a time zone that is
 * pinned because the results depend on it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { dateTimeLocalToIso, toDateTimeLocalValue } from './localTime.ts';

const { TZ } = process.env;
beforeAll(() => {
  process.env.TZ = 'Europe/Berlin';
});
afterAll(() => {
  // Assigning undefined would store the text "undefined", so a zone that was unset is deleted.
  if (TZ === undefined) delete process.env.TZ;
  else process.env.TZ = TZ;
});

test.each([
  ['2026-07-31T14:05:09', '2026-07-31T12:05:09.000Z'],
  ['2026-01-02T00:00:00', '2026-01-01T23:00:00.000Z'],
  // The clocks go back: the first of the two hours is meant.
  ['2026-10-25T02:30:00', '2026-10-25T00:30:00.000Z'],
])('%s in the field is %s', (value, iso) => {
  expect(dateTimeLocalToIso(value)).toBe(iso);
  expect(toDateTimeLocalValue(iso)).toBe(value);
});

test('an hour that the clocks skip becomes the next one, and no date stays none', () => {
  // 02:30 does not exist that night; it is read as 01:30 UTC, which is 03:30 in summer time.
  expect(toDateTimeLocalValue(dateTimeLocalToIso('2026-03-29T02:30:00'))).toBe('2026-03-29T03:30:00');
  expect(dateTimeLocalToIso('')).toBe('');
  expect(toDateTimeLocalValue('')).toBe('');
});
