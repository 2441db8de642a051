/*
 * Drives whole downloads through the program's API, from the save dialog to the journal, against
 * one AWS for tests that all cases share. Each test gets a new `TestDownloads` with its own
 * folder, journal and dialog answer, but buckets and objects stay from one test to the next. To
 * catch a download halfway, the tests slow the storage down, wait for the partial file to grow,
 * act, and then lift the limit. Results are checked in the reply, the pushed messages, the rows
 * and the files on disk.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { AccessKey } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { markInterruptedDownloads } from './interruptedDownloads.ts';
import { TestDownloads } from './testDownloads.ts';

/**
 * Large enough that a slowed download is still under way when a test steps in.
 */
const content = randomBytes(12_000_000);
const bucketName = 'films';
const key = '2026/film.mp4';
const request = { bucketName, key };

/**
 * The storage is given this very object. The test about renewed keys sets an expiration on it
 * later, which ends the keys while they are in use.
 */
const shortLived: AccessKey = { accessKeyId: 'ASIASHORTLIVED', secretAccessKey: 'secret' };

let program: TestDownloads;
let filePath: string;

const aws = await startAwsForTests({ accessKeys: [shortLived] });
// Done once for all tests, so a test that overwrites the film must put `content` back.
beforeAll(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  await aws.client().send(
    new CreateBucketCommand({
      Bucket: 'far',
      CreateBucketConfiguration: { LocationConstraint: 'eu-west-1' },
    }),
  );
  await put(content);
});

beforeEach(() => {
  program = new TestDownloads(aws.credentials);
  filePath = join(program.folder, 'film.mp4');
  // What the save dialog answers; `undefined` stands for a user who cancels it.
  program.chosen = filePath;
});

afterEach(() => program[Symbol.dispose]());

async function put(body: Buffer, { Bucket = bucketName, Key = key, ...more } = {}): Promise<void> {
  await aws.client().send(new PutObjectCommand({ Bucket, Key, Body: body, ...more }));
}

/**
 * Asks the journal anew at each call, so it can be polled.
 */
const rows = () => program.journal.listTransfers();
/**
 * `readdirSync` throws when the folder is missing, so this is of use only after a download has
 * made it.
 */
const states = () => readdirSync(join(program.folder, 'download-resume'));
/** Lets a download run into this, and waits until some of it is there. */
async function untilPartial(): Promise<void> {
  // `statSync` throws until the partial file exists; `poll` takes that as not yet and tries again.
  await expect.poll(() => statSync(`${filePath}.mirelo-part`).size).toBeGreaterThan(0);
}

test('saves an object where the user wants it', async () => {
  const reply = await program.api.downloadObject(request);
  expect(reply).toEqual({ success: true, filePath, resumed: false });
  expect(readFileSync(filePath).equals(content)).toBe(true);
  // The key is `2026/film.mp4`, and only its last part is proposed as the name.
  expect(basename(program.proposed[0]!)).toBe('film.mp4');
  expect(program.proposed[0]!.startsWith(homedir())).toBe(true);
  const totalBytes = content.length;
  // `toEqual` passes over properties that are `undefined`, such as the `versionId` sent along for
  // a current object.
  expect(program.pushed.at(-1)).toEqual({
    ...request,
    downloadedBytes: totalBytes,
    totalBytes,
    hasEnded: true,
  });
  expect(rows()).toMatchObject([
    { status: 'completed', localPath: filePath, transferredBytes: totalBytes, resumable: false },
  ]);
  expect(states()).toEqual([]);
  expect(program.downloads.hasActiveDownloads()).toBe(false);
});

test('refuses what it cannot do', async () => {
  expect(await program.api.downloadObject({ bucketName, key: '' })).toEqual({
    success: false,
    error: 'bucketName & key required.',
  });
  // A path from the caller counts only if the user has chosen it before; this one never came from
  // the dialog.
  const elsewhere = { ...request, destPath: join(program.folder, 'elsewhere') };
  expect(await program.api.downloadObject(elsewhere)).toMatchObject({
    error: expect.stringContaining("This file location wasn't chosen"),
  });
  program.chosen = undefined;
  expect(await program.api.downloadObject(request)).toEqual({
    success: false,
    error: 'User cancelled save dialog.',
  });
  // All three were turned away before a row was recorded.
  expect(rows()).toEqual([]);
});

