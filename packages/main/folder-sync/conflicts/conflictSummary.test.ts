/*
 * Checks that only the counts of conflicts in a summary are rewritten, and that other text stays.
 */
import { expect, test } from 'vitest';
import { rewriteConflictSummary } from './conflictSummary.ts';

const conflicts = (count: number) => `${count} file(s) in conflict (waiting on user)`;

// In the fourth row two counts, 1 and 2, become a single one with the 2 that are open.
test.each([
  [`2 upload(s) failed, ${conflicts(3)}, advice`, 1, `2 upload(s) failed, ${conflicts(1)}, advice`],
  [`2 upload(s) failed, ${conflicts(3)}, advice`, 0, '2 upload(s) failed, advice'],
  [conflicts(1), 0, null],
  [`${conflicts(1)}, ${conflicts(2)}`, 2, conflicts(2)],
  ['Folder not found: /a, 1 b', 4, 'Folder not found: /a, 1 b'],
  [null, 4, null],
])('%s, with %i open, is %s', (summary, open, expected) => {
  expect(rewriteConflictSummary(summary, open)).toBe(expected);
});
