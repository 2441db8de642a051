/*
 * Checks what a deletion on one side may take along on the other, with real files and a bucket for
 * tests. The tests sync some files, then change the folder or the objects behind the engine's
 * back. Conflicts arise from a pull, from `makeConflicts`, or are written straight into the store
 * by `noteDeletions`. After the answers, the tests look at the folder, the objects or both, as a
 * refusal must leave them as they were.
 */
import { existsSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { filesOf, makeConflicts, resolve, resolveTogether } from './testConflicts.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = testBucket(aws);
const { objects, put, remove } = bucket;
/**
 * In milliseconds. Uploads can go on after an answer has returned, so their results are waited
 * for.
 */
const patience = 10_000;
const refused = (error: string) => ({ ok: false, error: expect.stringContaining(error) });

/** Notes what a pull does: the objects of these files were deleted elsewhere. */
function noteDeletions({ store }: TestFolderSync, names: string[]): void {
  // The hash of the last sync becomes the conflict's `localMd5`, so a file that is edited later no
  // longer matches it.
  const known = store.hashCaches.getHashCache('photos');
  const gone = { remoteMd5: null, remoteDeviceId: null, remoteLastModified: null, remoteEtag: null };
  for (const relPath of names) {
    const localMd5 = known.get(relPath)?.md5 ?? '';
    const conflict: SyncConflict = {
      ...{ profileId: 'photos', relPath, localMd5, detectedAt: 1, kind: 'remote-deleted' },
      ...gone,
    };
    store.conflicts.recordConflict(conflict);
  }
}

test('a deletion from elsewhere takes along no file that has changed here, nor one whose object is back', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const names = ['a', 'edited', 'back', 'wanted', 'gone'];
  sync.write(Object.fromEntries(names.map((name) => [name, name])));
  await sync.sync();
  for (const name of names) await remove(`copy/${name}`);
  noteDeletions(sync, names);
  sync.write({ edited: 'never sent' });
  await put('copy/back', 'again');
  rmSync(`${sync.folder}/gone`);

  expect(await resolve(sync, 'both')).toEqual(refused('Keep Both is unavailable'));
  // Leaves out `wanted`, which is answered further below. Of the other four, `a` is deleted and
  // `gone` has nothing left to delete, which makes two resolved.
  expect(await resolveTogether(sync, 'remote', names.toSpliced(3, 1))).toEqual({
    ok: false,
    resolved: 2,
    failed: [
      { relPath: 'edited', error: expect.stringMatching(/^The local file changed/) },
      { relPath: 'back', error: expect.stringMatching(/^The remote object changed/) },
    ],
  });
  expect(filesOf(sync)).toEqual({ edited: 'never sent', back: 'back', wanted: 'wanted' });
  // Only `a` counts as a deletion: `gone` was settled without removing a file.
  expect(sync.store.history.getSyncHistory('photos')[0]).toMatchObject({ deletes: 1, downloads: 0 });

  expect(await resolve(sync, 'local', 'wanted')).toEqual({ ok: true });
  await vi.waitFor(async () => expect(await objects()).toMatchObject({ 'copy/wanted': 'wanted' }), patience);
  await vi.waitFor(() => expect(sync.engine.isPending('photos')).toBe(false), patience);
  // The edit that was refused above has been sent by now, while `a` and `gone` have not come back.
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/back', 'copy/edited', 'copy/wanted']);
});

test('edits that were never sent stay when their object has gone, however often one asks', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  await remove('copy/a');
  // The conflict still speaks of an object that has gone since. The first answer is refused for
  // that, and the next ones are about the deletion.
  expect(await resolve(sync, 'remote')).toEqual(refused('The remote object changed'));
  // The second round shows that a refusal does not weaken the check: the file is still compared
  // with what was last synced.
  for (const _time of [1, 2]) expect(await resolve(sync, 'remote')).toEqual(refused('were never synced'));
  expect(filesOf(sync)).toEqual({ a: 'ours, a' });
});

test('a local deletion wins over the revision that the user has seen, where deletions are mirrored', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket, ['a', 'b', 'c']);
  for (const name of ['a', 'b', 'c']) rmSync(`${sync.folder}/${name}`);
  const { profiles } = sync.store;
  profiles.updateProfile('photos', { deleteRemoteOnLocalDelete: false });
  // With the setting off, keeping the local side would mean deleting the object, which the profile
  // does not allow.
  expect(await resolve(sync, 'local')).toEqual(refused('does not mirror local deletes'));
  profiles.updateProfile('photos', { deleteRemoteOnLocalDelete: true });
  // The user has not seen this revision, so the answer for `b` must not delete it.
  await put('copy/b', 'theirs, newer');
  expect(await resolve(sync, 'local', 'b')).toEqual(refused('The remote file changed again'));
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/a', 'copy/b', 'copy/c']);
  // Without a name the answer is for `a`, the only object that is missing afterwards.
  expect(await resolve(sync, 'local')).toEqual({ ok: true });
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/b', 'copy/c']);
  await vi.waitFor(() => expect(sync.engine.isPending('photos')).toBe(false), patience);
  // The opposite choice for a file that was deleted here: the object is fetched again.
  expect(await resolve(sync, 'remote', 'c')).toEqual({ ok: true });
  expect(filesOf(sync)).toEqual({ c: 'theirs, c' });
});

