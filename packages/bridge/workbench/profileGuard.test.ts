/*
 * Checks when a guard refuses changes, passing 1000 as the time so that the table's results do not
 * depend on the clock.
 */
import { expect, it } from 'vitest';
import { isReadOnlyGuard } from './profileGuard.ts';

// NaN > 1000 is false, so an unlock time that is no number leaves the profile read-only.
it.each([
  [true, { readOnly: true }],
  [true, { readOnly: true, unlockedUntil: 999 }],
  [true, { readOnly: true, unlockedUntil: Number.NaN }],
  [false, { readOnly: true, unlockedUntil: 1001 }],
  [false, { readOnly: false, unlockedUntil: 1001 }],
])('answers %s at 1000 for %o', (readOnly, guard) => {
  expect(isReadOnlyGuard({ guard }, 1000)).toBe(readOnly);
});

it('refuses nothing while there is no answer', () => {
  expect([isReadOnlyGuard(undefined), isReadOnlyGuard({})]).toEqual([false, false]);
});
