/*
 * Checks stored jobs on real files in a temporary folder: which rows make room, what a restart
 * does to jobs that were under way, and what is left of an update on a full disk.
 */
import { rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { storesIn } from '../testing/testStores.ts';
import { JobRows, type StoredJob } from './jobRows.ts';

/**
 * Opening the same folder again stands for the next start of the program.
 */
const openRows = (folder: string) =>
  new JobRows<StoredJob>({
    open: () => storesIn(folder).records('jobs'),
    leftBehind: { statuses: ['running'], error: 'The program ended.' },
  });
const job = (id: string, status: string): StoredJob => ({ id, status, updatedAt: '' });

// The limit is 100 rows: 100 - 3 leaves 97 completed ones, and 100 - 101 is taken as 0.
test.each([
  [3, 97],
  [101, 0],
])('beside %i unfinished jobs, the newest %i completed ones are kept', (unfinished, kept) => {
  const rows = openRows(temporaryFolder());
  for (let index = 0; index < unfinished; index++) rows.add(job(`paused ${index}`, 'paused'));
  for (let index = 0; index < 120; index++) rows.add(job(`${index}`, 'completed'));
  // Adding never makes room; only the update of a finished job does.
  rows.update(job('119', 'completed'));
  const completed = rows.list().filter(({ status }) => status === 'completed');
  expect(completed.map(({ id }) => id)).toEqual(Array.from({ length: kept }, (_, index) => `${119 - index}`));
  expect(rows.list()).toHaveLength(unfinished + kept);
});

test('what ran when the program ended is interrupted at the next start', () => {
  const folder = temporaryFolder();
  // The second opening already finds 'running' left behind and interrupts it, before it adds
  // 'paused'.
  for (const status of ['running', 'paused']) openRows(folder).add(job(status, status));
  expect(openRows(folder).list()).toMatchObject([
    { id: 'paused', status: 'paused' },
    { id: 'running', status: 'interrupted', error: 'The program ended.' },
  ]);
});

test.skipIf(process.platform !== 'linux')('a job ends as it has ended, also on a full disk', () => {
  const folder = temporaryFolder();
  const rows = openRows(folder);
  for (let index = 0; index <= 100; index++) rows.add(job(`${index}`, 'completed'));
  rows.add(job('last', 'running'));
  rmSync(join(folder, 'jobs.ndjson'));
  // Each write to this device fails as if the disk were full.
  symlinkSync('/dev/full', join(folder, 'jobs.ndjson'));
  rows.update(job('last', 'completed'));
  // When the save fails, the row is kept in memory, and `list` shows it in place of the stored
  // 'running' one.
  expect(rows.list()[0]).toMatchObject({ id: 'last', status: 'completed' });
});
