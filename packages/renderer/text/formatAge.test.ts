/*
 * Checks ages on both sides of the steps between units, with `now` passed in so that the clock has
 * no influence.
 */
import { expect, test } from 'vitest';
import { formatAge } from './formatAge.ts';

const [minute, hour, day] = [60, 60 * 60, 24 * 60 * 60];

// A moment in the future counts as now, and 45 seconds already as a minute.
test.each([
  [-5, '0s ago'],
  [44, '44s ago'],
  [45, '1m ago'],
  [hour - 1, '59m ago'],
  [hour, '1h ago'],
  [day - minute, '23h ago'],
  [3 * day, '3d ago'],
])('%i seconds are "%s"', (seconds, text) => {
  expect(formatAge(1000, 1000 + seconds * 1000)).toBe(text);
});
