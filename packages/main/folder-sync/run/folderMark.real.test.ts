/*
 * Checks that files which are gone or old because a folder was set back, by a backup or a snapshot
 * of its drive, are not taken for deletions and edits of the user. A marker file in the folder,
 * with a line for each profile, and the notes in the store tell the two apart. `expectNothingLost`
 * holds the common steps and gets from its callers a way to keep a state and bring it back. The
 * other tests see to the opposite: after a power cut, a kill or a lost marker, the folder still
 * counts as the known one.
 */
import {
  cpSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { countUntilKilled } from '../../../../test/support/countUntilKilled.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { inLanes } from '../../async/inLanes.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { openSyncStore } from '../store/syncStore.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { testProfile } from '../testProfile.ts';
import { isOtherFolder } from './forgetOutdated.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, put } = testBucket(aws);
const inStep = { lastSyncStatus: 'success', lastSyncError: null };
const inConflict = { lastSyncError: '1 file(s) in conflict (waiting on user)' };

const pull = (sync: TestFolderSync) => sync.engine.pullProfile('photos', 'asked');

/** Answers how to bring a folder back to what it is now. */
type Keep = () => () => void;

/**
 * Syncs, moves both sides on, then brings back each kept state and expects the bucket to stay at
 * its latest. `beforeFirstSync`, if given, keeps a state from before any run, when the folder has
 * no marker yet.
 */
async function expectNothingLost(sync: TestFolderSync, keep: Keep, beforeFirstSync?: Keep): Promise<void> {
  sync.write({ kept: 'kept', edited: 'old', other: 'other' });
  const states = beforeFirstSync ? [beforeFirstSync()] : [];
  expect(await sync.sync()).toEqual(inStep);
  // Goes to the front, so the state after the first sync is brought back before the older one.
  states.unshift(keep());
  // After this, a folder that is set back has `edited` with old content and lacks `sent`, and also
  // `brought`, which comes from the bucket below.
  sync.write({ edited: 'new', sent: 'only here' });
  expect(await sync.sync()).toEqual(inStep);
  await put('copy/brought', 'theirs');
  expect(await pull(sync)).toMatchObject({ downloaded: 1 });
  const latest = await objects();

  for (const bringBack of states) {
    bringBack();
    expect(sync.read()).toEqual({ kept: 'kept', edited: 'old', other: 'other' });
    // `edited` now differs from what was last synced and becomes the conflict. The files that are
    // missing must not count as deleted.
    expect(await sync.sync()).toMatchObject(inConflict);
    expect(await objects()).toEqual(latest);
    // The two downloads are `sent` and `brought`; `edited` stays in conflict until the user
    // decides.
    expect(await pull(sync)).toMatchObject({ downloaded: 2, conflicts: 1 });
  }

  // What was deleted after the last sync still is, also when the folder is set back to a moment since.
  const afterLast = keep();
  rmSync(join(sync.folder, 'kept'));
  // Brings `kept` back before a run has seen it gone. `other` is deleted after that, so its object
  // is the one that goes.
  afterLast();
  rmSync(join(sync.folder, 'other'));
  await sync.sync();
  const { 'copy/other': _other, ...others } = latest;
  expect(await objects()).toEqual(others);
}

/** Answers how the backup is brought back. As with many tools, files with the same size and time are left alone. */
function backUp(folder: string): () => void {
  const backup = join(temporaryFolder(), 'backup');
  const copy = (from: string, to: string) => cpSync(from, to, { recursive: true, preserveTimestamps: true });
  copy(folder, backup);
  const describe = (path: string) => {
    // A missing file gives undefined and not a failure, which lets the restore below see what the
    // backup lacks.
    const stats = lstatSync(path, { throwIfNoEntry: false });
    return stats && `${stats.size}:${Math.trunc(stats.mtimeMs / 1000)}`;
  };
  return () => {
    // Takes the names of both sides: what was added since the backup is removed, and what was
    // deleted since comes back.
    for (const name of new Set([folder, backup].flatMap((each) => readdirSync(each)))) {
      const [now, before] = [join(folder, name), join(backup, name)];
      if (!describe(before)) rmSync(now);
      else if (describe(now) !== describe(before)) copy(before, now);
    }
  };
}

test('a backup that is copied over newer files deletes and replaces none of their objects', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await expectNothingLost(sync, () => backUp(sync.folder));
});

