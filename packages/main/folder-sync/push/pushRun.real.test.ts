/*
 * Runs whole syncs of a real folder on disk to a test bucket and checks them from the outside.
 * Each test writes files under `sync.folder`, runs a sync, and then compares the bucket's objects
 * with the outcome in the profile, the history, the events and the notices. Faults set on `aws`
 * refuse or hold back a chosen request, or run a callback while it is under way, which is how
 * things are made to happen in the middle of a run. Many tests compare the complete list of
 * objects, so they depend on starting with an empty bucket. Most need a first sync to succeed,
 * because only then is there something known that a later run can rename, delete or keep.
 */
import { mkdirSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put } = testBucket(aws);
/**
 * In milliseconds. Given to `vi.waitFor`, which would otherwise give up after one second, too soon
 * for a run that goes on in the background.
 */
const patience = 10_000;
/**
 * What `sync.sync()` answers when nothing is left over. The null matters as much as the status: a
 * run with a conflict or an unmounted drive also ends as `success`, but with a text in
 * `lastSyncError`.
 */
const inStep = { lastSyncStatus: 'success', lastSyncError: null };

test.each(places)('a folder and its copy at %s stay alike', async (_place, endpoint) => {
  using sync = new TestFolderSync(aws.credentials, endpoint);
  sync.write({ edited: 'old', 'deep/kept': 'kept', moved: 'moved here', deleted: 'gone soon' });
  // A folder without files has nothing to send, so it is kept as an object of no bytes whose key
  // ends in a slash.
  mkdirSync(`${sync.folder}/empty`);
  expect(await sync.sync()).toEqual(inStep);
  expect(await objects()).toEqual({
    'copy/': '',
    'copy/deep/kept': 'kept',
    'copy/deleted': 'gone soon',
    'copy/edited': 'old',
    'copy/empty/': '',
    'copy/moved': 'moved here',
  });

  // The marker `copy/empty/` is expected to stay once the folder has a file in it.
  sync.write({ edited: 'new one', 'empty/filled': 'now' });
  // Same content under another path: this has to count as one rename, not as an upload and a
  // deletion.
  renameSync(`${sync.folder}/moved`, `${sync.folder}/deep/moved`);
  rmSync(`${sync.folder}/deleted`);
  expect(await sync.sync()).toEqual(inStep);
  expect(await objects()).toEqual({
    'copy/': '',
    'copy/deep/kept': 'kept',
    'copy/deep/moved': 'moved here',
    'copy/edited': 'new one',
    'copy/empty/': '',
    'copy/empty/filled': 'now',
  });
  // The marker of the prefix itself is written by the first run and not again by the second.
  expect(aws.requests({ operation: 'PutObject', key: 'copy/' })).toHaveLength(1);
  // Newest run first. In the second run `edited` and `empty/filled` are the 2 uploads, `moved` is
  // the rename and `deleted` the deletion. The first run left six objects but counts 5 uploads.
  expect(sync.store.history.getSyncHistory('photos')).toMatchObject([
    { status: 'success', uploads: 2, renames: 1, deletes: 1 },
    { status: 'success', uploads: 5, renames: 0, deletes: 0 },
  ]);
});

test('a run that nobody has asked for and that changes nothing tells nobody', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'a' });
  await sync.sync();
  // Emptied in place, so that the array stays the one in which events are collected and holds only
  // those of the next run.
  sync.events.length = 0;
  const sent = aws.requests().length;
  await sync.engine.syncProfile('photos', 'automatic');
  expect(sync.engine.getLastRun('photos')).toMatchObject({ status: 'success' });
  // Compared as a set, since it matters which channels were used and not how often.
  expect(new Set(sync.events.map(([channel]) => channel))).toEqual(new Set(['folderSync:profilesChanged']));
  // With nothing changed in the folder, this automatic run does not even ask the bucket.
  expect(aws.requests()).toHaveLength(sent);
  // The one entry is that of the first sync. The idle run is known to `getLastRun` but leaves no
  // line in the history.
  expect(sync.store.history.getSyncHistory('photos')).toHaveLength(1);
  expect(sync.notices).toEqual([]);
});