// exFAT keeps the case of names but does not tell them apart by it, so `film.mp4` and `Film.MP4`
// are one file. Comparing the paths as strings would let both downloads write to it.
test.runIf(canMakeDrives)('two downloads do not write to what a drive takes for one file', async () => {
  using drive = new ExfatDrive(temporaryFolder());
  filePath = join(drive.path, 'film.mp4');
  program.chosen = filePath;
  aws.throttle(4_000_000);
  const first = program.api.downloadObject(request);
  await untilPartial();
  program.chosen = join(drive.path, 'Film.MP4');
  expect(await program.api.downloadObject(request)).toMatchObject({
    error: expect.stringContaining('Another download is still writing there.'),
  });
  // Without a number the limit is lifted, and the first download can finish.
  aws.throttle();
  expect(await first).toMatchObject({ success: true });
});

test('a stop of the program keeps what has arrived, and Resume goes on with it', async () => {
  // An old file at the destination shows that a stopped download leaves it as it was: it is
  // replaced only in the last step.
  writeFileSync(filePath, 'the old file');
  aws.throttle(4_000_000);
  const stopped = program.api.downloadObject(request);
  await untilPartial();
  expect(await program.api.downloadObject(request)).toMatchObject({
    error: expect.stringContaining('Another download is still writing there.'),
  });
  // The stop is awaited, so by the next line no download may be active any more.
  await program.downloads.stop();
  expect(program.downloads.isActive()).toBe(false);
  expect(await stopped).toMatchObject({ success: false, error: 'Download paused', paused: true });
  expect(rows()).toMatchObject([
    { status: 'interrupted', error: 'Interrupted; download can resume', resumable: true },
  ]);
  expect(readFileSync(filePath, 'utf8')).toBe('the old file');

  aws.throttle();
  // The path was chosen in the dialog for the first call, so it can now be given directly.
  expect(await program.api.downloadObject({ ...request, destPath: filePath })).toMatchObject({
    success: true,
    resumed: true,
  });
  expect(readFileSync(filePath).equals(content)).toBe(true);
});

test('Cancel throws away what has arrived', async () => {
  aws.throttle(4_000_000);
  const cancelled = program.api.downloadObject(request);
  await untilPartial();
  // The tag is the id of the row, and one that belongs to no download cancels nothing.
  expect(program.downloads.cancelDownloadByTag('another')).toBe(false);
  expect(program.downloads.cancelDownloadByTag(rows()[0]!.id)).toBe(true);
  expect(await cancelled).toMatchObject({ success: false, manuallyCanceled: true });
  expect(program.pushed.at(-1)).toMatchObject({ key, hasEnded: true });
  expect(rows()).toMatchObject([
    { status: 'canceled', error: 'Download canceled by user', resumable: false },
  ]);
  // The destination, the partial file and the remembered state must all be gone, unlike after a
  // stop of the program.
  expect([existsSync(filePath), existsSync(`${filePath}.mirelo-part`), states()]).toEqual([false, false, []]);
});

test('another try goes on with its row, and can be cancelled before the first answer', async () => {
  // The first try fails, only to leave a row that the second one can take over.
  aws.fault('GetObject', { status: 403, code: 'AccessDenied', message: 'Not for you.' });
  await program.api.downloadObject(request);
  const [row] = rows();
  expect(row).toMatchObject({ status: 'failed', error: 'Not for you.' });
  aws.reset();
  const answered = Promise.withResolvers<void>();
  // Holds back the answer to the first request. The size is still unknown then and the download
  // has not started, so the row can be active only because the report took it over when it was
  // made.
  aws.fault('HeadObject', { delay: answered.promise });
  const again = program.api.downloadObject({ ...request, destPath: filePath });
  await expect.poll(rows).toMatchObject([{ id: row!.id, status: 'active' }]);
  expect(program.downloads.cancelDownloadByTag(row!.id)).toBe(true);
  expect(await again).toMatchObject({ success: false, code: 'AbortError' });
  // Released only after the cancel has been answered; the late answer must not change the row
  // again.
  answered.resolve();
  expect(rows()).toMatchObject([{ id: row!.id, status: 'canceled', resumable: false }]);
});

test('goes on only with the storage that it began with', async () => {
  // Leaves a row that names its owner, and a destination that counts as chosen. The next call is
  // then refused for the changed endpoint alone.
  await program.api.downloadObject(request);
  program.clients.setEndpointConfig('https://storage.test');
  expect(await program.api.downloadObject({ ...request, destPath: filePath })).toEqual({
    success: false,
    error: 'This belongs to “work” at Amazon S3. Sign in there to go on with it.',
  });
});

