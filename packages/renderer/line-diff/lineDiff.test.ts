/*
 * Feeds pairs of texts to `diffLines` and checks the result in three forms: as unified diff text,
 * as side by side rows, and as bare steps with their counts. Small cases spell out what is
 * expected. Random ones are held against `longestCommon`, which reaches the same number by a
 * slower way that shares no code with the search.
 */
import { expect, test } from 'vitest';
import { diffLines } from './diffLines.ts';
import { formatUnifiedDiff } from './formatUnifiedDiff.ts';
import { pairSideBySide } from './pairSideBySide.ts';

/**
 * Ends the last line too, so an empty list gives an empty text and not one empty line.
 */
const textOf = (lines: string[]) => lines.map((line) => `${line}\n`).join('');
const numbered = (count: number, name = '') => Array.from({ length: count }, (_, i) => `${name}${i + 1}`);

/** The unified diff without its header. */
const hunksBetween = (older: string, newer: string) =>
  formatUnifiedDiff(diffLines(older, newer)).split('\n').slice(2, -1);

/**
 * Each line's text is its own number, so a hunk header can be checked by eye.
 */
const sixteen = numbered(16);
/**
 * Takes line numbers counted from 1. The text keeps its 16 lines, and each one replaced counts as
 * a line removed and one added.
 */
const replaced = (...lines: number[]) =>
  textOf(sixteen.map((line, i) => (lines.includes(i + 1) ? 'x' : line)));

// A side without lines is given as the line before it and a count of 0, so an empty text is `0,0`.
// A count of 1 is left out, as in `+1`.
test.each([
  ['two empty texts', '', '', []],
  ['another kind of line ends', 'a\r\nb\r\n', 'a\rb\n', []],
  ['a line end at the end', 'a\nb', 'a\nb\n', []],
  ['an empty line', '', '\n', ['@@ -0,0 +1 @@', '+']],
  ['a line removed and one added', 'a\nb\nc\n', 'a\nc\nd\n', ['@@ -1,3 +1,3 @@', ' a', '-b', ' c', '+d']],
  ['a text where there was none', '', 'x\ny', ['@@ -0,0 +1,2 @@', '+x', '+y']],
  ['no text where there was one', 'x\ny', '', ['@@ -1,2 +0,0 @@', '-x', '-y']],
  ['two lines that became one', 'a\nb', 'c', ['@@ -1,2 +1 @@', '-a', '-b', '+c']],
  ['a line before the first', 'a\nb', 'x\na\nb', ['@@ -1,2 +1,3 @@', '+x', ' a', ' b']],
  ['a line that is there twice', 'a\na\n', 'a\n', ['@@ -1,2 +1 @@', ' a', '-a']],
])('%s', (_, older, newer, hunks) => expect(hunksBetween(older, newer)).toEqual(hunks));

test('changes with up to six lines between them share a hunk', () => {
  const headers = (newer: string) =>
    hunksBetween(textOf(sixteen), newer).filter((line) => line.startsWith('@@'));
  expect(headers(replaced(3, 10))).toEqual(['@@ -1,13 +1,13 @@']);
  expect(headers(replaced(3, 11))).toEqual(['@@ -1,6 +1,6 @@', '@@ -8,7 +8,7 @@']);
});

test('without context, a hunk names the line that it comes after', () => {
  const diff = diffLines(textOf(sixteen), textOf(sixteen.toSpliced(5, 0, 'new').toSpliced(10, 1)));
  expect(formatUnifiedDiff(diff, { context: -1, fromLabel: 'old', toLabel: 'new' })).toBe(
    '--- old\n+++ new\n@@ -5,0 +6 @@\n+new\n@@ -10 +10,0 @@\n-10\n',
  );
});

test('lines are numbered in both texts, and stand beside what took their place', () => {
  const rows = pairSideBySide(diffLines('same\nb\nc\nend', 'same\nx\nend\nnew'));
  const numbers = rows.map(({ left, right }) => [left?.leftLine, right?.rightLine]);
  // Two lines were removed and one added in the same place: `b` stands beside `x`, and `c` beside
  // nothing.
  expect(numbers).toEqual([
    [1, 1],
    [2, 2],
    [3, undefined],
    [4, 3],
    [undefined, 4],
  ]);
});

test('texts that differ in more than 3,000 lines are not searched for the fewest changes', () => {
  const surrounded = (lines: string[]) => textOf(['first', ...lines, 'last']);
  const compare = (count: number) => {
    // The one common line in the middle is only found by the search.
    const older = [...numbered(count, 'a'), 'common', ...numbered(500, 'c')];
    const newer = [...numbered(1000, 'b'), 'common', ...numbered(500, 'd')];
    return diffLines(surrounded(older), surrounded(newer)).stats;
  };
  // 1,500 lines removed and 1,500 added are exactly the 3,000 edits allowed, so `common` is found
  // besides the first and last line.
  expect(compare(1000)).toEqual({ added: 1500, removed: 1500, unchanged: 3, approximate: false });
  // One more line takes 3,001 edits. The search gives up, and `common` counts as both removed and
  // added.
  expect(compare(1001)).toEqual({ added: 1501, removed: 1502, unchanged: 2, approximate: true });
  // Work is compared with its limit after each round of edits. It stands at 1, then 3, which is
  // still allowed, then 7, so the search ends before it has matched all of the text.
  const { stats } = diffLines('a\nb\nc', 'x\nb\ny', { maxWork: 3 });
  expect(stats).toEqual({ added: 3, removed: 3, unchanged: 0, approximate: true });
});

test('of random texts, each diff leads from one to the other in the fewest steps', () => {
  // A fixed seed gives the same texts in every run, so a failure can be repeated. The product
  // stays below 2^53 and is therefore exact.
  let seed = 1;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  // Up to 11 lines of only three kinds: many repeat, which leaves many ways to match them, and
  // some texts are empty.
  const randomText = () => Array.from({ length: random(12) }, () => 'abc'[random(3)]!);
  for (let round = 0; round < 500; round++) {
    const [older, newer] = [randomText(), randomText()];
    const { ops, stats } = diffLines(textOf(older), textOf(newer));
    const linesWithout = (type: string) => ops.filter((op) => op.type !== type).map(({ line }) => line);
    // Without the insertions a diff must give the older text, and without the deletions the newer
    // one.
    expect([linesWithout('insert'), linesWithout('delete')]).toEqual([older, newer]);
    // The steps that change something number older + newer - 2 × unchanged, so the fewest of them
    // means the most unchanged lines.
    expect(stats.unchanged).toBe(longestCommon(older, newer));
  }
});

/** How many lines two texts have in common, in the same order. */
function longestCommon(one: string[], other: string[]): number {
  // `best[i]` is the answer for the lines of `one` seen so far and the first `i` lines of `other`.
  let best = new Array<number>(other.length + 1).fill(0);
  for (const line of one) {
    const next = [0];
    // Equal lines extend the best of both texts without them; otherwise one of the two is left
    // out. For `a`, `b` against `b`, the rows are 0 0 and then 0 1.
    for (const [i, otherLine] of other.entries())
      next.push(line === otherLine ? best[i]! + 1 : Math.max(best[i + 1]!, next[i]!));
    best = next;
  }
  return best.at(-1)!;
}
