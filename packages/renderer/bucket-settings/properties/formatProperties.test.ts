/*
 * Pins how sizes and dollar amounts are rounded, with rows on both sides of the points where the
 * number of decimals changes.
 */
import { expect, test } from 'vitest';
import { formatPropertiesBytes, formatPropertiesUsd } from './formatProperties.ts';

test.each([
  [0, '0 B'],
  [7, '7 B'],
  [1536, '1.50 KB'],
  [15 * 1024, '15.0 KB'],
  [150 * 1024 ** 2, '150 MB'],
  [1024 ** 5, '1.00 PB'],
])('%d bytes are %s', (bytes, text) => expect(formatPropertiesBytes(bytes)).toBe(text));

// Only amounts above zero and under a cent get four to six decimals.
test.each([
  [0, '$0.00'],
  [0.004, '$0.0040'],
  [0.000123456, '$0.000123'],
  [12.5, '$12.50'],
  [1234.5, '$1,234.50'],
])('%d dollars are %s', (amount, text) => expect(formatPropertiesUsd(amount)).toBe(text));