test('a file that is refused fails alone, and the card says what helps', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'a', forbidden: 'b', c: 'c' });
  // Without `times` the fault lasts until the function that `fault` returns is called.
  const allow = aws.fault({ key: 'copy/forbidden' }, { status: 403, code: 'AccessDenied' });
  expect(await sync.sync()).toEqual({
    lastSyncStatus: 'error',
    lastSyncError: expect.stringMatching(/^1 upload\(s\) failed, this sign-in lacks a right/),
  });
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/a', 'copy/c']);
  allow();
  // The refused file was not noted as sent, so the next run tries it again without being told to.
  expect(await sync.sync()).toEqual(inStep);
  expect(Object.keys(await objects())).toContain('copy/forbidden');
});

test('an object stays while it may be the last copy of a file that could not be sent from its new place', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ old: 'content', 'old.txt': 'text', other: 'more', 'deleted.jpg': 'photo' });
  await sync.sync();
  for (const name of ['old', 'old.txt', 'deleted.jpg']) rmSync(`${sync.folder}/${name}`);
  // `new.md` has the same length as `old`, seven bytes, but other content. `new.txt` shares the
  // ending of `old.txt` but is longer. Either could be the old file, moved and edited.
  // `deleted.jpg` has no such counterpart.
  sync.write({ 'new.md': 'CONTENT', 'new.txt': 'text, edited' });
  const denied = { status: 403, code: 'AccessDenied' };
  const allow = ['copy/new.md', 'copy/new.txt'].map((key) => aws.fault({ key }, denied));
  expect(await sync.sync()).toMatchObject({ lastSyncStatus: 'error' });
  // Only `copy/deleted.jpg` is gone. The two objects with a possible successor stay as long as
  // that successor could not be sent, even though their files are missing from the folder.
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/old', 'copy/old.txt', 'copy/other']);
  for (const end of allow) end();
  expect(await sync.sync()).toEqual(inStep);
  // Once the new files have arrived, the old objects are no longer the last copies and are
  // deleted.
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/new.md', 'copy/new.txt', 'copy/other']);
});

test('a file that moves takes along what its object has, also when that cannot be copied', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ old: 'content', other: 'more' });
  await sync.sync();
  // The content stays the same; only a tag and metadata are added, which the file on disk knows
  // nothing of.
  await put('copy/old', 'content', { Tagging: 'keep=yes', Metadata: { by: 'Ada' } });
  renameSync(`${sync.folder}/old`, `${sync.folder}/new`);
  // The object is in an archive.
  aws.fault('CopyObject', { status: 403, code: 'InvalidObjectState' });
  // Each `CopyObject` is refused, so the object cannot be renamed within the bucket. The run must
  // still get the content to the new key, together with the tag and metadata of the old one,
  // before it deletes that.
  expect(await sync.sync()).toEqual(inStep);
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/new', 'copy/other']);
  expect(await head('copy/new')).toMatchObject({ Metadata: { by: 'Ada' }, TagCount: 1 });
});

test('most of a folder goes from the bucket only when the user has agreed', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'a', b: 'b' });
  await sync.sync();
  for (const name of ['a', 'b']) rmSync(`${sync.folder}/${name}`);
  // Both known files are missing, 2 of 2, so the run parks its plan and deletes nothing.
  expect(await sync.sync()).toEqual({
    lastSyncStatus: 'error',
    lastSyncError: expect.stringContaining('would delete 2 of 2 cached files (100%)'),
  });
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/a', 'copy/b']);
  expect(sync.engine.getPendingConfirmations()).toMatchObject([{ sampleDeletes: ['a', 'b'] }]);

  expect(sync.engine.confirmPendingSync('photos')).toEqual({ ok: true });
  // `confirmPendingSync` answers before the work is done. The profile still shows the error of the
  // parked run until the approved one has ended, so this waits for the change.
  await vi.waitFor(() => expect(sync.profile).toMatchObject(inStep), patience);
  expect(Object.keys(await objects())).toEqual(['copy/']);
});

