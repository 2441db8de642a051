/*
 * Runs pulls and pushes on small ext4 drives whose power can be cut or whose space runs out, and
 * looks at what is left in the folder and the bucket. The first two tests bring a state safely to
 * the disk, do more work, cut the power, and then go on with a new `TestFolderSync` on the same
 * home. The last one provokes two failures at once and checks what the user is told.
 */
import { execFileSync } from 'node:child_process';
import { renameSync, rmSync } from 'node:fs';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { makeConflicts, resolve } from '../conflicts/testConflicts.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = testBucket(aws);
const { objects, put } = bucket;
const inStep = { lastSyncStatus: 'success', lastSyncError: null };

const pull = (sync: TestFolderSync) => sync.engine.pullProfile('photos', 'automatic');
test.runIf(canMakeExt4Drives)('a power cut right after files were brought leaves them whole', async () => {
  using drive = new Ext4Drive(temporaryFolder());
  const home = drive.path;
  // The block ends the first `sync` before the second one opens the same home; `drive` outlives
  // both.
  {
    using sync = new TestFolderSync(aws.credentials, undefined, { home });
    sync.write({ 'deep/changed': 'old' });
    await makeConflicts(sync, bucket, ['both', 'one']);
    // What was written up to here is now on the disk, so the cut endangers only what the pull and
    // the two resolutions write.
    execFileSync('sync', ['--file-system', home]);
    await put('copy/deep/changed', 'new');
    await put('copy/new/file', 'new');
    expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 2 });
    expect(await resolve(sync, 'both', 'both')).toMatchObject({ ok: true });
    expect(await resolve(sync, 'remote', 'one')).toMatchObject({ ok: true });
    drive.cutPower();
  }
  using sync = new TestFolderSync(aws.credentials, undefined, { home });
  const { 'deep/changed': changed, ...others } = sync.read();
  // The replacement itself may be lost, but the file must hold one whole content, not an empty or
  // partial one.
  expect(['old', 'new']).toContain(changed);
  // Only contents are compared: resolving with "both" keeps two files, with "one" just theirs.
  expect(Object.values(others).sort()).toEqual(['new', 'ours, both', 'theirs, both', 'theirs, one']);
  expect(await sync.sync()).toEqual(inStep);
  // Whichever content of "deep/changed" survived, this pull must end with the new one, and without
  // a conflict.
  expect(await pull(sync)).toMatchObject({ ok: true, conflicts: 0 });
  const files = { ...others, 'deep/changed': 'new' };
  expect(sync.read()).toEqual(files);
  const sent = Object.entries(files).map(([name, content]) => [`copy/${name}`, content]);
  expect(await objects()).toEqual({ 'copy/': '', ...Object.fromEntries(sent) });
});

test.runIf(canMakeExt4Drives)(
  'a power cut right after a file was sent does not empty its object',
  async () => {
    using drive = new Ext4Drive(temporaryFolder());
    const home = drive.path;
    {
      using sync = new TestFolderSync(aws.credentials, undefined, { home });
      sync.write({ file: 'old', other: 'other' });
      await sync.sync();
      execFileSync('sync', ['--file-system', home]);
      // With the old file gone, the rename replaces nothing. By default ext4 writes out a file's
      // data early when it is renamed over another, which would make a loss less likely here.
      rmSync(`${sync.folder}/file`);
      sync.write({ draft: 'new', second: 'second' });
      renameSync(`${sync.folder}/draft`, `${sync.folder}/file`);
      await sync.sync();
      drive.cutPower();
    }
    using sync = new TestFolderSync(aws.credentials, undefined, { home });
    await sync.sync();
    // The objects were sent before the cut. Whatever the drive kept of the files, the next push
    // must not replace these contents with less.
    expect(await objects()).toMatchObject({ 'copy/file': 'new', 'copy/second': 'second' });
  },
);

test.runIf(canMakeExt4Drives)(
  'a full disk and a locked file are each told once, and the rest goes on',
  async () => {
    using drive = new Ext4Drive(temporaryFolder(), 16);
    using sync = new TestFolderSync(aws.credentials, undefined, { home: drive.path });
    sync.write({ locked: 'old' });
    await sync.sync();
    // An immutable file can be neither changed, replaced nor removed, even by root, until the flag
    // is taken off again.
    execFileSync('chattr', ['+i', `${sync.folder}/locked`]);
    await put('copy/locked', 'new');
    await put('copy/huge', Buffer.alloc(20 * 1024 ** 2, 'x'));
    await put('copy/small', 'small');
    // Failed files leave `ok` true, and both are tried again on the second pull.
    for (const _again of [1, 2]) expect(await pull(sync)).toMatchObject({ ok: true, failed: 2 });
    expect(sync.read()).toEqual({ locked: 'old', small: 'small' });
    const full =
      'Not downloaded: “huge”. The disk of this computer is full: free some space, then pull again.';
    const locked =
      'Not downloaded: “locked”. The file or its folder is locked by another program, or may not be changed.';
    // Two pulls with the same problems have led to one message. Below, the list has changed, so
    // the remaining problem is told anew.
    expect(sync.toldPullProblems).toEqual([[full, locked]]);
    execFileSync('chattr', ['-i', `${sync.folder}/locked`]);
    expect(await pull(sync)).toMatchObject({ ok: true, failed: 1 });
    expect(sync.toldPullProblems).toEqual([[full, locked], [full]]);
    expect(sync.read()).toEqual({ locked: 'new', small: 'small' });
  },
);
