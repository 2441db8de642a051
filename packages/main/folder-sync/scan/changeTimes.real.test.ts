/*
 * Checks when a scan reads files again although their size and time are unchanged, on an exFAT
 * drive and on the ordinary temporary folder. Both tests go through one helper, which syncs two
 * files, scans at once, makes the stored entries look a day older and scans again.
 */
import { mkdirSync, statSync, symlinkSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { scanFolder } from './scanFolder.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects } = testBucket(aws);

/** Syncs two files, and answers which of them are read by the next run, and by one a day later. */
async function readLater(sync: TestFolderSync): Promise<string[][]> {
  sync.write({ letter: 'letter', vault: 'old' });
  const time = new Date('2026-01-02T03:04:06Z');
  for (const name of ['letter', 'vault']) utimesSync(join(sync.folder, name), time, time);
  await sync.sync();
  const read = async () => {
    const { changed } = await scanFolder(sync.profile, {
      store: sync.store,
      signal: new AbortController().signal,
    });
    return changed.map(({ relPath }) => relPath);
  };
  const soon = await read();
  const database = new DatabaseSync(sync.store.databasePath);
  // 25 × 3,600,000 milliseconds are 25 hours, just past a day, so the test need not wait.
  database.exec('UPDATE file_hashes SET updated_at = updated_at - 25 * 3600000');
  database.close();
  return [soon, await read()];
}

test.skipIf(!canMakeDrives)(
  'a file that keeps its size and time is sent within a day from a drive that shows no change',
  async () => {
    const home = temporaryFolder();
    using drive = new ExfatDrive(home);
    const folder = join(drive.path, 'files');
    mkdirSync(folder);
    // The link makes the drive's folder appear below the home folder, so the same files can be
    // reached by either path.
    symlinkSync(folder, join(home, 'folder'));
    // Declared after the drive, so it is disposed of first, while the drive is still there.
    using sync = new TestFolderSync(aws.credentials, undefined, { home });
    expect(await readLater(sync)).toEqual([[], ['letter', 'vault']]);
    const { atime, mtime } = statSync(join(folder, 'vault'));
    sync.write({ vault: 'new' });
    // “old” and “new” are both three bytes long, and with the time put back only the content
    // differs. The sync can notice this only by reading the file, which the entries aged by the
    // helper bring about.
    utimesSync(join(folder, 'vault'), atime, mtime);
    await sync.sync();
    expect(await objects()).toMatchObject({ 'copy/vault': 'new', 'copy/letter': 'letter' });

    // Some drives number their files anew each time that they are plugged in.
    sync.store.profiles.updateProfile('photos', { folderMark: { file: 'another', changedAt: 1 } });
    // Both texts are longer than before, 5 bytes for 3 and 13 for 6, so their sizes alone give the
    // change away.
    sync.write({ vault: 'newer', letter: 'second letter' });
    expect(await sync.sync()).toEqual({ lastSyncStatus: 'success', lastSyncError: null });
  },
);

test('no file is read again where the drive knows when it was changed', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // The entries are aged here too, yet the second list stays empty: age by itself makes no file be
  // read.
  expect(await readLater(sync)).toEqual([[], []]);
});