test('where the user wants to see each plan, nothing happens before, and a plan that is pointless asks no more', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.store.profiles.updateProfile('photos', { requirePreviewOnEverySync: true });
  sync.write({ a: 'a' });
  expect(await sync.sync()).toEqual({ lastSyncStatus: 'idle', lastSyncError: null });
  // Not even the marker `copy/` is written before the user has agreed.
  expect(await objects()).toEqual({});
  expect(sync.store.history.getSyncHistory('photos')).toMatchObject([
    {
      status: 'needs-confirmation',
      errorMessage: 'Awaiting approval: 1 upload(s), 0 delete(s), 0 rename(s).',
    },
  ]);
  // Takes away the only file of the waiting plan. The new plan is empty, so there is nothing to
  // approve, and the run goes through although the preview is still required.
  rmSync(`${sync.folder}/a`);
  expect(await sync.sync()).toEqual(inStep);
  // Tells the window to take down the question that it still shows.
  expect(sync.events).toContainEqual([
    'folderSync:pendingConfirmation',
    { profileId: 'photos', cleared: true },
  ]);
  expect(sync.engine.getPendingConfirmations()).toEqual([]);
});

test('on another computer, what its folder lacks was not deleted', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'a', b: 'b', c: 'c' });
  await sync.sync();
  // The program's data was copied there, and an older copy of the folder.
  sync.services.getMachineId = async () => 'another-computer';
  // The profile now names another computer than the one the services report, which marks the
  // folder as not the one last synced.
  sync.store.profiles.updateProfile('photos', { machineId: 'this-computer' });
  rmSync(`${sync.folder}/a`);
  // `a` is known from before but missing here. On the first run at a new computer that is no
  // deletion, so its object stays.
  expect(await sync.sync()).toEqual(inStep);
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/a', 'copy/b', 'copy/c']);

  // `b` was in the folder during the last run on this computer, so now its absence does count. `a`
  // stays even then.
  rmSync(`${sync.folder}/b`);
  expect(await sync.sync()).toEqual(inStep);
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/a', 'copy/c']);
});

test('a drive that is pulled out in the middle deletes nothing', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ deleted: 'deleted', kept: 'kept', also: 'also kept' });
  await sync.sync();
  // A true deletion, which the run has planned by the time the drive goes. It must not be carried
  // out any more, as the folder can no longer vouch for it.
  rmSync(`${sync.folder}/deleted`);
  sync.write({ new: 'new' });
  // Leaves an empty folder at the same path, as a mount point is left when its drive goes.
  const pullOut = () => {
    renameSync(sync.folder, `${sync.folder} elsewhere`);
    mkdirSync(sync.folder);
  };
  aws.fault({ operation: 'PutObject', key: 'copy/new' }, { meanwhile: pullOut });
  expect(await sync.sync()).toEqual({
    lastSyncStatus: 'error',
    lastSyncError: expect.stringContaining('its drive was removed'),
  });
  // This run meets the empty folder from the start, whereas the one before lost it on the way,
  // hence the other message.
  expect(await sync.sync()).toEqual({
    lastSyncStatus: 'error',
    lastSyncError: expect.stringContaining('The drive or network share may not be mounted'),
  });
  // Says nothing of `copy/new`, whose upload was under way when the folder was swapped.
  expect(Object.keys(await objects())).toEqual(expect.arrayContaining(['copy/deleted', 'copy/kept']));
});

