/*
 * Tests listing and restoring a file's versions through the app's interface, with a real folder
 * and a local S3. Each test writes a history by syncing or by direct puts, restores from it, and
 * then compares folder, bucket and version list. Faults with a "meanwhile" slip in a change by the
 * user or by others while a version is being fetched.
 */
import { renameSync, rmSync } from 'node:fs';
import { PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import type { FileVersion } from '@corvane/bridge/folder-sync/conflicts.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { filesOf, makeConflicts } from '../conflicts/testConflicts.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = testBucket(aws);
const { objects, places, put, remove } = bucket;
const inStep = { lastSyncStatus: 'success', lastSyncError: null };

const setVersioning = (Status: 'Enabled' | 'Suspended') =>
  aws
    .client()
    .send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration: { Status } }));

// The last test suspends versioning on the shared bucket, so it is turned on again before each
// test.
beforeEach(() => setVersioning('Enabled'));

/** Syncs a file once for each content. Answers the ids of its versions, the oldest first. */
async function writeVersions(sync: TestFolderSync, ...contents: string[]): Promise<string[]> {
  // Each content needs a sync of its own: several writes before one sync would leave a single
  // version.
  for (const a of contents) {
    sync.write({ a });
    await sync.sync();
  }
  // The list has the newest first; reversed, the ids stand in the order of the contents, so a test
  // can take them apart by position.
  return (await listOf(sync)).map(({ versionId }) => versionId).reverse();
}

const listOf = async (sync: TestFolderSync, limit?: number): Promise<FileVersion[]> =>
  (await sync.api.folderSyncListFileVersions('photos', 'a', limit)).versions;

test.each(places)(
  'at %s, an earlier version comes back here alone, and both sides stay as they are',
  async (_place, endpoint) => {
    using sync = new TestFolderSync(aws.credentials, endpoint);
    const [first = ''] = await writeVersions(sync, 'first', 'second', 'third');
    const restore = (force?: boolean) =>
      sync.api.folderSyncRestoreFileVersion('photos', 'a', first, 'local', force);
    // This differs from the content that was synced last, "third", so a restore without force
    // would lose it.
    sync.write({ a: 'never sent' });
    expect(await restore()).toEqual({
      ok: false,
      code: 'LOCAL_MODIFIED',
      error: expect.stringMatching(/^The local file has changes that have not been synced/),
    });
    expect(filesOf(sync)).toEqual({ a: 'never sent' });
    expect(await restore(true)).toEqual({ ok: true });
    // The second run shows that the first has not set off a change that only the next one would
    // carry out.
    for (const _run of [1, 2]) expect(await sync.sync()).toEqual(inStep);
    expect(filesOf(sync)).toEqual({ a: 'first' });
    // The restored file is older than the object, yet neither replaces the other: the restore has
    // noted the object's current ETag as the one the file is in step with.
    expect(await objects()).toMatchObject({ 'copy/a': 'third' });

    // The user goes on with the restored file.
    renameSync(`${sync.folder}/a`, `${sync.folder}/b`);
    sync.write({ other: '' });
    sync.store.profiles.updateProfile('photos', { massDeleteThreshold: 100 } as object);
    await sync.sync();
    expect(await objects()).toMatchObject({ 'copy/b': 'first' });
  },
);