test('a backup that is copied there while a large file is sent deletes no newer object', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ kept: 'kept', other: 'other' });
  await sync.sync();
  const bringBack = backUp(sync.folder);
  sync.write({ newer: 'only here' });
  await sync.sync();
  const held = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart' }, { delay: held.promise });
  // Large enough to be sent in parts, so that the hold on `UploadPart` meets this file.
  sync.write({ film: 'x'.repeat(9 * 1024 ** 2) });
  const synced = sync.sync();
  await expect.poll(() => aws.requests('UploadPart').length).toBe(1);
  // The profile is free again although its upload is still held, so another run can begin beside
  // it.
  await expect.poll(() => sync.engine.isBusy('photos')).toBe(false);
  bringBack();
  // Another run looks through the folder meanwhile.
  await sync.sync();
  held.resolve();
  // The held run has to notice by its end that the folder was set back under it. `newer`, which
  // the backup lacks, keeps its object although two runs have missed the file.
  expect(await synced).toMatchObject({ lastSyncError: expect.stringContaining('was set back') });
  expect(await objects()).toMatchObject({ 'copy/newer': 'only here' });
});

describe.runIf(canMakeExt4Drives)('a folder on a drive of its own', () => {
  // The home stays outside the drive and has just a link to the folder on it. Setting back the
  // drive therefore leaves the program's own data as they are, which is what makes the two
  // disagree.
  const syncFolderOn = (drive: Ext4Drive) => {
    const home = temporaryFolder();
    const folder = join(drive.path, 'photos');
    mkdirSync(folder);
    symlinkSync(folder, join(home, 'folder'));
    return new TestFolderSync(aws.credentials, undefined, { home });
  };

  test('deletes and replaces no newer objects when the drive is set back to an earlier state', async () => {
    using drive = new Ext4Drive(temporaryFolder(), 16);
    using sync = syncFolderOn(drive);
    // Used for both states, so a folder from before the first sync, still without a marker, is
    // tried too.
    const keep = () => drive.takeSnapshot();
    await expectNothingLost(sync, keep, keep);
  });

  test('stays the known one after a power cut', async () => {
    using drive = new Ext4Drive(temporaryFolder(), 16);
    using sync = syncFolderOn(drive);
    sync.write({ a: 'a', b: 'b' });
    await sync.sync();
    // Brings the marker to the drive as it is now.
    drive.takeSnapshot();
    sync.write({ c: 'c' });
    await sync.sync();
    drive.cutPower();
    rmSync(join(sync.folder, 'a'));
    // In a folder that was taken for another one, the missing `a` would not count as deleted. Its
    // object has to go here, while `b` and `c` stay.
    expect(await sync.sync()).toEqual(inStep);
    expect(await objects()).toEqual({ 'copy/': '', 'copy/b': 'b', 'copy/c': 'c' });
  });
});

test('profiles that share a folder stay apart in its marker, and go on when it is cleaned away', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.store.profiles.saveProfile(testProfile(sync.folder, { id: 'other', s3Prefix: 'other' }));
  const marker = join(sync.folder, '.mirelo-sync');
  const syncBoth = () => Promise.all(['photos', 'other'].map((id) => sync.engine.syncProfile(id, 'asked')));
  for (const name of ['first', 'second', 'third', 'fourth']) {
    sync.write({ [name]: name });
    // What was written just before is read once more.
    utimesSync(join(sync.folder, name), 1e9, 1e9);
  }
  // Both run at once and write to the one marker, where neither may lose the line of the other.
  await syncBoth();
  const marks = readFileSync(marker, 'utf8');
  // A mark is 32 hexadecimal digits that cannot be known beforehand, so a fixed word takes its
  // place. Sorting makes the order of the two profiles irrelevant, and the empty string is what
  // follows the last line break.
  expect(
    marks
      .split('\n')
      .map((line) => line.replace(/[\da-f]{32}$/, 'mark'))
      .sort(),
  ).toEqual(['', expect.stringContaining('This folder is synced by Mirelo.'), 'other: mark', 'photos: mark']);
  // Nothing has changed in the folder, so the marks have to stay the same.
  await syncBoth();
  expect(readFileSync(marker, 'utf8')).toBe(marks);

  // The first round leaves the marker alone, the second removes it along with a file. In both, the
  // deletion and the new file have to reach both prefixes.
  for (const [name, clean] of [
    ['first', () => {}],
    ['second', () => rmSync(marker)],
  ] as const) {
    rmSync(join(sync.folder, name));
    clean();
    sync.write({ [`not ${name}`]: name });
    for (const id of ['photos', 'other']) await sync.engine.syncProfile(id, 'asked');
    const kept = Object.keys(await objects());
    expect(kept).toEqual(expect.arrayContaining([`copy/not ${name}`, `other/not ${name}`]));
    expect(kept.filter((key) => key.endsWith(`/${name}`))).toEqual([]);
  }
});

