/*
 * Checks what `compareTexts` hands to the window: the parts of a drawn line, the folding of equal
 * lines, and the limit on rows. Large inputs are built in code, and the tests tell apart what is
 * shortened for drawing from the counts and the unified text, which stay complete.
 */
import { expect, test } from 'vitest';
import { compareTexts } from './compareTexts.ts';

const compare = (older: string, newer: string) =>
  compareTexts({ older, newer, fromLabel: 'a', toLabel: 'b' });

/** What is drawn of two texts of one line each. */
function drawnOf(older: string, newer: string) {
  // Folded lines have no `left`, so the check both narrows the type and yields undefined for them.
  const [row] = compare(older, newer).split.rows;
  return row && 'left' in row && [row.left, row.right].map((line) => line?.parts);
}

test.each([
  [
    'what differs is told from the rest',
    'one two three',
    'one 2 three',
    ['one ', 'two', ' three'],
    ['one ', '2', ' three'],
  ],
  ['lines that share nothing have nothing to tell apart', 'abc', 'xyz', ['', '', 'abc'], ['', '', 'xyz']],
  ['a character stays whole', 'a👍🏽b', 'a👍🏿b', ['a', '👍🏽', 'b'], ['a', '👍🏿', 'b']],
  ['what would not be seen is', '\ta\u0000\u202eb', '\ta', ['\ta', '␀\ufffdb', ''], ['\ta', '', '']],
])('%s', (_, older, newer, left, right) => expect(drawnOf(older, newer)).toEqual([left, right]));

test('a very long line is drawn where it differs from its neighbour', () => {
  const lineWith = (word: string) => `${'x'.repeat(1_000_000)}${word}${'y'.repeat(1_000_000)}`;
  const { split, hunks, unified } = compare(lineWith('old'), lineWith('new'));
  // A drawn line holds 1000 characters here: 20 before the change, 3 changed and 977 after. That
  // leaves out 1,000,000 - 20 = 999,980 in front and 1,000,000 - 977 = 999,023 behind.
  const shown = (word: string) => ({
    parts: ['x'.repeat(20), word, 'y'.repeat(977)],
    before: 999_980,
    after: 999_023,
  });
  const row = { left: shown('old'), right: shown('new') };
  expect(split.rows).toMatchObject([row]);
  expect(hunks.rows).toMatchObject(['@@ -1 +1 @@', row.left, row.right]);
  // The copied text is not shortened.
  expect(unified.endsWith(`\n+${lineWith('new')}\n`)).toBe(true);
});

test('equal lines far from any change are folded away', () => {
  // The changes are keyed by line number, counted from 1.
  const linesWith = (changes: Record<number, string>) =>
    Array.from({ length: 8000 }, (_, i) => changes[i + 1] ?? `${i + 1}`).join('\n');
  const { split } = compare(linesWith({}), linesWith({ 5000: 'a', 5009: 'b', 5019: 'c' }));
  const shown = split.rows.map((row) => ('count' in row ? `${row.count} equal` : row.right?.rightLine));
  const linesFrom = (first: number, last: number) =>
    Array.from({ length: last - first + 1 }, (_, i) => first + i);
  expect(shown).toEqual([
    '4996 equal',
    ...linesFrom(4997, 5012),
    '3 equal',
    ...linesFrom(5016, 5022),
    '2978 equal',
  ]);
  expect(split.count).toBe(shown.length);
  const unfolded = split.rows.map((row) => ('count' in row ? row.rows.length : 0));
  // The 26 rows leave room for 4000 - 26 = 3974 folded lines. 4996 do not fit and come without
  // rows; 3 and then 2978 do.
  expect(unfolded.filter((count) => count > 0)).toEqual([3, 2978]);
});

test('only the first rows of many are drawn, but all are counted and copied', () => {
  const linesOf = (name: string) => Array.from({ length: 4001 }, (_, i) => `${name}${i}\n`).join('');
  const { split, hunks, unified } = compare(linesOf('a'), linesOf('b'));
  expect([split.rows.length, split.count]).toEqual([4000, 4001]);
  // One hunk: its header, 4001 deleted and 4001 inserted lines make 8003.
  expect([hunks.rows.length, hunks.count]).toEqual([4000, 8003]);
  // The three more are the two file headers and the empty string after the last line break.
  expect(unified.split('\n')).toHaveLength(8003 + 3);
});
