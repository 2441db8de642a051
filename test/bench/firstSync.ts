/*
 * Times a first folder sync against an upload of the same folder, with the server 0 ms and then 30
 * ms away, and repeats the comparison with one file of 1 GiB. Each round uploads first and then
 * syncs through a new profile, whose id is also its prefix, so no sync finds files of an earlier
 * round at its destination. A separate S3 client asks the server for what arrived. Both parts
 * share one temporary folder, and the large file gets a subfolder that is made only after the
 * small files were measured.
 */
import { randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { HeadObjectCommand, S3Client } from '@aws-sdk/client-s3';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { programClient } from './clients/program.ts';
import { median, printComparison, printLoad } from './figures.ts';
import { saveSyncProfile, syncOnce, syncUndisturbed } from './folderSync.ts';
import { watchAnsweringThread, watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';
import { startTransferServer } from './transferServer.ts';

const bucketName = 'photos';
const rounds = 5;
const count = 2000;
const largeSize = 1024 ** 3;

console.log(`
The program syncs a folder of ${inThousands(count)} files of 16 KiB for the first time, and uploads the same folder, by turns (the
median of ${rounds} times), on a small S3 server. It does the same with one file of 1 GiB. Other programs that run meanwhile spoil the figures.
`);
const folder = mkdtempSync(join(tmpdir(), 'corvane-bench-'));
try {
  for (let index = 0; index < count; index += 1)
    writeFileSync(join(folder, `${index}.bin`), randomBytes(16 * 1024));
  for (const delay of [0, 30]) {
    console.log(`A server ${delay} ms away`);
    // Both resources belong to one pass of the loop and are disposed in reverse order, so the
    // program closes before the server that it talks to.
    await using server = await startServerThread({ delay, buckets: { [bucketName]: {} } });
    await using app = await launchApp();
    await signInToServer(app.page, server);
    const program = programClient(app, bucketName);
    const client = new S3Client({ ...server, forcePathStyle: true });

    const times = { sync: [] as number[], upload: [] as number[] };
    // One watch spans all rounds, so the printed load covers uploads and syncs together.
    const loadSoFar = await watchLoad(app);
    for (let round = 0; round < rounds; round += 1) {
      const id = `sync-${round}`;
      times.upload.push(await program.uploadFolder(folder, `upload-${round}/`));
      await saveSyncProfile(app.page, { id, localPath: folder, bucketName, s3Prefix: id });
      times.sync.push((await syncOnce(app.page, id)).time);
      // This request rejects when the key is missing, so a sync that left out the last file,
      // sync-0/1999.bin in the first round, ends the run instead of adding a time.
      await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: `${id}/${count - 1}.bin` }));
      await app.page.evaluate((id) => api.folderSyncDeleteProfile(id), id);
    }
    printComparison('The same files', [
      ['Syncing', median(times.sync)],
      ['uploading', median(times.upload)],
    ]);
    printLoad([await loadSoFar()]);
  }
  await measureLargeFile(join(folder, 'large'));
} finally {
  rmSync(folder, { recursive: true });
}

/** The same with one large file, and how long the thread that answers the window works for it. */
async function measureLargeFile(folder: string): Promise<void> {
  await using server = await startTransferServer({ [bucketName]: {} });
  await using app = await launchApp();
  await signInToServer(app.page, server);
  const program = programClient(app, bucketName);
  const client = new S3Client({ ...server, forcePathStyle: true });
  mkdirSync(folder);
  const file = join(folder, 'big.bin');
  writeFileSync(file, '');
  // Extends the empty file to its full length with zeros, so no buffer of 1 GiB has to be made and
  // written.
  truncateSync(file, largeSize);

  const times = { sync: [] as number[], upload: [] as number[] };
  const work: typeof times = { sync: [], upload: [] };
  const measure = async (way: keyof typeof times, key: string, send: () => Promise<number>) => {
    const workSoFar = watchAnsweringThread(app);
    times[way].push(await send());
    // Read before the HEAD request below, so that request does not count as work. Without a
    // figure, NaN keeps the list as long as the list of times.
    work[way].push(workSoFar() ?? Number.NaN);
    const { ContentLength } = await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: key }));
    if (ContentLength !== largeSize) throw new Error(`${key} has only ${ContentLength} bytes.`);
  };
  for (let round = 0; round < rounds; round += 1) {
    const id = `large-${round}`;
    await measure('upload', `${id}.bin`, () => program.uploadFile(file, `${id}.bin`));
    await saveSyncProfile(app.page, { id, localPath: folder, bucketName, s3Prefix: id });
    // Polling would itself give the answering thread work, so this run is awaited through its
    // progress event instead.
    await measure('sync', `${id}/big.bin`, () => syncUndisturbed(app.page, id));
    await app.page.evaluate((id) => api.folderSyncDeleteProfile(id), id);
  }
  const print = (what: string, { sync, upload }: typeof times) =>
    printComparison(what, [
      ['Syncing', median(sync)],
      ['uploading', median(upload)],
    ]);
  print('A file of 1 GiB', times);
  // A single NaN among the syncs drops the whole comparison, since a median with it would mean
  // nothing.
  if (work.sync.every(Number.isFinite)) print('What the thread that answers the window works for it', work);
}
