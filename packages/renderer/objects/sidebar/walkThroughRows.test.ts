/*
 * Tables of cases for the two functions that turn a key or typed letters into a row; they take
 * plain values, so nothing is rendered.
 */
import { expect, test } from 'vitest';
import { rowAfterKey, rowAfterTyping } from './walkThroughRows.ts';

// The columns are key, current row, number of rows and expected row. PageDown leads nowhere here,
// as no `pageRows` is passed.
test.each([
  ['ArrowDown', 0, 3, 1],
  ['ArrowDown', 2, 3, 2],
  ['ArrowUp', 0, 3, 0],
  ['ArrowUp', 2, 3, 1],
  ['Home', 2, 3, 0],
  ['End', 0, 3, 2],
  ['End', 0, 0, undefined],
  ['a', 1, 3, undefined],
  ['PageDown', 0, 3, undefined],
])('%s in row %i of %i leads to row %s', (key, row, count, to) => {
  expect(rowAfterKey(key, row, count)).toBe(to);
});

test('the Page keys stay within the list', () => {
  expect(['PageDown', 'PageUp'].map((key) => rowAfterKey(key, 10, 100, 8))).toEqual([18, 2]);
  expect(['PageDown', 'PageUp'].map((key) => rowAfterKey(key, 2, 5, 8))).toEqual([4, 0]);
});

// One repeated letter searches from the row after the current one: 'lll' in row 3 wraps around to
// 'lake' in row 0. Different letters start at the current row itself, so 'LOGS' stays in row 2.
test.each([
  ['a letter, to the next such name', 'l', 0, 2],
  ['the same letter again', 'll', 2, 3],
  ['and again, around the end', 'lll', 3, 0],
  ['more letters, which may be the name itself', 'LOGS', 2, 2],
  ['letters of a later name', 'logs-u', 2, 3],
  ['letters of no name', 'logs-x', 2, undefined],
])('typing %s', (_, typed, row, to) => {
  expect(rowAfterTyping(['lake', 'media', 'logs-eu', 'logs-us'], typed, row)).toBe(to);
});