test.skipIf(!canMakeDrives)(
  'a drive within the folder keeps its copies while it is not mounted',
  async () => {
    using sync = new TestFolderSync(aws.credentials);
    // Declared after `sync`, so it is disposed of first, while the folder that holds its mount
    // point still exists.
    using drive = new ExfatDrive(sync.home, `${sync.folder}/vault`);
    sync.write({ 'vault/a': 'a', 'vault/deep/b': 'b', c: 'c', d: 'd', e: 'e', f: 'f' });
    await sync.sync();
    const before = await objects();
    expect(before).toMatchObject({ 'copy/vault/a': 'a', 'copy/vault/deep/b': 'b' });

    drive.pullOut();
    // The program is started anew, and somebody writes to the empty place.
    sync.store.close();
    sync.write({ 'vault/a': 'not the same' });
    // The file written to the empty place is not uploaded over the drive's copy, and the drive's
    // missing files are not counted as deleted.
    expect(await sync.api.folderSyncDryRun('photos')).toMatchObject({ filesToUpload: 0, filesToDelete: 0 });
    // Twice, because the first run must not forget the drive: otherwise the second would take its
    // files for deleted. The message is expected from each run, so the events are emptied in
    // between.
    for (const _run of [1, 2]) {
      sync.events.length = 0;
      expect(await sync.sync()).toEqual({
        lastSyncStatus: 'success',
        lastSyncError: '1 drive(s) not mounted (their copies stay)',
      });
      const message = expect.stringMatching(/^Nothing in “vault” is synced/);
      expect(sync.events).toContainEqual(['folderSync:error', { profileId: 'photos', message }]);
    }
    expect(await objects()).toEqual(before);

    // Removes the stray file from the empty place. After `plugIn` the same path leads to the
    // drive's own file, and removing that one is a real deletion, which the next run passes on.
    rmSync(`${sync.folder}/vault/a`);
    drive.plugIn();
    rmSync(`${sync.folder}/vault/a`);
    expect(await sync.sync()).toEqual(inStep);
    const { 'copy/vault/a': _deleted, ...rest } = before;
    expect(await objects()).toEqual(rest);

    // Now the mount point goes too. With no place left for the drive, its files count as deleted:
    // the copies are removed and the drive is forgotten.
    drive.pullOut();
    rmSync(`${sync.folder}/vault`, { recursive: true });
    expect(await sync.sync()).toEqual(inStep);
    expect(Object.keys(await objects())).toEqual(['copy/', 'copy/c', 'copy/d', 'copy/e', 'copy/f']);
    expect(sync.store.hashCaches.getDrives('photos')).toEqual([]);
  },
);

test.runIf(canMakeDrives)('a drive that hides synced files deletes none of their copies', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ 'vault/a': 'a', 'vault/b': 'b', c: 'c', d: 'd', e: 'e' });
  await sync.sync();
  const before = await objects();
  // Puts a drive where the synced files were. It has neither `a` nor `b`, yet nobody has deleted
  // them.
  renameSync(`${sync.folder}/vault`, `${sync.home}/hidden`);
  using _drive = new ExfatDrive(sync.home, `${sync.folder}/vault`);
  sync.write({ 'vault/new': 'new' });
  // The second run shows that the first has not merely put off the deletion.
  for (const _run of [1, 2]) expect(await sync.sync()).toEqual(inStep);
  expect(await objects()).toEqual({ ...before, 'copy/vault/new': 'new' });
});

test('a folder that is a link to another drive by now keeps its copy, and the card says so', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ 'moved/a': 'a', b: 'b' });
  await sync.sync();
  const before = await objects();
  const elsewhere = `${sync.home}/drive`;
  renameSync(`${sync.folder}/moved`, elsewhere);
  symlinkSync(elsewhere, `${sync.folder}/moved`);
  // The first turn leaves the link working, the second makes it lead nowhere. The copies have to
  // stay in both cases.
  for (const pullOut of [() => {}, () => rmSync(elsewhere, { recursive: true })]) {
    pullOut();
    const lastSyncError = '1 link(s) not followed (the copies of what was there stay)';
    expect(await sync.sync()).toEqual({ lastSyncStatus: 'success', lastSyncError });
    expect(await objects()).toEqual(before);
  }
});

test('the card names a folder that is a link, also after a restart, and nobody is disturbed by it', async () => {
  const home = temporaryFolder();
  const linkedFolders = { total: 1, first: ['linked'] };
  // The block closes the first instance before another one opens the same `home`, as a restart
  // would.
  {
    using sync = new TestFolderSync(aws.credentials, undefined, { home });
    sync.store.profiles.updateProfile('photos', { notificationsEnabled: true });
    sync.write({ a: 'a' });
    await sync.sync();
    // Taken before the link exists, so it has no `linkedFolders`. Saving it further down stands
    // for a form opened earlier: it must change the name without wiping what a run has found
    // since.
    const asOpened = sync.profile;
    symlinkSync(home, `${sync.folder}/linked`);
    await sync.engine.syncProfile('photos', 'automatic');
    expect(sync.profile).toMatchObject({ ...inStep, linkedFolders });
    expect(sync.store.history.getSyncHistory('photos')).toHaveLength(1);
    expect(sync.notices).toEqual([]);
    await sync.api.folderSyncSaveProfile({ ...asOpened, name: 'Renamed' });
  }
  using again = new TestFolderSync(aws.credentials, undefined, { home });
  expect(again.profile).toMatchObject({ name: 'Renamed', linkedFolders });
  const excludePatterns = ['linked'];
  // Excluding the link is enough to take it off the card; no sync runs in between.
  await again.api.folderSyncSaveProfile({ ...again.profile, enabled: false, excludePatterns });
  expect(again.profile).not.toHaveProperty('linkedFolders');
});

