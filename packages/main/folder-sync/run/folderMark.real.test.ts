import { cpSync, lstatSync, mkdirSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, put } = testBucket(aws);
const inStep = { lastSyncStatus: 'success', lastSyncError: null };
const inConflict = { lastSyncError: '1 file(s) in conflict (waiting on user)' };

const pull = (sync: TestFolderSync) => sync.engine.pullProfile('photos', 'asked');

/** Answers how to bring a folder back to what it is now. */
type Keep = () => () => void;

async function expectNothingLost(sync: TestFolderSync, keep: Keep, beforeFirstSync?: Keep): Promise<void> {
  sync.write({ kept: 'kept', edited: 'old', other: 'other' });
  const states = beforeFirstSync ? [beforeFirstSync()] : [];
  expect(await sync.sync()).toEqual(inStep);
  states.push(keep());
  sync.write({ edited: 'new', sent: 'only here' });
  expect(await sync.sync()).toEqual(inStep);
  await put('copy/brought', 'theirs');
  expect(await pull(sync)).toMatchObject({ downloaded: 1 });
  const latest = await objects();

  for (const bringBack of states) {
    bringBack();
    expect(sync.read()).toEqual({ kept: 'kept', edited: 'old', other: 'other' });
    expect(await sync.sync()).toMatchObject(inConflict);
    expect(await objects()).toEqual(latest);
    expect(await pull(sync)).toMatchObject({ downloaded: 2, conflicts: 1 });
  }

  // What was deleted after the last sync still is, also when the folder is set back to a moment since.
  const afterLast = keep();
  rmSync(join(sync.folder, 'kept'));
  afterLast();
  rmSync(join(sync.folder, 'other'));
  await sync.sync();
  const { 'copy/other': _other, ...others } = latest;
  expect(await objects()).toEqual(others);
}

test('a backup that is copied over newer files deletes and replaces none of their objects', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const { folder } = sync;
  const copy = (from: string, to: string) => cpSync(from, to, { recursive: true, preserveTimestamps: true });
  await expectNothingLost(sync, () => {
    const backup = join(temporaryFolder(), 'backup');
    copy(folder, backup);
    const describe = (path: string) => {
      const stats = lstatSync(path, { throwIfNoEntry: false });
      return stats && `${stats.size}:${Math.trunc(stats.mtimeMs / 1000)}`;
    };
    return () => {
      for (const name of new Set([folder, backup].flatMap((each) => readdirSync(each)))) {
        const [now, before] = [join(folder, name), join(backup, name)];
        if (!describe(before)) rmSync(now);
        // As many tools do, it leaves files alone that have the same size and time.
        else if (describe(now) !== describe(before)) copy(before, now);
      }
    };
  });
});

test.runIf(canMakeExt4Drives)(
  'a drive that is set back to an earlier state deletes and replaces no newer objects',
  async () => {
    const home = temporaryFolder();
    using drive = new Ext4Drive(home, 16);
    const folder = join(drive.path, 'photos');
    mkdirSync(folder);
    symlinkSync(folder, join(home, 'folder'));
    using sync = new TestFolderSync(aws.credentials, undefined, { home });
    const keep = () => drive.takeSnapshot();
    await expectNothingLost(sync, keep, keep);
  },
);
