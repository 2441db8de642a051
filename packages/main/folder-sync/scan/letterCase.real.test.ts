/*
 * Checks how runs treat paths that differ in letter case only, first where both can exist, then on
 * an exFAT drive that holds one of them. Each test carries its folder and stored hashes from one
 * run to the next, so the steps build on each other.
 */
import { readdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestFolder } from './testFolder.ts';

/** A run that changes nothing leaves all as it was for the next one. */
const expectInStep = async (folder: TestFolder) => {
  for (const _run of [1, 2]) expect(await folder.run()).toEqual({});
};

test('keeps files apart whose names differ in case only', async () => {
  const folder = new TestFolder(temporaryFolder());
  for (const name of ['Photo', 'photo', 'Trip/a', 'trip/a']) folder.write(name);
  expect(await folder.run()).toEqual({ uploads: ['Photo', 'Trip/a', 'photo', 'trip/a'] });
  await expectInStep(folder);
  rmSync(join(folder.path, 'Photo'));
  expect(await folder.run()).toEqual({ deletions: ['Photo'] });
});

test.skipIf(!canMakeDrives)('deletes nothing that a drive takes for another file', async () => {
  const temporary = temporaryFolder();
  using drive = new ExfatDrive(temporary);
  const folder = new TestFolder(temporary, { localPath: drive.path });
  folder.write('photo');
  folder.write('Trip/a');
  await folder.run();
  // Another computer, where both files have room, has synced them too.
  const { hashCaches } = folder.store;
  // Looking up "Photo" on the drive finds "photo". Its known md5 differs from this one, so "Photo"
  // is not taken for deleted.
  const other = { size: 5, mtimeMs: 0, md5: '0'.repeat(32) };
  hashCaches.applyHashCacheChanges(folder.profile.id, [['Photo', other]], []);
  await expectInStep(folder);

  // Here "trip/a" is new and has no known md5, so "Trip/a" does count as missing and the two pair
  // up as a rename.
  renameSync(join(folder.path, 'Trip'), join(folder.path, 'trip'));
  expect(readdirSync(folder.path).sort()).toEqual(['photo', 'trip']);
  expect(await folder.run()).toEqual({ renames: ['Trip/a -> trip/a'] });
  // Without remote deletions the same kind of change is an upload, and the old path is merely
  // forgotten.
  folder.profile.deleteRemoteOnLocalDelete = false;
  renameSync(join(folder.path, 'trip/a'), join(folder.path, 'trip/A'));
  expect(await folder.run()).toEqual({ uploads: ['trip/A'], forgotten: ['trip/a'] });
  await expectInStep(folder);
  expect([...hashCaches.getHashCache(folder.profile.id).keys()].sort()).toEqual(['Photo', 'photo', 'trip/A']);
});
