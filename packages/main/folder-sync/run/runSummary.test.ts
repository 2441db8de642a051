/*
 * Checks the sentences a user reads after a run: the summary of its counts, and the explanation of
 * a failure that stopped it.
 */
import { DatabaseSync } from 'node:sqlite';
import { expect, test } from 'vitest';
import { explainFailure, noCounts, type RunCounts, summarizeRun } from './runSummary.ts';

// Each row lays a few counts over zeros. A rename that fell back gives null by itself, since its
// text joins only when something else was found. With 3 locked files and 2 failed uploads, the
// advice on locked files wins; advice that is passed in goes before both.
test.each<[Partial<RunCounts>, string | undefined, string | null]>([
  [{ uploads: 3, failedRenames: 1 }, undefined, null],
  [{ conflicts: 4 }, undefined, '4 file(s) in conflict (waiting on user)'],
  [
    { locked: 3, failedUploads: 2, failedRenames: 1 },
    undefined,
    '2 upload(s) failed, 3 file(s) locked (will retry), 1 rename(s) fell back to full upload, close the programs that use the locked files, or allow them to be read',
  ],
  [{ failedDeletes: 1 }, 'ask for the right', '1 delete(s) failed, ask for the right'],
  [{ failedUploads: 1 }, undefined, '1 upload(s) failed, “History” tells which files, and why'],
])('%o', (counts, advice, summary) => {
  expect(summarizeRun({ ...noCounts, ...counts }, advice)).toBe(summary);
});

test('a full disk is told in words that help', () => {
  using database = new DatabaseSync(':memory:');
  // The schema and the table's root take both pages, so a row of 10,000 characters finds no room
  // and SQLite itself raises the error.
  database.exec('PRAGMA max_page_count = 2; CREATE TABLE files (path)');
  const fill = () => database.prepare('INSERT INTO files VALUES (?)').run('x'.repeat(10_000));
  let refusal: unknown;
  try {
    fill();
  } catch (error) {
    refusal = error;
  }
  expect(explainFailure(refusal)).toContain('free some space');
});

test('a server that is not available for a while needs nothing of the user', () => {
  expect(explainFailure({ $metadata: { httpStatusCode: 503 } })).toBe(
    'The sync stopped, as the server was not available: the next sync tries again.',
  );
});