test.each([
  ['file', 'x', 'x/a', 'The file “x” has taken the place of its folder. Rename that file first.'],
  ['folder', 'x/a', 'x', 'A folder has taken the place of the file. Rename the folder first.'],
])('a %s that elsewhere became something else deletes nothing there', async (_kind, here, there, reason) => {
  using sync = new TestFolderSync(aws.credentials);
  // Deletions are mirrored here, so the refusals below cannot come from that setting.
  sync.store.profiles.updateProfile('photos', { deleteRemoteOnLocalDelete: true });
  sync.write({ [here]: 'ours' });
  await sync.sync();
  await remove(`copy/${here}`);
  await put(`copy/${there}`, 'theirs');
  await sync.engine.pullProfile('photos', 'asked');
  // Nothing is at `there` only because something else stands in its way, which must not be taken
  // for a deletion by the user.
  expect(await resolve(sync, 'local', there)).toEqual(refused(`so it was not deleted. ${reason}`));
  // Clears the way, yet the user still has not deleted anything at `there`, so keeping the local
  // side is refused again.
  renameSync(`${sync.folder}/x`, `${sync.folder}/y`);
  expect(await resolve(sync, 'local', there)).toEqual(refused('Choose Keep S3'));
  expect(await objects()).toMatchObject({ [`copy/${there}`]: 'theirs' });
  expect(await resolve(sync, 'remote', there)).toEqual({ ok: true });
  // What was renamed keeps its content: `x` is now `y`, and `x/a` is now `y/a`.
  expect(sync.read()).toEqual({ [there]: 'theirs', [here.replace('x', 'y')]: 'ours' });
});

test('a link that was deleted elsewhere goes alone, and what lies behind one stays', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.store.profiles.updateProfile('photos', { symlinkPolicy: 'follow-internal' });
  sync.write({ 'folder/file': 'file' });
  symlinkSync('folder/file', `${sync.folder}/link`);
  symlinkSync('folder', `${sync.folder}/shortcut`);
  await sync.sync();
  // On this computer that path leads through the link `shortcut` to `folder/file`, so both names
  // stand for one file.
  await put('copy/shortcut/file', 'file');
  await sync.engine.pullProfile('photos', 'asked');
  for (const name of ['link', 'shortcut/file']) await remove(`copy/${name}`);
  await sync.engine.pullProfile('photos', 'asked');
  expect(await resolve(sync, 'remote', 'link')).toEqual({ ok: true });
  // `existsSync` follows links, and the target is still there, as the read below shows. So this
  // tells that the link itself has gone.
  expect(existsSync(`${sync.folder}/link`)).toBe(false);
  // Deleting along this path would remove `folder/file`, whose own object was never deleted.
  expect(await resolve(sync, 'remote', 'shortcut/file')).toEqual(refused('“shortcut” is a link'));
  expect(sync.read()).toEqual({ 'folder/file': 'file', 'shortcut/file': 'file' });
  await sync.sync();
  // Neither of the deleted objects is sent again by the next sync, although `shortcut/file` can
  // still be read here.
  expect(await objects()).toEqual({ 'copy/': '', 'copy/folder/file': 'file' });
});

test.skipIf(!canMakeDrives)(
  'a file whose name differs in case only is not the deleted one, and a lost drive deletes nothing',
  async () => {
    using sync = new TestFolderSync(aws.credentials);
    // Declared after `sync`, and therefore disposed of before it: the drive lies in the home of
    // `sync`.
    using drive = new ExfatDrive(sync.home);
    sync.store.profiles.updateProfile('photos', { localPath: drive.path });
    for (const name of ['a', 'b']) writeFileSync(`${drive.path}/${name}`, name);
    await sync.sync();
    noteDeletions(sync, ['A', 'b']);
    // The drive holds `a`, which it would also open as `A`. The conflict is settled, and `a`
    // stays.
    expect(await resolve(sync, 'remote', 'A')).toEqual({ ok: true });
    expect(filesOf({ folder: drive.path })).toEqual({ a: 'a', b: 'b' });
    await remove('copy/b');
    drive.pullOut();
    // With the drive away every file seems to be missing. Neither answer may take that for a
    // deletion, here or in the bucket.
    expect(await resolve(sync, 'remote', 'b')).toMatchObject({ ok: false });
    expect(await resolve(sync, 'local', 'b')).toMatchObject({ ok: false });
    drive.plugIn();
    expect(filesOf({ folder: drive.path })).toEqual({ a: 'a', b: 'b' });
  },
);
