/*
 * Checks `diffLines` on short texts, each result written as one marked string, and on long ones
 * around its limit of pairs.
 */
import { expect, it } from 'vitest';
import { diffLines } from './diffLines.ts';

const marks = { same: ' ', remove: '-', add: '+' };
const textOf = (lines: readonly string[]) => lines.join('\n');

// Each blank in the inputs becomes a line break. Where removing and adding keep equally much in
// common, the removal comes first.
it.each([
  ['', '', ''],
  ['', 'a b', '+a +b'],
  ['a b', '', '-a -b'],
  ['a b c', 'a b c', ' a  b  c'],
  ['a b a b', 'a b', ' a  b -a -b'],
  ['a x b y c', 'a y b x c', ' a -x -b  y +b +x  c'],
  ['a a b b', 'b a a', '+b  a  a -b -b'],
  ['k l m n z', 'l n m k z', '-k  l -m  n +m +k  z'],
])('tells how %j becomes %j', (before, after, expected) => {
  const diff = diffLines(before.replaceAll(' ', '\n'), after.replaceAll(' ', '\n'));
  expect(diff.map(({ type, text }) => marks[type] + text).join(' ')).toBe(expected);
});

it('finds what long texts have in common, but not in any length', () => {
  const lines = (count: number) => Array.from({ length: count }, (_, index) => `line ${index}`);
  // Differing ends keep the equal lines from being cut off beforehand, so 2000 × 2000 pairs just
  // fit the limit and 2001 × 2001 exceed it.
  const diff = (count: number) =>
    diffLines(textOf(['old', ...lines(count), 'old']), textOf(['new', ...lines(count), 'new']));
  const typesOf = (count: number) => Object.groupBy(diff(count), ({ type }) => type);
  expect(typesOf(1998).same).toHaveLength(1998);
  expect(typesOf(1999)).toMatchObject({ remove: { length: 2001 }, add: { length: 2001 } });
  expect(typesOf(1999).same).toBeUndefined();
  expect(diff(30_000)).toHaveLength(60_004);
});
