/*
 * Checks how many cards fit a width and where keys lead among ten cards in rows of four, stopping
 * at either end.
 */
import { expect, test } from 'vitest';
import { galleryColumnCount, nextGridIndexForKey } from './galleryGrid.ts';

// Four columns need 4 × 168 + 3 × 12 = 708 pixels; at 700 only three fit.
test.each([
  [Number.NaN, 4],
  [0, 4],
  [100, 1],
  [700, 3],
  [708, 4],
  [719, 4],
])('%s px hold %s cards side by side', (width, columns) => {
  expect(galleryColumnCount(width)).toBe(columns);
});

test.each([
  ['ArrowRight', 3, 4],
  ['ArrowLeft', 4, 3],
  ['ArrowLeft', 0, 0],
  ['ArrowDown', 1, 5],
  ['ArrowDown', 8, 9],
  ['ArrowUp', 1, 0],
  ['PageDown', 0, 9],
  ['PageUp', 9, 0],
  ['End', 2, 9],
  ['Home', 9, 0],
  ['Enter', 2, undefined],
])('%s leads from card %s to %s', (key, index, next) => {
  expect(nextGridIndexForKey({ key, index, columns: 4, count: 10 })).toBe(next);
});
