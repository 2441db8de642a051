/*
 * Checks how the time that is left becomes two flags and a sentence, at a fixed present time so
 * that no row depends on the clock.
 */
import { expect, test } from 'vitest';
import { describeSessionExpiry } from './describeSessionExpiry.ts';

const now = 1_900_000_000_000;

test.each([
  [0, 'expired', 'Session expired.'],
  [-5_000, 'expired', 'Session expired.'],
  [1, 'soon', '1s left.'],
  [61_000, 'soon', '1m 1s left.'],
  [300_000, 'soon', '5m 0s left.'],
  [301_000, 'fine', '5m 1s left.'],
  [3_600_000, 'fine', '1h 0m left.'],
  [90_061_000, 'fine', '25h 1m left.'],
  [undefined, 'fine', 'Session expiry unavailable.'],
  [Number.NaN, 'fine', 'Session expiry unavailable.'],
])('with %s ms left a session is %s: %s', (left, state, text) => {
  const description = describeSessionExpiry(left === undefined ? undefined : now + left, now);
  // Expired and expiring soon exclude each other: 0 ms left sets the first flag alone, 1 ms the
  // second.
  expect(description).toEqual({
    expired: state === 'expired',
    expiringSoon: state === 'soon',
    text: expect.stringContaining(text),
  });
});
