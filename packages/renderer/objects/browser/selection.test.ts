/*
 * Checks the pure functions behind the checkboxes: clicks with and without a range, and dropping
 * keys that are no longer loaded.
 */
import { expect, test } from 'vitest';
import { pruneSelection, toggleSelectionRange } from './selection.ts';

const orderedKeys = ['a', 'b', 'c', 'd'];

// Each row gives the selection before, the anchor, the clicked key, whether it is a range, and the
// selection after. For the range from "d" to "b" the indexes are 3 and 1, so b, c and d are
// checked.
test.each([
  ['checks one', '', undefined, 'b', false, 'b'],
  ['unchecks one', 'b c', 'c', 'b', false, 'c'],
  ['checks only one without an anchor', '', undefined, 'b', true, 'b'],
  ['checks a range', 'd', 'd', 'b', true, 'b c d'],
  ['unchecks a range', 'a b c d', 'b', 'c', true, 'a d'],
  ['checks only one when the anchor is filtered out', 'x', 'x', 'c', true, 'c x'],
])('a click %s', (_, selected, anchorKey, targetKey, range, after) => {
  // Splitting an empty text gives one empty string, which the filter removes.
  const before = new Set(selected.split(' ').filter(Boolean));
  const next = toggleSelectionRange({ orderedKeys, selected: before, anchorKey, targetKey, range });
  expect([...next].sort().join(' ')).toBe(after);
});

test('what is gone is not selected any more, and nothing changes while all is there', () => {
  const selected = new Set(['a', 'b']);
  expect([...pruneSelection(selected, new Set(['b', 'c']))]).toEqual(['b']);
  // `toBe` compares identity: an unchanged selection must be the very same set.
  expect(pruneSelection(selected, new Set(orderedKeys))).toBe(selected);
});
