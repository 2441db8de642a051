/*
 * Checks the dollar formats at the limits where their number of decimals changes, for rounding and
 * for amounts below zero.
 */
import { expect, it } from 'vitest';
import { formatLifecycleUsd, formatPropertiesUsd, formatUsd, formatUsdCeiling } from './formatUsd.ts';

// The third column is rounded up: 0.00312 is 31.2 units of $0.0001, so the limit becomes 32 of
// them.
it.each([
  [0, '$0.00', '$0.00'],
  [0.00009, '<$0.0001', '<$0.0001'],
  [0.003, '$0.0030', '$0.0030'],
  [0.00312, '$0.0031', '$0.0032'],
  // What arithmetic with binary fractions adds is no cent.
  [0.010000000001, '$0.01', '$0.01'],
  [0.014, '$0.01', '$0.02'],
  [1234.5, '$1,234.50', '$1,234.50'],
])('writes %d as %s, and as a limit %s', (amount, plain, limit) => {
  expect([formatUsd(amount), formatUsdCeiling(amount)]).toEqual([plain, limit]);
});

it.each([
  [0, '$0.00'],
  [0.00000002, '<$0.000001'],
  [0.004, '$0.0040'],
  [0.000123456, '$0.000123'],
  [1234.5, '$1,234.50'],
])('writes %d in full as %s', (amount, text) => expect(formatPropertiesUsd(amount)).toBe(text));

// The expected sign is the typographic minus, not a hyphen, and it stands before "<".
it.each([
  [0, '$0.0000'],
  [0.003, '$0.0030'],
  [-0.00002, '−<$0.0001'],
  [-0.5, '−$0.50'],
])('writes %d as %s where it may be below zero', (amount, text) =>
  expect(formatLifecycleUsd(amount)).toBe(text),
);
