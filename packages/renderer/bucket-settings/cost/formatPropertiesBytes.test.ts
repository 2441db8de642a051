/*
 * Pins the decimals: two below 10, one below 100, then none, and none for plain bytes.
 */
import { expect, test } from 'vitest';
import { formatPropertiesBytes } from './formatPropertiesBytes.ts';

test.each([
  [0, '0 B'],
  [7, '7 B'],
  [1536, '1.50 KB'],
  [15 * 1024, '15.0 KB'],
  [150 * 1024 ** 2, '150 MB'],
  [1024 ** 5, '1.00 PB'],
])('%d bytes are %s', (bytes, text) => expect(formatPropertiesBytes(bytes)).toBe(text));