// Both rows are active, as after a sudden end. Only the first has a partial file beside its
// destination, and that decides whether it can be resumed.
test('tells what the end of the program has interrupted', async () => {
  const interrupted = (id: string, localPath: string) =>
    program.journal.recordTransfer({
      id,
      direction: 'download',
      status: 'active',
      bucket: bucketName,
      key,
      localPath,
    });
  interrupted('begun', filePath);
  interrupted('not begun', `${filePath} 2`);
  writeFileSync(`${filePath}.mirelo-part`, 'some');
  await markInterruptedDownloads(program.journal);
  // Keyed by id, so the order of the rows does not matter.
  expect(
    Object.fromEntries(rows().map(({ id, status, resumable, error }) => [id, [status, resumable, error]])),
  ).toEqual({
    begun: ['interrupted', true, 'Interrupted; download can resume'],
    'not begun': ['interrupted', false, 'Interrupted before completion'],
  });
});

test('never joins two revisions of an object', async () => {
  aws.throttle(4_000_000);
  const stopped = program.api.downloadObject(request);
  await untilPartial();
  await program.downloads.stop();
  await stopped;
  aws.throttle();
  // Just as long as the first revision, so the size cannot give the change away; only the ETag
  // can.
  const other = randomBytes(content.length);
  await put(other);
  const again = program.api.downloadObject({ ...request, destPath: filePath });
  expect(await again).toMatchObject({ success: true, resumed: false });
  expect(readFileSync(filePath).equals(other)).toBe(true);
  // The later tests expect the first content under this key.
  await put(content);
});

test('a failure is none of the user, whatever it says', async () => {
  // The message sounds like a cancel by the user. The row must say `failed` nevertheless, because
  // what counts is whether the download was aborted, not the wording.
  aws.fault({ operation: 'GetObject' }, { status: 403, code: 'AccessDenied', message: 'Request cancelled.' });
  expect(await program.api.downloadObject(request)).toEqual({
    success: false,
    error: 'Request cancelled.',
    code: 'AccessDenied',
  });
  expect(rows()).toMatchObject([{ status: 'failed', error: 'Request cancelled.', resumable: false }]);
});

test('says what an archived object needs', async () => {
  // The cast gets `StorageClass` past the parameter type of `put`, which knows only `Bucket` and
  // `Key` but hands on the rest.
  await put(Buffer.from('cold'), { Key: 'cold', StorageClass: 'GLACIER' } as object);
  expect(await program.api.downloadObject({ bucketName, key: 'cold' })).toEqual({
    success: false,
    error:
      "cold is archived (GLACIER) and can't be downloaded until it is restored. Restore it first, then download it again.",
    code: 'InvalidObjectState',
  });
  // The archive shows in the answer to the first request, before anything is written.
  expect(existsSync(`${filePath}.mirelo-part`)).toBe(false);
});

test('follows a bucket into its Region', async () => {
  await put(content, { Bucket: 'far' });
  expect(await program.api.downloadObject({ bucketName: 'far', key })).toMatchObject({ success: true });
  // The dialog must open once only, even though the bucket lies in another Region.
  expect(program.proposed).toHaveLength(1);
  expect(readFileSync(filePath).equals(content)).toBe(true);
});

// The order matters: the request goes out with the old keys and is held back, the keys expire at
// the storage, the clock jumps an hour so that they are out of date for the program too, and only
// then is the answer let go.
test('goes on with renewed keys after a sleep in which the old ones expired', async () => {
  const { clients } = program;
  const hour = 3_600_000;
  const signIn = (keys: AccessKey) =>
    clients.setCredentials({ ...keys, region: 'us-east-1' }, 'sso', 'work', Date.now() + hour);
  signIn(shortLived);
  clients.setRefreshCallback(async () => signIn(aws.credentials));
  const sleep = Promise.withResolvers<void>();
  aws.fault('GetObject', { delay: sleep.promise });
  const reply = program.api.downloadObject(request);
  await expect.poll(() => aws.requests('GetObject')).not.toEqual([]);
  shortLived.expiration = new Date();
  // Only `Date` is faked. Timers stay real, as the waiting between tries would otherwise never
  // end.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + hour });
  onTestFinished(() => void vi.useRealTimers());
  sleep.resolve();
  expect(await reply).toMatchObject({ success: true });
  // Proves that the old keys were really refused at least once; without that the download could
  // have succeeded without renewing them.
  expect(aws.requests({ operation: 'GetObject', status: 400 })).not.toEqual([]);
  expect(readFileSync(filePath).equals(content)).toBe(true);
});
