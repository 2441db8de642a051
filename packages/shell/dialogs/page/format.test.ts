/*
 * Checks the rounded size texts for both unit bases, 1,000 and 1,024.
 */
import { expect, it } from 'vitest';
import { sizeText } from './format.ts';

// 1000 is past 999.5, so Windows shows 1000 / 1024 = 0.977 kB.
it.each([
  [0, '0 bytes', '0 bytes'],
  [1000, '1 kB', '0.977 kB'],
  [1536, '1.54 kB', '1.5 kB'],
  [999_999, '1 MB', '977 kB'],
  [5 * 1024 ** 4, '5.5 TB', '5 TB'],
])('writes %i bytes as %j, on Windows as %j', (bytes, text, windows) => {
  expect([sizeText(bytes, 'linux'), sizeText(bytes, 'windows')]).toEqual([text, windows]);
});
