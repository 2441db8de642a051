/*
 * Times Corvane and rclone at three steps: uploading a folder of small files, finding nothing left
 * to upload, and downloading everything again. Both use the same source files and the same server,
 * but each has its own prefix in the bucket and its own folder to download to. The steps build on
 * each other, so their order within a round matters. The downloads are counted after each round,
 * and medians for each step are printed once for a near server and once for a delayed one.
 */
import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { rcloneEnvironment, timeOf } from './clients/commands.ts';
import { median, printComparison, printLoad } from './figures.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';
import { makeTransferFiles } from './transferFiles.ts';

const bucketName = 'photos';
const rounds = [0, 1, 2];

console.log(`
Corvane and rclone take turns at making a bucket like a folder of small files, and a folder like the bucket, twelve files at a
time, on a small S3 server (the median of ${rounds.length} times). Other programs that run meanwhile spoil the figures.
`);
for (const { delay, count } of [
  { delay: 0, count: 10_000 },
  { delay: 30, count: 2000 },
]) {
  console.log(`${inThousands(count)} files, and a server ${delay} ms away`);
  // What is declared here is disposed of in reverse: first the app, then the server, and the files
  // last, as the app's temporary folder lies in theirs.
  using files = makeTransferFiles(1, count);
  await using server = await startServerThread({ delay, buckets: { [bucketName]: {} } });
  await using app = await launchApp({ env: { TMPDIR: files.folder } });
  await signInToServer(app.page, server);
  const env = rcloneEnvironment({ bench: server });
  const rclone = (from: string, to: string) =>
    timeOf('rclone', ['sync', from, to, '--transfers', '12', '--checkers', '16'], env);

  // The second step needs the first to have filled the prefix, and the third downloads what the
  // first has uploaded.
  const steps = ['Uploading all', 'Finding nothing to upload', 'Downloading all'] as const;
  const times = steps.map(() => ({ program: [] as number[], rclone: [] as number[] }));
  const loadSoFar = await watchLoad(app);
  for (const round of rounds) {
    // New names for each round, such as `program-1` and `rclone-1`, here and as prefixes in the
    // bucket. So each round uploads to an empty place and downloads into an empty folder.
    const copies = ['program', 'rclone'].map((name) => join(files.folder, `${name}-${round}`));
    for (const folder of copies) mkdirSync(folder);
    const [own, theirs] = copies as [string, string];
    const remote = `bench:${bucketName}/rclone-${round}`;
    for (const [index, step] of steps.entries()) {
      const isUpload = step !== 'Downloading all';
      // The app uploads from the shared source folder but downloads into its own copy, which has
      // to stay empty until then.
      const folder = isUpload ? files.small : own;
      times[index]!.program.push(await sync(app.page, folder, `program-${round}`, isUpload));
      times[index]!.rclone.push(await (isUpload ? rclone(files.small, remote) : rclone(remote, theirs)));
    }
    for (const folder of copies) {
      const arrived = readdirSync(folder).length;
      // A sync that left files out would look fast, so its figures are not accepted.
      if (arrived !== count) throw new Error(`Only ${arrived} of ${count} have arrived.`);
      rmSync(folder, { recursive: true });
    }
  }
  for (const [index, { program, rclone }] of times.entries())
    printComparison(steps[index]!, [
      ['Corvane', median(program)],
      ['rclone', median(rclone)],
    ]);
  printLoad([await loadSoFar()]);
}

/** Compares a folder with a place in the bucket, and brings across what differs. Answers how long that took. */
function sync(page: Page, localPath: string, prefix: string, localIsSource: boolean): Promise<number> {
  return page.evaluate(
    async (pair) => {
      const start = performance.now();
      // The comparison makes the plan and the second call carries it out by its id, so the time
      // covers both, as rclone's does. An error in either rejects `evaluate` and ends the run.
      const found = await api.tier4CompareLocalS3(pair);
      if (!found.success) throw new Error(found.error);
      const { planId } = found;
      const reply = await api.tier4ExecuteLocalS3Sync({ planId, mode: 'mirror', confirm: true });
      if (!reply.success) throw new Error(reply.error);
      // `maxObjects` below has to be at least the largest count of files above, which is 10,000.
      return performance.now() - start;
    },
    { localPath, bucket: bucketName, prefix, localIsSource, maxObjects: 10_000 },
  );
}
