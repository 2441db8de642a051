/*
 * Checks the arithmetic of the row window without a browser: which rows are mounted for a scroll
 * place, which offset brings a row into view, and when more rows should be loaded. The cases
 * change single values of one common list.
 */
import { expect, test } from 'vitest';
import { computeRowWindow, isNearListEnd, scrollOffsetForRow } from './rowWindow.ts';

const list = { count: 1000, rowHeight: 20, overscan: 5, viewportHeight: 200, scrollTop: 0, listOffset: 0 };

// In the middle, 4010 / 20 gives first row 200; 5 rows before it make 195, and 11 visible ones
// plus 5 more make 216. With 120 pixels of other content above, only 80 pixels are left for rows:
// 4 + 1 + 5 = 10.
test.each([
  ['at the top', {}, 0, 16],
  ['in the middle', { scrollTop: 4010 }, 195, 216],
  ['at the end', { scrollTop: 19_800 }, 985, 1000],
  ['beyond the end, after rows went away', { count: 10, scrollTop: 19_800 }, 9, 10],
  ['below other content', { listOffset: 120 }, 0, 10],
  ['below the viewport', { listOffset: 900 }, 0, 6],
  ['one row', { count: 1, scrollTop: 5000 }, 0, 1],
  ['no rows', { count: 0, scrollTop: 50 }, 0, 0],
  ['numbers that are none', { count: 3.7, rowHeight: Number.NaN, overscan: Number.NaN }, 0, 3],
])('the mounted rows %s', (_, changes, start, end) => {
  const { count, rowHeight } = { ...list, ...changes };
  // NaN falls back to a height of 1, as in `computeRowWindow`, so that the expected paddings can
  // be worked out for that case too.
  const height = Math.max(1, rowHeight || 1);
  expect(computeRowWindow({ ...list, ...changes })).toEqual({
    start,
    end,
    paddingTop: start * height,
    paddingBottom: (Math.floor(count) - end) * height,
  });
});

// The head covers 30 pixels, so rows show between 130 and 300. Row 2 begins at 70 and needs 70 -
// 30 = 40; row 20 ends at 450 and needs 450 - 200 = 250.
test.each([
  ['visible', 5, undefined],
  ['above', 2, 40],
  ['half above', 3, 60],
  ['below', 20, 250],
  ['the first one, under a head', 0, 0],
])('the offset for a row that is %s', (_, index, offset) => {
  const at = { rowHeight: 20, scrollTop: 100, viewportHeight: 200, listOffset: 30, scrollPaddingTop: 30 };
  expect(scrollOffsetForRow({ index, ...at })).toBe(offset);
});

// With 1000 rows and a threshold of 300 the border is row 700, itself included. An empty list
// wants rows at once, and a negative threshold counts as 0.
test('more rows are wanted near the end of the loaded ones', () => {
  const near = (count: number, end: number, threshold: number) => isNearListEnd({ count, end, threshold });
  expect([near(1000, 700, 300), near(1000, 699, 300), near(0, 0, 300), near(10, 9, -5)]).toEqual([
    true,
    false,
    true,
    false,
  ]);
});
