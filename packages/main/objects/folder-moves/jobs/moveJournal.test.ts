/*
 * Drives MoveJournal against real files in a temporary folder and imitates a killed program by
 * writing broken or surplus text into them, or by opening a second journal on the same job. The
 * tests check what is still known after that: the last steps, the failures left to retry, and the
 * counters.
 */
import { appendFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { nothingCounted } from '@corvane/bridge/objects/folderMoveJob.ts';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../../test/support/temporaryFolder.ts';
import type { MoveStep } from '../object/moveStep.ts';
import { MoveJournal } from './moveJournal.ts';

const step = (k: string, s: MoveStep['s']): MoveStep => ({ k, s });
/**
 * Keeps the batches apart instead of joining them, so that the tests also see where one ends.
 */
const failuresOf = async (journal: MoveJournal) => {
  const batches: string[][] = [];
  for await (const { rows } of journal.toRetry()) batches.push(rows.map(({ key }) => key));
  return batches;
};

test('knows the last step of each object, also behind one that was cut short', () => {
  const folder = join(temporaryFolder(), 'journals');
  const journal = new MoveJournal(folder, 'mv_1');
  journal.create();
  journal.note(step('a\nb', 'copying'));
  journal.note(step('c', 'copying'));
  // A step that breaks off in the middle of its line. The next note must still be readable behind
  // it, and c must keep its last whole step, 'copying'.
  appendFileSync(join(folder, 'mv_1.journal.ndjson'), '\n{"k":"c","s":"veri');
  journal.note(step('a\nb', 'verified'));
  expect([...new MoveJournal(folder, 'mv_1').read().values()]).toEqual([
    step('a\nb', 'verified'),
    step('c', 'copying'),
  ]);
});

test('takes up failures batch by batch, and none twice when the program was killed at a checkpoint', async () => {
  const folder = temporaryFolder();
  let journal = new MoveJournal(folder, 'mv_1');
  journal.create();
  // One more than the 500 of a batch, so a second batch holds a single key. The ä takes two bytes,
  // which would expose places counted in characters.
  const keys = Array.from({ length: 501 }, (_, index) => `ä\n${index}`);
  const counters = { ...nothingCounted, processed: 510, failed: 501 };
  // The failures were written, but the checkpoint was not.
  appendFileSync(join(folder, 'mv_1.failures.ndjson'), '{"key":"other"}\n');
  const failed = keys.map((key) => ({ key, error: 'No.', step: step(key, 'verified') }));
  journal.commit({ counters, isListed: true }, failed);
  // Nothing is up for retry yet: retryTo stays 0 until beginRetry moves it to failedTo.
  expect(await failuresOf(journal)).toEqual([]);

  journal.beginRetry();
  // 510 processed less the 501 failed leaves 9, since the failed ones will be counted again.
  expect(journal.checkpoint.counters).toMatchObject({ processed: 9, failed: 0 });
  expect(await failuresOf(journal)).toEqual([keys.slice(0, 500), keys.slice(500)]);
  const { value: first } = await journal.toRetry().next();
  // Settles the first batch, in which key 7 has failed once more. Its new line lands behind
  // retryTo and so waits for the next round.
  journal.commit({ settledTo: first!.place }, [failed[7]!]);
  journal = new MoveJournal(folder, 'mv_1');
  journal.read();
  // Changes nothing here, because settledTo is still below retryTo: the round under way has to
  // finish first.
  journal.beginRetry();
  expect(await failuresOf(journal)).toEqual([keys.slice(500)]);
  expect(await journal.newestFailures()).toEqual([{ key: keys[7], error: 'No.' }]);
  journal.commit({ settledTo: journal.checkpoint.retryTo });
  journal.beginRetry();
  expect((await journal.toRetry().next()).value?.rows).toEqual([failed[7]]);
  journal.remove();
  expect(readdirSync(folder)).toEqual([]);
});

test('has the folder listed anew when the list of failures is gone, or the checkpoint damaged', async () => {
  const folder = temporaryFolder();
  const journal = new MoveJournal(folder, 'mv_1');
  journal.create();
  const counters = { ...nothingCounted, processed: 10, deleted: 9, failed: 1 };
  journal.commit({ counters, lastKey: 'b', isListed: true }, [{ key: 'a', error: 'No.' }]);
  rmSync(join(folder, 'mv_1.failures.ndjson'));
  // Without the file of failures nobody can say what to retry, so lastKey and isListed are dropped
  // and the folder is listed from its start. The 9 deleted stay counted, and processed falls from
  // 10 to 9.
  journal.read();
  journal.beginRetry();
  expect(journal.checkpoint).toEqual({
    counters: { ...nothingCounted, processed: 9, deleted: 9 },
    settledTo: 0,
    retryTo: 0,
    failedTo: 0,
  });

  writeFileSync(join(folder, 'mv_1.journal.ndjson'), '{"counters":');
  journal.read();
  expect(journal.checkpoint).toEqual({ counters: nothingCounted, settledTo: 0, retryTo: 0, failedTo: 0 });
});