test.each<[string, (sync: TestFolderSync, marker: string) => void]>([
  [
    'an earlier version has marked',
    ({ store }, marker) => {
      // Drops the mark from the store and, with the next line, from the folder: just the first
      // line of the marker remains.
      store.folderMarks.forget('photos');
      writeFileSync(marker, readFileSync(marker, 'utf8').split('\n', 1)[0]!);
    },
  ],
  ['the user has confirmed', (_sync, marker) => writeFileSync(marker, '')],
])('a folder that %s goes on, and is told from its earlier states from then on', async (_kind, change) => {
  using sync = new TestFolderSync(aws.credentials);
  const marker = join(sync.folder, '.mirelo-sync');
  sync.write({ a: 'a', b: 'b', c: 'c' });
  await sync.sync();
  change(sync, marker);
  rmSync(join(sync.folder, 'a'));
  await sync.sync();
  // The deletion of `a` went through although the marker had no mark for the profile.
  expect(await objects()).toEqual({ 'copy/': '', 'copy/b': 'b', 'copy/c': 'c' });
  // The run has also written a new mark, by which a later setting back can be recognised.
  expect(readFileSync(marker, 'utf8')).toMatch(/\nphotos: [\da-f]{32}\n$/);
});

test('a folder whose marker cannot be written is synced all the same', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // A directory under the name of the marker makes writing the file fail.
  mkdirSync(join(sync.folder, '.mirelo-sync'));
  sync.write({ a: 'a', b: 'b' });
  await sync.sync();
  rmSync(join(sync.folder, 'a'));
  expect(await sync.sync()).toEqual(inStep);
  expect(await objects()).toEqual({ 'copy/': '', 'copy/b': 'b' });
});

/** Notes a file as in step again and again, until it is killed. */
const program = `
  import { writeSync } from 'node:fs';
  import { openSyncStore } from ${JSON.stringify(import.meta.resolve('../store/syncStore.ts'))};
  import { RunRecord } from ${JSON.stringify(import.meta.resolve('./runRecord.ts'))};
  import { testProfile } from ${JSON.stringify(import.meta.resolve('../testProfile.ts'))};
  const home = process.argv[1];
  const store = openSyncStore({ userDataFolder: home, onError: console.error });
  const profile = testProfile(home + '/folder');
  store.profiles.saveProfile(profile);
  const record = new RunRecord(store, profile);
  for (let number = 1; ; number++) {
    record.keep('file', { size: number, mtimeMs: 0, md5: 'x' });
    await record.write();
    writeSync(1, number + '\\n');
  }
`;

test('a folder stays the known one when the program is killed in the middle', async () => {
  // Ten tries, as each kill may fall at another moment of the write.
  await inLanes(4, Array(10).keys(), async () => {
    const home = temporaryFolder();
    mkdirSync(join(home, 'folder'));
    writeFileSync(join(home, 'folder/file'), 'file');
    await countUntilKilled(program, home);
    // Starts once more in the same home, so this run has to go on from a store and a marker that a
    // kill has left behind.
    const last = await countUntilKilled(program, home);
    const store = openSyncStore({ userDataFolder: home, onError: expect.unreachable });
    const [profile] = store.profiles.getProfiles();
    // The number is printed after the write, so the store may be one ahead: with 41 printed last,
    // it has 41 or 42.
    expect([last, last + 1]).toContain(store.hashCaches.getHashEntry('photos', 'file')?.size);
    // Whichever of the marker and the store was written last before the kill, the two still have
    // to be recognised as belonging together.
    expect(await isOtherFolder(profile!, store)).toBe(false);
    store.close();
  });
});
