/*
 * Runs whole syncs against test S3 servers to check that files survive when a folder or its bucket
 * is swapped, set back or emptied between two runs. Each test first syncs once, so that the store,
 * the folder and the bucket agree, then changes one side unnoticed and syncs again. The last
 * status and the bucket's objects are then compared, as a status alone would not show a lost file.
 */
import { cpSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { DeleteBucketCommand, DeleteObjectCommand, HeadObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startBenchServer } from '../../../../test/bench/s3Server.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';

/**
 * Started while the tests are collected, as `test.each` below needs `places` by then.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, places } = testBucket(aws);
const inStep = { lastSyncStatus: 'success', lastSyncError: null };
const inConflict = { lastSyncError: '1 file(s) in conflict (waiting on user)' };

test('a backup that is restored takes nothing newer from the bucket, also when it is edited then', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'older', b: 'b', c: 'c' });
  await sync.sync();
  // Kept timestamps make restored files look as old as they were, as with a real backup.
  const copy = (from: string, to: string) => cpSync(from, to, { recursive: true, preserveTimestamps: true });
  copy(sync.folder, `${sync.home}/backup`);
  sync.write({ a: 'much newer', newest: 'only here' });
  await sync.sync();
  const before = await objects();

  rmSync(sync.folder, { recursive: true });
  copy(`${sync.home}/backup`, sync.folder);
  // Some time has passed since the folder was marked.
  const { file, changedAt } = sync.profile.folderMark!;
  // An hour earlier, so the restored folder's own times lie after `changedAt` and do not give it
  // away as an earlier state.
  sync.store.profiles.updateProfile('photos', { folderMark: { file, changedAt: changedAt - 3_600_000 } });
  expect(await sync.sync()).toMatchObject(inConflict);
  sync.write({ a: 'older, edited' });
  // The edit must not pass for a plain local change, which would replace "much newer" in the
  // bucket.
  expect(await sync.sync()).toMatchObject(inConflict);
  expect(await objects()).toEqual(before);

  // Tools that clean folders delete the marker alone.
  for (const name of ['b', '.mirelo-sync']) rmSync(`${sync.folder}/${name}`);
  // With the folder accepted again, a missing marker alone must not keep the deletion of `b` from
  // being mirrored.
  await sync.sync();
  expect(await objects()).not.toHaveProperty('copy/b');
});

test('another folder in the place of the synced one deletes and replaces nothing', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'a', b: 'b', index: 'old' });
  await sync.sync();
  renameSync(sync.folder, `${sync.folder} elsewhere`);
  mkdirSync(sync.folder);
  // Only `index` is on both sides with different content, hence one conflict; `a` and `b` are
  // merely absent here.
  sync.write({ index: 'new' });
  expect(await sync.sync()).toMatchObject(inConflict);
  expect(await objects()).toMatchObject({ 'copy/a': 'a', 'copy/b': 'b', 'copy/index': 'old' });
});

test.each(places)(
  'a bucket at %s that was emptied gets all files again, and a missing one is told',
  async (_place, endpoint) => {
    using sync = new TestFolderSync(aws.credentials, endpoint);
    sync.write({ a: 'a', b: 'b' });
    await sync.sync();
    const empty = async () => {
      for (const Key of Object.keys(await objects()))
        await aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key }));
    };
    await empty();
    expect(await sync.sync()).toEqual(inStep);
    expect(await objects()).toEqual({ 'copy/': '', 'copy/a': 'a', 'copy/b': 'b' });
    const isForbidden = aws.fault('ListObjectsV2', { status: 403, code: 'AccessDenied' });
    expect(await sync.sync()).toEqual(inStep);
    isForbidden();
    // S3 refuses to delete a bucket that still holds objects.
    await empty();
    await aws.client().send(new DeleteBucketCommand({ Bucket: 'photos' }));
    expect(await sync.sync()).toMatchObject({ lastSyncStatus: 'error' });
  },
);

test('a bucket in which only markers of folders are left gets all files again', async () => {
  // How many markers there are: more than a page of a listing holds.
  const markers = Array.from({ length: 1001 }, (_, number) => [`copy/${number}/`, '']);
  // Digits sort before letters, so `copy/0/` to `copy/1000/` are listed ahead of `copy/a` and fill
  // the first page alone.
  await using server = await startBenchServer({ buckets: { photos: Object.fromEntries(markers) } });
  using sync = new TestFolderSync(server.credentials, server.endpoint);
  sync.write({ a: 'a', 'b/c': 'c' });
  await sync.sync();
  const files = ['copy/a', 'copy/b/c'].map((Key) => ({ Bucket: 'photos', Key }));
  for (const file of files) await server.client().send(new DeleteObjectCommand(file));
  expect(await sync.sync()).toEqual(inStep);
  // A HEAD request for a missing object rejects, which fails the test without an `expect`.
  for (const file of files) await server.client().send(new HeadObjectCommand(file));
});