test.each(places)(
  'at %s, an earlier version becomes the current one again, unless others write meanwhile',
  async (_place, endpoint) => {
    using sync = new TestFolderSync(aws.credentials, endpoint);
    const [first = '', second = ''] = await writeVersions(sync, 'first', 'second', 'third');
    const restore = (versionId: string, force?: boolean) =>
      sync.api.folderSyncRestoreFileVersion('photos', 'a', versionId, 'remote-and-local', force);
    const edit = () => sync.write({ a: 'just written' });
    // The first check has passed by then, as the folder still held the synced "third". The edit is
    // found when the file is read again, just before the version would be copied in the bucket.
    aws.fault('GetObject', { times: 1, meanwhile: edit });
    expect(await restore(first)).toMatchObject({
      code: 'LOCAL_MODIFIED',
      error: expect.stringContaining('left unchanged'),
    });
    // Still the three versions of the beginning: the refused restore has made no copy.
    expect(await listOf(sync)).toHaveLength(3);
    // Force covers local changes only. The copy is written on the condition that the object is
    // still the one looked at before, so this put makes it fail.
    aws.fault('GetObject', { times: 1, meanwhile: () => put('copy/a', 'theirs') });
    expect(await restore(first, true)).toEqual({
      ok: false,
      error: expect.stringContaining('changed in S3 meanwhile'),
    });
    // The copy in the bucket comes before the file is placed, so its failure leaves the folder as
    // it was too.
    expect(filesOf(sync)).toEqual({ a: 'just written' });
    expect(await objects()).toMatchObject({ 'copy/a': 'theirs' });

    expect(await restore(first, true)).toEqual({ ok: true });
    expect(filesOf(sync)).toEqual({ a: 'first' });
    expect(await objects()).toMatchObject({ 'copy/a': 'first' });
    await remove('copy/a');
    // No force is needed, although the object is deleted: the folder still holds "first", which
    // the restore before has noted as synced.
    expect(await restore(second)).toEqual({ ok: true });
    expect(await sync.sync()).toEqual(inStep);
    expect(await objects()).toMatchObject({ 'copy/a': 'second' });
    // From the newest: "second" restored, the delete marker, "first" restored, "theirs", and the
    // original "third", "second" and "first". A restore adds a version and takes none away.
    expect(
      (await listOf(sync)).map(({ size, isLatest, isDeleteMarker }) => [size, isLatest, isDeleteMarker]),
    ).toEqual([[6, true, false], [0, false, true], ...[5, 6, 5, 6, 5].map((size) => [size, false, false])]);
  },
);

test('a file that was deleted in the bucket comes back, and the next sync sends it', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  // Shares the prefix "copy/a" with the file, and must not turn up among its versions.
  await put('copy/a.bak', 'other');
  await remove('copy/a');
  rmSync(`${sync.folder}/a`);
  const [marker, theirs, old] = await listOf(sync);
  expect(marker).toMatchObject({ isDeleteMarker: true, isLatest: true, size: 0, etag: null });
  const restore = ({ versionId }: FileVersion) =>
    sync.api.folderSyncRestoreFileVersion('photos', 'a', versionId, 'local');
  // A delete marker has no content to bring back, and S3 refuses to answer a head request for it.
  expect(await restore(marker!)).toMatchObject({ ok: false });
  // The local file is gone, so there is nothing to lose and no force is asked for.
  expect(await restore(theirs!)).toEqual({ ok: true });
  expect(sync.profile).toMatchObject(inStep);
  // The file just restored matches no object in the bucket, as that is deleted. It counts as a
  // local change, which is also why the next sync sends it.
  expect(await restore(old!)).toMatchObject({ code: 'LOCAL_MODIFIED' });
  expect(await sync.sync()).toEqual(inStep);
  expect(await objects()).toMatchObject({ 'copy/a': 'theirs, a' });
  expect(await listOf(sync, 2)).toHaveLength(2);
  // One entry is requested even here, so the limit has to be applied to the answer as well.
  expect(await listOf(sync, 0)).toEqual([]);
});

test('where versioning is suspended, no older version is lost for the one that comes back', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const [first = ''] = await writeVersions(sync, 'first', 'second');
  await setVersioning('Suspended');
  // With versioning suspended this becomes the version "null", and the next write without
  // versioning would replace it.
  await put('copy/a', 'without a version of its own');
  const restore = (target: 'local' | 'remote-and-local') =>
    sync.api.folderSyncRestoreFileVersion('photos', 'a', first, target);
  // The copy would be such a write. The restore is refused before it, and the folder stays
  // untouched as well.
  expect(await restore('remote-and-local')).toMatchObject({
    error: expect.stringContaining('Turn versioning on first'),
  });
  expect(filesOf(sync)).toEqual({ a: 'second' });
  // Nothing is written to the bucket this time, so all three versions are still there afterwards.
  expect(await restore('local')).toEqual({ ok: true });
  expect(await listOf(sync)).toMatchObject([{ versionId: 'null' }, {}, {}]);
});
