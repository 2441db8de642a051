/*
 * Times the program's folder sync from a server with many tiny files. The first pull fills an
 * empty folder and is set beside one run of rclone into another. Later pulls find that folder
 * complete, so they measure the comparison alone, and take turns with a bare listing that also
 * looks at the local files. The order matters: without the first pull, the later ones would have
 * files to bring and the bare look would find none.
 */
import { lstatSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { paginateListObjectsV2 } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { rcloneEnvironment, timeOf } from './clients/commands.ts';
import { createSdkClient } from './createSdkClient.ts';
import { median, printComparison, printLoad } from './figures.ts';
import { saveSyncProfile } from './folderSync.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'photos';
const rounds = 9;
/**
 * Puts 100 files in each of 200 folders: index 12,345 becomes `123/12345`.
 */
const names = Array.from({ length: 20_000 }, (_, index) => `${Math.floor(index / 100)}/${index}`);

console.log(`
Corvane brings ${inThousands(names.length)} small files from a bucket to a folder, beside rclone. Then it finds that nothing has changed there,
beside a bare listing by the AWS SDK and a look at each file (the median of ${rounds} times). Other programs that run meanwhile spoil
the figures.
`);
const folder = mkdtempSync(join(tmpdir(), 'corvane-bench-'));
const copy = mkdtempSync(join(tmpdir(), 'corvane-bench-'));
try {
  // The text of each object is its own name, so it is only a few bytes long.
  const objects = Object.fromEntries(names.map((name) => [`files/${name}`, name]));
  await using server = await startServerThread({ buckets: { [bucketName]: objects } });
  await using app = await launchApp();
  await signInToServer(app.page, server);
  await saveSyncProfile(app.page, { id: 'files', localPath: folder, bucketName, s3Prefix: 'files' });
  // Begins before the first pull and is read at the very end, so the load covers all the rounds.
  const loadSoFar = await watchLoad(app);
  // The name before the colon must be the one that `rcloneEnvironment` gets below.
  const rclone = ['copy', `bench:${bucketName}/files`, copy, '--transfers', '12', '--checkers', '16'];
  // The entries are awaited in turn, so the two do not compete for the machine.
  printComparison('Bringing all', [
    ['Corvane', await pullOnce(app.page, names.length)],
    ['rclone', await timeOf('rclone', rclone, rcloneEnvironment({ bench: server }))],
  ]);

  const client = createSdkClient(server);
  const times = { program: [] as number[], bare: [] as number[] };
  for (let round = 0; round < rounds; round += 1) {
    // The 0 makes a round fail if it brings any file, as its time would then mean something else.
    times.program.push(await pullOnce(app.page, 0));
    const begun = performance.now();
    const pages = paginateListObjectsV2({ client }, { Bucket: bucketName, Prefix: 'files/' });
    for await (const { Contents = [] } of pages)
      for (const { Key = '' } of Contents) lstatSync(join(folder, Key.slice('files/'.length)));
    times.bare.push(performance.now() - begun);
  }
  printComparison('Finding nothing to bring', [
    ['Corvane', median(times.program)],
    ['the bare listing, and a look at each file', median(times.bare)],
  ]);
  printLoad([await loadSoFar()]);
} finally {
  // The app and the server belong to the `try` block, so they are disposed of before the folders
  // go.
  for (const path of [folder, copy]) rmSync(path, { recursive: true });
}

/** Answers how long it took to bring so many files. */
async function pullOnce(page: Page, expected: number): Promise<number> {
  // The clock runs inside the window, which leaves out the way between this script and the page.
  const { time, result } = await page.evaluate(async () => {
    const start = performance.now();
    const result = await api.folderSyncPullFromS3('files');
    return { result, time: performance.now() - start };
  });
  if (!result.ok || result.downloaded !== expected) throw new Error(JSON.stringify(result));
  return time;
}