test('a stop is no failure, keeps what is done, and the next run does the rest', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ first: '1', second: '2' });
  const held = Promise.withResolvers<void>();
  // Holds back the second upload so that the stop surely comes with one file done and one under
  // way.
  aws.fault({ operation: 'PutObject', key: 'copy/second' }, { delay: held.promise, times: 1 });
  const run = sync.sync();
  const isSent = expect.objectContaining({ filePath: 'first', status: 'done' });
  await vi.waitFor(() => expect(sync.engine.getSyncState().fileQueue).toContainEqual(isSent), patience);
  // Awaited before `held` is resolved, so a stop must not wait for the held request to be
  // answered.
  await sync.engine.stopSync('photos', 'cancel');
  held.resolve();
  expect(await run).toEqual({ lastSyncStatus: 'idle', lastSyncError: 'Sync cancelled' });
  // What was finished is remembered although the run was stopped, so the next one has only
  // `second` to send.
  expect([...sync.store.hashCaches.getHashCache('photos').keys()]).toEqual(['first']);
  expect(await sync.sync()).toEqual(inStep);
  expect(await objects()).toMatchObject({ 'copy/first': '1', 'copy/second': '2' });
});

test('a file that is edited while it is sent follows soon, and so does a run that was asked for meanwhile', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'before' });
  let meanwhile: Promise<void> | undefined;
  const edit = () => {
    sync.write({ a: 'edited', b: 'new' });
    meanwhile = sync.engine.syncProfile('photos', 'asked');
  };
  // Only once, or sending the edited `a` would edit it again and ask for yet another run.
  aws.fault({ operation: 'PutObject', key: 'copy/a' }, { meanwhile: edit, times: 1 });
  await sync.sync();
  await meanwhile;
  // The edit may arrive through a later run than the two awaited above, so the bucket is asked
  // until both files are there.
  await vi.waitFor(
    async () => expect(await objects()).toMatchObject({ 'copy/a': 'edited', 'copy/b': 'new' }),
    patience,
  );
  await vi.waitFor(() => expect(sync.profile).toMatchObject(inStep), patience);
});

test('a profile that is changed meanwhile learns nothing of the files of before', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'a', b: 'b' });
  const change = () => sync.store.profiles.updateProfile('photos', { s3Prefix: 'elsewhere' });
  aws.fault({ operation: 'PutObject', key: 'copy/a' }, { meanwhile: change });
  await sync.sync();
  // `a` and `b` went to `copy/`, which says nothing about `elsewhere/`. Had they been noted as
  // sent, the next run would skip them and the new prefix would stay without them.
  expect(sync.store.hashCaches.countHashEntries('photos')).toBe(0);
  await sync.sync();
  expect(Object.keys(await objects())).toEqual(expect.arrayContaining(['elsewhere/a', 'elsewhere/b']));
});

test('a file that the user has cancelled is left out once', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ wanted: '1', unwanted: '2' });
  const held = Promise.withResolvers<void>();
  aws.fault({ key: 'copy/unwanted' }, { delay: held.promise, times: 1 });
  const run = sync.sync();
  await vi.waitFor(async () => expect(await objects()).toHaveProperty('copy/wanted'), patience);
  // Not awaited yet, as the request is still held and the cancellation may have to wait for it to
  // end.
  const cancelled = sync.engine.cancelFile('photos', 'unwanted');
  held.resolve();
  await cancelled;
  expect(await run).toMatchObject({ lastSyncError: expect.stringMatching(/^1 file\(s\) left out/) });
  expect(await objects()).not.toHaveProperty('copy/unwanted');
  // The cancellation held for that run alone; the next one sends the file like any other.
  await sync.sync();
  expect(await objects()).toHaveProperty('copy/unwanted');
});

