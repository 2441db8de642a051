/*
 * Saves past versions of objects from a test storage through the program's API and looks at the
 * file that results. One versioned bucket, filled once, serves all tests, while each test gets a
 * fresh program and an old file at the destination. That old file shows whether a save that is
 * unfinished or refused has touched the destination. Faults and throttling are set before a save
 * starts, so that it can be caught halfway.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { CreateBucketCommand, PutBucketVersioningCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { lookalikes, oddNames } from '../../testing/testNames.ts';
import { TestDownloads } from './testDownloads.ts';

const content = randomBytes(12_000_000);
const bucketName = 'films';
const key = '2026/film.mp4';

let program: TestDownloads;
let filePath: string;
/** A version that is not the latest. */
let film: { bucketName: string; key: string; versionId: string };

const aws = await startAwsForTests();
beforeAll(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await aws.client().send(new PutBucketVersioningCommand({ Bucket: bucketName, VersioningConfiguration }));
  // The second upload turns the first into a past version. Both are equally long, so only the
  // bytes can show that the wrong one was saved.
  film = await put(key, content);
  await put(key, randomBytes(content.length));
});

beforeEach(() => {
  program = new TestDownloads(aws.credentials);
  filePath = join(program.folder, 'film.mp4');
  program.chosen = filePath;
  writeFileSync(filePath, 'the old file');
});

afterEach(() => program[Symbol.dispose]());

async function put(Key: string, Body: string | Buffer, more = {}): Promise<typeof film> {
  const object = { Bucket: bucketName, Key, Body, ...more };
  const { VersionId } = await aws.client().send(new PutObjectCommand(object));
  return { bucketName, key: Key, versionId: VersionId! };
}

const save = () => program.api.timeTravelDownloadAtVersion(film);
const saved = () => readFileSync(filePath);

test('saves the version that was asked for, whatever its name, and leaves no row in the list', async () => {
  // All old versions are stored before any new one, so that each is surely a past version when it
  // is asked for.
  const versions = await Promise.all(oddNames.map((name) => put(name, `old ${name}`)));
  await Promise.all([...oddNames, ...lookalikes].map((name) => put(name, `new ${name}`)));
  for (const version of versions) {
    expect(await program.api.timeTravelDownloadAtVersion(version)).toMatchObject({ success: true });
    expect(String(saved())).toBe(`old ${version.key}`);
  }
  expect(program.journal.listTransfers()).toEqual([]);
});

test('replaces an old file in one step, also over a connection that breaks off', async () => {
  const cut = aws.fault({ operation: 'GetObject' }, { cutReplyAfter: 1_000_000 });
  const reply = save();
  await expect.poll(() => statSync(`${filePath}.mirelo-part`).size).toBeGreaterThan(0);
  // The partial file has bytes by now, yet the destination must keep its old content until the
  // object is whole.
  expect(String(saved())).toBe('the old file');
  cut();
  // A connection that breaks within one save does not count as resumed; only bytes left by an
  // earlier save do.
  expect(await reply).toEqual({ success: true, filePath, resumed: false });
  expect(saved().equals(content)).toBe(true);
  expect(basename(program.proposed[0]!)).toMatch(/^film_v[\w.-]{8}\.mp4$/);
  const { versionId } = film;
  const totalBytes = content.length;
  expect(program.pushed.at(-1)).toEqual({
    bucketName,
    key,
    versionId,
    downloadedBytes: totalBytes,
    totalBytes,
    hasEnded: true,
  });
});

test('a logout stops it, and the next one to the same place goes on', async () => {
  // Slows the transfer, so that the save is still running when the second download and the stop
  // come.
  aws.throttle(4_000_000);
  const stopped = save();
  await expect.poll(() => statSync(`${filePath}.mirelo-part`).size).toBeGreaterThan(0);
  // This asks for the latest version, but with the same destination, where the running save
  // already has its partial file.
  expect(await program.api.downloadObject({ bucketName, key })).toMatchObject({
    error: expect.stringContaining('Another download is still writing there.'),
  });
  await program.downloads.stop();
  expect(await stopped).toMatchObject({ success: false, error: 'Download paused' });
  expect(String(saved())).toBe('the old file');
  aws.throttle();
  // `resumed` shows that the bytes left behind were used, and the comparison below that old and
  // new ones join without a gap.
  expect(await save()).toMatchObject({ success: true, resumed: true });
  expect(saved().equals(content)).toBe(true);
});

test('a logout closes the question where to save it', async () => {
  // A promise that never settles keeps the question open, so only the stop can end the save.
  program.thinking = new Promise(() => {});
  const reply = save();
  await expect.poll(() => program.proposed).toHaveLength(1);
  await program.downloads.stop();
  expect(await reply).toEqual({ success: false, error: 'User cancelled save dialog.' });
});

test('asks nobody for it but the storage that it was chosen at', async () => {
  // Holds the answer back until the endpoint has changed, so that the choice is made under one
  // storage and confirmed under another.
  const choice = Promise.withResolvers<void>();
  program.thinking = choice.promise;
  const reply = save();
  await expect.poll(() => program.proposed).toHaveLength(1);
  program.clients.setEndpointConfig('https://storage.test');
  choice.resolve();
  expect(await reply).toEqual({
    success: false,
    error: 'This belongs to “work” at Amazon S3. Sign in there to go on with it.',
  });
  expect(aws.requests()).toEqual([]);
});

test('says why a version cannot be saved, and touches no file', async () => {
  const archived = await put('cold', 'cold', { StorageClass: 'GLACIER' });
  // Puts a newer version on top, so that the archived one is a past version.
  await put('cold', 'warm');
  const reasons: unknown[] = [];
  const hear = async (versionId: string, Key = key) => {
    const reply = await program.api.timeTravelDownloadAtVersion({ bucketName, key: Key, versionId });
    // A save that succeeds by mistake adds `false` to the list and so fails the comparison.
    reasons.push('error' in reply && [reply.code, reply.error]);
  };
  await hear('');
  await hear('gone');
  await hear(archived.versionId, 'cold');
  aws.fault('HeadObject', { status: 403 });
  await hear(film.versionId);
  expect(reasons).toEqual([
    ['InvalidParameter', 'bucketName, key, and versionId are required'],
    ['NotFound', 'This version no longer exists.'],
    ['InvalidObjectState', expect.stringContaining('Restore it first, then download it again.')],
    [expect.any(String), 'Access denied. This needs s3:GetObjectVersion.'],
  ]);
  expect([String(saved()), existsSync(`${filePath}.mirelo-part`)]).toEqual(['the old file', false]);
});

test('a version that could not take its place is there at once when it is saved again', async () => {
  rmSync(filePath);
  // A folder that is not empty cannot be replaced by a file, so the download completes but its
  // last step fails.
  mkdirSync(join(filePath, 'in the way'), { recursive: true });
  expect(await save()).toMatchObject({
    code: 'DestinationInUse',
    error: expect.stringContaining(
      'then save the version there again to finish without downloading it again.',
    ),
  });
  rmSync(filePath, { recursive: true });
  // With GetObject refused, the second save can succeed only from the bytes that the first has
  // left.
  aws.fault('GetObject', { status: 403 });
  expect(await save()).toMatchObject({ success: true, resumed: true });
  expect(saved().equals(content)).toBe(true);
});
