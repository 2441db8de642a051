/*
 * Checks the line diff against small cases written by hand, against a plain full table on
 * generated texts, and with a step limit so low that the table is given up. Rows are turned into
 * strings of signs, so that a whole diff can be compared at once.
 */
import { expect, test } from 'vitest';
import { lcsLineDiff } from './lcsLineDiff.ts';

const signs = { equal: '=', delete: '-', insert: '+' };

const diff = (left: readonly string[], right: readonly string[], maxSteps?: number) => {
  const { types, approximate } = lcsLineDiff(left, right, maxSteps);
  return { rows: types.map((type) => signs[type]).join(''), approximate };
};

test.each([
  ['a line removed and one added', 'abc', 'acd', '=-=+'],
  ['a line in place of which there are two', 'pqr', 'pxyr', '=-++='],
  ['swapped lines', 'ab', 'ba', '-=+'],
  ['a line that is there once more', 'acx', 'aacy', '+==-+'],
  ['nothing in common', 'ab', 'xy', '--++'],
  ['no lines on one side', '', 'ab', '++'],
])('%s', (_, left, right, rows) => {
  // Spreading makes each character a line: "abc" against "acd" keeps a, removes b, keeps c and
  // adds d.
  expect(diff([...left], [...right])).toEqual({ rows, approximate: false });
});

test('the diff is the one that a whole table gives, however much the texts repeat themselves', () => {
  // A fixed seed gives the same texts in each run, so a failure can be repeated.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const randomText = (length: number, kinds: number) => Array.from({ length }, () => `${random(kinds)}`);
  for (let round = 0; round < 300; round++) {
    const kinds = 2 + random(30);
    const [left, right] = [randomText(random(90), kinds), randomText(random(90), kinds)];
    expect(diff(left, right).rows).toBe(tableDiff(left, right));
  }
  // Only a part of this table is kept.
  const [left, right] = [randomText(3000, 5), randomText(2500, 5)];
  expect(diff(left, right).rows).toBe(tableDiff(left, right));
  // Most of both is the same.
  const changed = left.toSpliced(20, 3).toSpliced(2000, 0, 'new', '1', '1');
  // At least 20 lines at the start and 997 at the end are shared. They are cut off before the
  // table is filled, and the rows must still come out the same.
  expect(diff(left, changed).rows).toBe(tableDiff(left, changed));
});

test('where the table is too large, few changes are found all the same, and more between lines that are there once', () => {
  const lines = Array.from({ length: 30_000 }, (_, i) => (i % 3 ? `${i % 3}` : `line ${i}`));
  const changesIn = (other: string[]) => {
    // 1000 steps are too few for the table of these texts, which leads to `myersDiff` and, if that
    // gives up, to the anchors.
    const { rows, approximate } = diff(lines, other, 1000);
    return { changes: rows.replaceAll(/=+/g, ' '), approximate };
  };
  const few = lines.toSpliced(5000, 1).toSpliced(15_000, 0, 'new');
  expect(changesIn(few)).toEqual({ changes: ' - + ', approximate: false });

  // Every fifth line changes, 6000 in all. The `line` entries left in both texts are anchors, and
  // the short parts between them are each compared in full.
  const many = lines.map((line, i) => (i % 5 ? line : 'new'));
  expect(changesIn(many)).toEqual({ changes: `${'-+ '.repeat(6000)}`, approximate: true });

  // The shared lines "1" and "2" repeat, so there is no anchor. Without "end" both texts would end
  // in "2", and an equal row would follow the changes.
  const other = [...lines.map((_, i) => `${(i * i) % 7}`), 'end'];
  const all = changesIn(other);
  expect({ ...all, changes: all.changes.replaceAll(/(.)\1*/g, '$1') }).toEqual({
    changes: '-+',
    approximate: true,
  });
});

/** A plain way to the right answer, from a table of all lengths. */
function tableDiff(left: string[], right: string[]): string {
  const width = right.length + 1;
  // The extra column stands for no lines at all. 16 bits suffice, as no length here exceeds 3000.
  const lengths = [new Uint16Array(width)];
  for (const [i, line] of left.entries()) {
    const [above, row] = [lengths[i]!, new Uint16Array(width)];
    for (let j = 0; j < right.length; j++)
      row[j + 1] = line === right[j] ? above[j]! + 1 : Math.max(above[j + 1]!, row[j]!);
    lengths.push(row);
  }
  let rows = '';
  let i = left.length;
  let j = right.length;
  while (i > 0 || j > 0) {
    if (i > 0 && j > 0 && left[i - 1] === right[j - 1]) {
      rows += '=';
      i--;
      j--;
    } else if (j > 0 && (i === 0 || lengths[i]![j - 1]! >= lengths[i - 1]![j]!)) {
      // On a tie the added line is taken first. The walk runs backwards, so the removed one comes
      // earlier in the result, as in `lcsLineDiff`.
      rows += '+';
      j--;
    } else {
      rows += '-';
      i--;
    }
  }
  return [...rows].reverse().join('');
}
