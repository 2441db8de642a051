/*
 * Tries the selection on five rows: a folder at index 0, which cannot be chosen, and the files a
 * to d at 1 to 4. The helper makes a new selection for each test and joins the chosen names in row
 * order.
 */
import { expect, it } from 'vitest';
import { Selection } from './selection.ts';

const entry = (name: string, isFolder = false) => ({ name, isFolder, isHidden: false });
const rows = [entry('folder', true), ...['a', 'b', 'c', 'd'].map((name) => entry(name))];

function selection(many = true) {
  const made = new Selection({ canChoose: ({ isFolder }) => !isFolder, many });
  made.show(rows);
  return { made, chosen: () => made.chosen.map(({ name }) => name).join('') };
}

it('extends from where the selection began, forth and back, over what can be chosen', () => {
  const { made, chosen } = selection();
  made.goTo(2);
  // 99 is clamped to the last row, 4, so the span from the anchor at 2 is b, c and d.
  made.extendTo(99);
  expect(chosen()).toBe('bcd');
  // The anchor is still row 2, so the span is now 0 to 2, less the folder.
  made.extendTo(-5);
  expect(chosen()).toBe('ab');
  expect(made.cursorIndex).toBe(0);
});

it('adds and takes away single rows, and keeps them over another order', () => {
  const { made, chosen } = selection();
  made.goTo(1);
  made.toggle(4);
  made.toggle(3);
  made.toggle(4);
  expect(chosen()).toBe('ac');
  made.show(rows.toReversed());
  expect(chosen()).toBe('ca');
  made.show(rows.slice(0, 3));
  expect(chosen()).toBe('a');
});

it('opens a folder only when it alone is selected', () => {
  const { made, chosen } = selection();
  made.goTo(0);
  expect(made.passage).toBe(rows[0]);
  // A toggle carries over only rows that can be chosen, so the folder drops out.
  made.toggle(1);
  expect([made.passage, chosen()]).toEqual([undefined, 'a']);
  made.toggle(0);
  expect([made.passage, chosen()]).toEqual([undefined, 'a']);
});

it('holds one row when only one can be chosen', () => {
  const { made, chosen } = selection(false);
  made.goTo(1);
  made.extendTo(3);
  expect(chosen()).toBe('c');
  made.toggle(4);
  expect(chosen()).toBe('d');
  made.selectAll();
  expect(chosen()).toBe('d');
});