test('a conflict is told once', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'here' });
  // An object that no sync has written, with other content than the file: neither side may be
  // overwritten without asking.
  await put('copy/a', 'elsewhere');
  expect(await sync.sync()).toEqual({
    lastSyncStatus: 'success',
    lastSyncError: '1 file(s) in conflict (waiting on user)',
  });
  expect(sync.events).toContainEqual(['folderSync:conflict', expect.objectContaining({ relPath: 'a' })]);
  sync.events.length = 0;
  await sync.engine.syncProfile('photos', 'automatic');
  expect(sync.events.map(([channel]) => channel)).not.toContain('folderSync:conflict');
  // The run itself ends as `needs-confirmation`, while the profile above shows `success` with a
  // text.
  expect(sync.engine.getLastRun('photos')).toMatchObject({ status: 'needs-confirmation' });
  expect(sync.store.history.getSyncHistory('photos')).toHaveLength(1);
  expect(await objects()).toMatchObject({ 'copy/a': 'elsewhere' });
});

test('a conflict holds up no deletion, and ends with its file', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'here', deleted: 'then', kept: 'kept' });
  await put('copy/a', 'elsewhere');
  await sync.sync();
  rmSync(`${sync.folder}/deleted`);
  expect(await sync.sync()).toMatchObject({ lastSyncStatus: 'success' });
  expect(await objects()).toEqual({ 'copy/': '', 'copy/a': 'elsewhere', 'copy/kept': 'kept' });
  expect(sync.store.conflicts.listConflictsForProfile('photos')).toMatchObject([{ relPath: 'a' }]);
  // Without the file there is nothing left to decide, so the conflict ends by itself.
  rmSync(`${sync.folder}/a`);
  expect(await sync.sync()).toEqual(inStep);
  expect(sync.store.conflicts.listConflictsForProfile('photos')).toEqual([]);
});

test('an earlier version that somebody has brought back is not overwritten', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'first' });
  await sync.sync();
  const { Metadata } = await head('copy/a');
  sync.write({ a: 'second' });
  await sync.sync();
  // Brings back the metadata along with the content, so the object looks just like one that the
  // sync has sent. It is still not the version sent last, `second`, and so must be taken for
  // somebody else's change.
  await put('copy/a', 'first', { Metadata });
  sync.write({ a: 'third' });
  expect(await sync.sync()).toMatchObject({ lastSyncError: '1 file(s) in conflict (waiting on user)' });
  expect(await objects()).toMatchObject({ 'copy/a': 'first' });
});

test('two computers that write the same file at once never overwrite or delete what the other has written', async () => {
  using here = new TestFolderSync(aws.credentials);
  using there = new TestFolderSync(aws.credentials);
  there.services.getMachineId = async () => 'another-computer';
  const conflict = '1 file(s) in conflict (waiting on user)';
  // The second computer finds the objects of the first with the same content, which is no
  // conflict.
  for (const sync of [here, there]) {
    sync.write({ a: 'alike', kept: 'kept' });
    expect(await sync.sync()).toEqual(inStep);
  }
  here.write({ a: 'from here' });
  there.write({ a: 'from there' });
  const ends = await Promise.all([here.sync(), there.sync()]);
  // Exactly one may win. The default sort compares null as the text "null", which comes after a
  // text beginning with "1", so the order does not depend on who won.
  expect(ends.map(({ lastSyncError }) => lastSyncError).sort()).toEqual([conflict, null]);
  // `first` is the one whose upload won: if `here` ended with the conflict, that is `there`.
  const [first, second] = ends[0].lastSyncError ? [there, here] : [here, there];

  first.write({ a: 'once more' });
  expect(await first.sync()).toEqual(inStep);
  expect(await second.sync()).toMatchObject({ lastSyncError: conflict });
  // The loser deletes its own file, which must not take along the object that the other computer
  // has written.
  rmSync(`${second.folder}/a`);
  await second.sync();
  expect(await objects()).toMatchObject({ 'copy/a': 'once more' });
});
