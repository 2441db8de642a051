/*
 * Sends the folder-sync requests of `sync.api` to a real store and engine, with an S3 test server
 * behind them that the tests share. Each test makes its own `TestFolderSync` with `using`, so it
 * is disposed of at the end of the test, also when an expectation fails. It starts with one stored
 * profile, `photos`, that sends to `copy/` in the bucket; a second one comes from `profileOf` with
 * the id `new`. Effects show in the reply, in the store and in the bucket. Runs that a request
 * starts without waiting for them are awaited with `expect.poll`.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { emptyPull } from '../pull/emptyPull.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects } = testBucket(aws);

/** Another folder beside the one that is synced. */
function folderOf(sync: TestFolderSync, name: string): string {
  // Lies directly in the home of the test, so its path does not overlap with that of the synced
  // folder. Asking again for the same name gives the same folder, as `recursive` lets an existing
  // one pass.
  const path = join(sync.home, name);
  mkdirSync(path, { recursive: true });
  return path;
}

/** What the editor sends of a new profile. */
const profileOf = (localPath: string, more: object = {}) =>
  ({
    id: 'new',
    name: 'New',
    localPath,
    bucketName: 'photos',
    s3Prefix: '/new//place/',
    region: 'us-east-1',
    enabled: true,
    autoSync: true,
    excludePatterns: [],
    includePatterns: [],
    ...more,
  }) as unknown as FolderSyncProfile;

const idsOf = (reply: object) => (reply as { profiles: FolderSyncProfile[] }).profiles.map(({ id }) => id);

// Takes a new profile through saving, toggling, an edit and a dry run before it is run. None of
// these steps may start a run, since `firstRunConfirmed` stays false until `folderSyncSyncNow`.
test('a new profile is stored in one form, and stays still until its first run is asked for', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const folder = folderOf(sync, 'other');
  writeFileSync(join(folder, 'a'), 'a');
  // The program sets these fields itself, so what is sent for them must be dropped: the stored
  // profile has false, null, `work` and `this-computer` in their place.
  const wished = {
    firstRunConfirmed: true,
    lastSyncAt: '2020-01-01',
    accountIdentifier: 'you',
    machineId: 'x',
  };
  // The tags are taken out and the rest is cut to 200 characters: `New one ` takes 8 of them,
  // which leaves room for 192 of the 200 letters.
  const name = `<b>New</b> one ${'x'.repeat(200)}`;
  const saved = await sync.api.folderSyncSaveProfile(profileOf(folder, { ...wished, name, unknown: 'kept' }));
  // The prefix `/new//place/` loses its outer and doubled slashes and becomes `new/place`, while a
  // field that is not part of a profile is stored as it came.
  expect(saved).toEqual({
    profiles: [
      sync.profile,
      {
        ...profileOf(folder, { unknown: 'kept', s3Prefix: 'new/place' }),
        name: `New one ${'x'.repeat(192)}`,
        firstRunConfirmed: false,
        lastSyncAt: null,
        lastSyncStatus: null,
        lastSyncError: null,
        accountIdentifier: 'work',
        machineId: 'this-computer',
        machineName: expect.any(String),
        platform: process.platform,
        createdAt: expect.stringMatching(/^20.*Z$/),
        owner: sync.identity.currentOwner(),
      },
    ],
  });
  // Off and on again makes a profile that has run before send its changes, as a later test shows.
  // Here it must stay without effect.
  await sync.api.folderSyncToggleAutoSync('new', false);
  await sync.api.folderSyncToggleAutoSync('new', true);
  // Another prefix is a reason for `saveProfile` to ask for a run at once, if the profile may run
  // by itself. This one may not yet, so the edit just decides where the first run will send to:
  // `elsewhere/a`.
  await sync.api.folderSyncSaveProfile(profileOf(folder, { s3Prefix: 'elsewhere' }));
  expect(await sync.api.folderSyncDryRun('new')).toMatchObject({
    ok: true,
    filesToUpload: 1,
    bytesToUpload: 1,
  });
  // The dry run has counted one file of one byte and sent nothing, so the bucket is still empty.
  expect(sync.engine.hasActiveSyncs()).toBe(false);
  expect(await objects()).toEqual({});

  // Success in this reply says nothing of how the run ends, so the store is asked until the
  // outcome is noted there.
  expect(await sync.api.folderSyncSyncNow('new')).toEqual({ success: true });
  await expect
    .poll(() => sync.store.profiles.getProfile('new'))
    .toMatchObject({ firstRunConfirmed: true, lastSyncStatus: 'success' });
  expect(await objects()).toMatchObject({ 'elsewhere/a': 'a' });
});

// Each row has the expected error and the fields that are laid over a valid profile, so the rest
// of it gives no reason to refuse. Limits are passed by one step: 101 patterns where 100 are
// allowed, 29,999 ms where 30,000 are needed, hour 24 where 23 is the last. `process.execPath` is
// a file that surely exists, which tells "no directory" from "does not exist".
test.each<[string, object]>([
  ['Profile id is required and must be a non-empty string', { id: '' }],
  ['localPath must be an absolute path', { localPath: 'photos' }],
  ['localPath does not exist or is not accessible', { localPath: '/missing/folder' }],
  ['localPath must be an existing directory', { localPath: process.execPath }],
  ['Cannot sync system path /usr. Pick a user folder.', { localPath: '/usr/share' }],
  ['region format is invalid (expected e.g. us-east-1)', { region: 'auto' }],
  ['bucketName format is invalid', { bucketName: 'A' }],
  ['s3Prefix is required', { s3Prefix: '  ' }],
  [
    "s3Prefix is invalid (contains '..', absolute path, or is empty after normalization)",
    { s3Prefix: 'a/../..' },
  ],
  ['excludePatterns limited to 100 entries', { excludePatterns: Array(101).fill('x') }],
  ['Each include pattern must be a string under 500 chars', { includePatterns: ['x'.repeat(501)] }],
  ['bandwidthLimitBps must be zero or a positive finite number', { bandwidthLimitBps: null }],
  ['autoPullIntervalMs must be at least 30000', { autoPullIntervalMs: 29_999 }],
  ['enabled must be a boolean', { enabled: 1 }],
  ['initialSyncMode must be push, pull, or merge', { initialSyncMode: 'all' }],
  ['symlinkPolicy must be skip or follow-internal', { symlinkPolicy: 'follow' }],
  ['transferWindowEndHour must be an integer from 0 to 23', { transferWindowEndHour: 24 }],
  ['remoteEventQueueUrl must be a valid HTTPS SQS queue URL', { remoteEventQueueUrl: 'http://x/y' }],
])('a profile is refused: %s', async (error, fault) => {
  // The valid folder comes first, so a row with a `localPath` of its own replaces it.
  using sync = new TestFolderSync(aws.credentials);
  const reply = await sync.api.folderSyncSaveProfile(profileOf(folderOf(sync, 'other'), fault));
  // The whole reply is compared: the list still has the old profile alone, so the refused one was
  // not stored beside the error.
  expect(reply).toEqual({ profiles: [sync.profile], error });
});

// The link itself lies outside `data`, so the refusal shows that the check follows it to its
// target. The Region `auto`, which the table above sees refused, passes here because the
// connection has an endpoint of its own.
test('a link to a folder of the program is refused, and Regions are as the connection has them', async () => {
  using sync = new TestFolderSync(aws.credentials, aws.endpoint);
  symlinkSync(join(sync.home, 'data'), join(sync.home, 'link'));
  const save = (path: string, more = {}) => sync.api.folderSyncSaveProfile(profileOf(path, more));
  expect(await save(join(sync.home, 'link'))).toMatchObject({ error: /data of this app/ });
  expect(idsOf(await save(folderOf(sync, 'other'), { region: 'auto' }))).toEqual(['photos', 'new']);
});

// Tries the ways to a shared place in turn: saving an enabled profile, enabling one that was saved
// while off, and enabling two in the same moment.
test('two enabled profiles never share a place, whichever way the second one comes', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const { localPath } = sync.profile;
  const save = (more: object) =>
    sync.api.folderSyncSaveProfile(profileOf(folderOf(sync, 'other'), { name: 'Second', ...more }));
  expect(await save({ localPath })).toMatchObject({
    error:
      'Another enabled profile ("Photos") already syncs this folder. Disable it first or choose a different folder.',
  });
  // `copy/inside` lies below the prefix `copy` of `photos`. Another Region does not help, as the
  // bucket is the same.
  expect(await save({ s3Prefix: 'copy/inside', region: 'eu-west-1' })).toMatchObject({
    error:
      'This S3 prefix overlaps with enabled profile "Photos" (s3://photos/copy). Choose a non-nested prefix.',
  });
  // A disabled profile may have the folder of another, since `saveProfile` looks for overlaps just
  // for enabled ones. The check is made up for when it is switched on, in the next request.
  expect(await save({ localPath, enabled: false })).not.toHaveProperty('error');
  expect(await sync.api.folderSyncToggleEnabled('new', true)).toMatchObject({
    profiles: [{ enabled: true }, { enabled: false }],
    error: `Cannot enable: "Photos" already syncs ${localPath} (or a parent/child of your folder).`,
  });

  // The next two changes are asked for at once.
  await sync.api.folderSyncToggleEnabled('photos', false);
  // Both profiles are off now, so each could be enabled alone. The second request has to see what
  // the first has stored; if both looked before either stored, both would succeed.
  const replies = await Promise.all([
    sync.api.folderSyncToggleEnabled('photos', true),
    sync.api.folderSyncToggleEnabled('new', true),
  ]);
  expect(replies.map((reply) => 'error' in reply)).toEqual([false, true]);
});

test('an edit keeps what the program has noted meanwhile, and another place forgets what was synced', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // Taken before the run, this is the profile as a window that was opened earlier still has it.
  // Sending it back must not undo the `lastSyncAt` and the status that the run has noted since.
  const asOpened = sync.profile;
  sync.write({ a: 'a' });
  await sync.sync();
  const { lastSyncAt } = sync.profile;
  const reply = await sync.api.folderSyncSaveProfile({ ...asOpened, name: 'Renamed', excludePatterns: [] });
  expect(reply).toMatchObject({ profiles: [{ name: 'Renamed', lastSyncAt, lastSyncStatus: 'success' }] });
  // A new name leaves the place as it is, so the hash entry of `a` has to survive the edit.
  expect(sync.store.hashCaches.countHashEntries('photos')).toBe(1);
  // Lets a run that the edit may have started come to its end before the profile moves.
  await expect.poll(() => sync.engine.hasActiveSyncs()).toBe(false);

  // `a` has not changed on the disk. It gets to `moved/` because another prefix drops the hash
  // entries; with them it would count as sent already. The object at the old place stays.
  await sync.api.folderSyncSaveProfile({ ...sync.profile, s3Prefix: 'moved' });
  await expect.poll(objects).toMatchObject({ 'copy/a': 'a', 'moved/a': 'a' });
});

test('what has changed while a profile was off is sent as soon as it is on again', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await sync.sync();
  const { folderSyncToggleEnabled: enable, folderSyncToggleAutoSync: setAutoSync } = sync.api;
  // Each switch gets a file named after it, `enable` and then `setAutoSync`. The file is written
  // while the profile is off, so it is the switching on that has to find and send it.
  for (const [name, toggle] of Object.entries({ enable, setAutoSync })) {
    await toggle('photos', false);
    sync.write({ [name]: 'new' });
    await toggle('photos', true);
    await expect.poll(objects).toHaveProperty(`copy/${name}`);
  }
});

test('whether a profile pulls by itself has nothing to do with whether it syncs by itself', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // Stands in for the real pull, so that calls can be counted without anything being fetched.
  const pulls = vi.spyOn(sync.engine, 'pullProfile').mockResolvedValue({ ...emptyPull, ok: true });
  const set = sync.api.folderSyncSetAutoPull;
  const withInterval = { autoPullEnabled: true, autoPullIntervalMs: 45_000 };
  // The interval of 45,000.9 ms is stored as 45,000: the fraction is cut off, as rounding would
  // give 45,001.
  expect(await set('photos', true, 45_000.9)).toMatchObject({ profiles: [withInterval] });
  await expect.poll(() => pulls.mock.calls).toEqual([['photos', 'automatic']]);
  await sync.api.folderSyncToggleAutoSync('photos', false);
  // A second pull comes although automatic sync has just been switched off, so the one setting
  // does not silence the other.
  await expect.poll(() => pulls.mock.calls).toHaveLength(2);
  // Without an interval in the request the stored one stays, and is there when pulling is switched
  // on again.
  expect(await set('photos', false)).toMatchObject({
    profiles: [{ ...withInterval, autoPullEnabled: false }],
  });
  expect(await set('films', true)).toMatchObject({ error: 'Profile not found' });
});

test('somebody else sees and changes nothing of the first user, who finds all of it again', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const { api, profile } = sync;
  const conflict = {
    ...{ profileId: 'photos', relPath: 'a', localMd5: '', remoteMd5: null, remoteDeviceId: null },
    ...{ remoteLastModified: null, remoteEtag: null, detectedAt: 1, kind: 'multi-device' as const },
  };
  // Gives the other user something to find: without a recorded conflict, the empty lists below
  // would prove nothing.
  sync.store.conflicts.recordConflict(conflict);
  // Changes the name of the account and leaves the keys alone, so it is the name that has to keep
  // the two users apart.
  sync.accountName = 'you';
  const foreign = 'Profile does not belong to the current account';
  // Requests for everything answer with empty lists and no error, while those that name a profile
  // say that it belongs to somebody else. Either way the reply has nothing of the profile in it.
  expect(await api.folderSyncGetProfiles()).toEqual({ profiles: [] });
  expect(await api.folderSyncGetAllConflicts()).toEqual({ conflicts: [], counts: [] });
  expect(await api.folderSyncGetConflicts('photos')).toEqual({ conflicts: [], error: foreign });
  expect(await api.folderSyncGetSyncHistory('photos')).toEqual({ history: [], error: foreign });
  expect(await api.folderSyncDryRun('photos')).toMatchObject({ ok: false, filesToUpload: 0, error: foreign });
  expect(await api.folderSyncSyncNow('photos')).toEqual({ success: false, error: foreign });
  expect(await api.folderSyncExportReport('photos', 'csv')).toEqual({ ok: false, error: foreign });
  expect(await api.folderSyncDeleteProfile('photos')).toEqual({ profiles: [], error: foreign });
  // Sent with the id of the stored profile, this would be an edit of it. `saveProfile` compares
  // the owner before it stores, and has an error of its own for this case.
  expect(await api.folderSyncSaveProfile({ ...profile, enabled: false })).toEqual({
    profiles: [],
    error: 'Cannot overwrite a profile belonging to a different account',
  });

  // Without a sign-in the list is empty as well, but a change fails for want of credentials and
  // not because of the account.
  sync.signOut();
  expect(await api.folderSyncGetProfiles()).toEqual({ profiles: [] });
  expect(await api.folderSyncToggleEnabled('photos', false)).toEqual({
    profiles: [],
    error: 'No credentials available',
  });

  sync.accountName = 'work';
  sync.signIn(aws.credentials);
  // The profile equals the one taken at the start, so none of the refused requests has changed a
  // field of it.
  expect(await api.folderSyncGetProfiles()).toEqual({ profiles: [profile] });
  expect(await api.folderSyncGetAllConflicts()).toMatchObject({
    conflicts: [conflict],
    counts: [{ total: 1 }],
  });
});

test('a profile of AWS is nobody’s at another server with the same keys, but one of an earlier version may be', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // The connection now has two names, and `work`, that of the test account, is the second. This is
  // not enough to own a profile that has `firstRunConfirmed`.
  sync.identity.accountIdentifiers = () => ['here', 'work'];
  expect(await sync.api.folderSyncGetProfiles()).toEqual({ profiles: [] });
  // The missing `firstRunConfirmed` is the one difference to the profile before, and it marks a
  // profile of an earlier version. For such a one the second name is enough.
  const { firstRunConfirmed: _, ...earlier } = sync.profile;
  sync.store.profiles.saveProfile(earlier);
  expect(await sync.api.folderSyncGetProfiles()).toEqual({ profiles: [earlier] });
});

test('a sign-in of somebody else ends a run at once, and shows nothing of it', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // With notifications on, the empty list of notices at the end means that the run was kept quiet,
  // not that nobody wanted to hear of it.
  sync.store.profiles.updateProfile('photos', { notificationsEnabled: true });
  sync.write({ secret: 'a' });
  const held = Promise.withResolvers<void>();
  // Keeps the upload open, so that the sign-in falls into the middle of the run. The poll below
  // waits until the request has reached the server.
  aws.fault({ operation: 'PutObject', key: 'copy/secret' }, { delay: held.promise });
  const run = sync.sync();
  await expect.poll(() => aws.requests({ operation: 'PutObject', key: 'copy/secret' })).toHaveLength(1);
  // Drops the events from before the sign-in, which may well name the file. From here on neither
  // its name nor the id of the profile may appear.
  sync.events.length = 0;
  sync.accountName = 'you';
  sync.signIn({ accessKeyId: 'other', secretAccessKey: 'other' });
  expect(await sync.api.folderSyncGetSyncState()).toEqual({
    globalProgress: null,
    fileQueue: [],
    progress: [],
    pullProblems: [],
  });
  // The upload is still held at this point, so the run ends without waiting for the answer of the
  // server.
  expect(await run).toEqual({ lastSyncStatus: 'idle', lastSyncError: 'Sync cancelled' });
  held.resolve();
  expect(JSON.stringify(sync.events)).not.toMatch(/secret|photos/);
  expect(sync.notices).toEqual([]);
});

test('a logout waits five seconds at most for a drive that does not answer', async () => {
  // Just these two are faked: the five seconds pass at once, while work on files and the network
  // goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  using sync = new TestFolderSync(aws.credentials);
  // Work that never settles stands for a run that is stuck on a drive. The logout has to succeed
  // without it.
  void sync.engine.claim('photos', 'recovery', () => new Promise(() => {}));
  const outcome = vi.fn();
  void sync.logOut().then(outcome);
  await vi.advanceTimersByTimeAsync(5000);
  await vi.waitFor(
    () => expect(outcome).toHaveBeenCalledWith(expect.objectContaining({ success: true })),
    30_000,
  );
});

test('a profile is not stored for somebody who has signed in while it was looked at', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // `saveProfile` asks for the machine id after it has read the name of the account and before it
  // compares it again. Changing the account in here therefore falls exactly between the two.
  sync.services.getMachineId = async () => {
    sync.accountName = 'you';
    return 'this-computer';
  };
  expect(await sync.api.folderSyncSaveProfile(profileOf(folderOf(sync, 'other')))).toEqual({
    profiles: [],
    error: 'Somebody else has signed in meanwhile.',
  });
  // Asks the store itself: the reply lists no profile of another account, so it would look the
  // same if the new one had been stored.
  expect(sync.store.profiles.getProfiles()).toEqual([sync.profile]);
});

test('a program that has taken the place of the folder is not opened', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const opened: string[] = [];
  // Notes the paths instead of opening them, so the test can tell which requests got as far as the
  // system.
  Object.assign(sync.services.shell.system, { openPath: async (path: string) => void opened.push(path) });
  expect(await sync.api.folderSyncOpenLocalFolder('photos')).toEqual({ success: true });
  // A script now stands at the path of the folder. Opening it could start it, so it is not enough
  // that something exists there.
  rmSync(sync.folder, { recursive: true });
  writeFileSync(sync.folder, '#!/bin/sh');
  expect(await sync.api.folderSyncOpenLocalFolder('photos')).toEqual({
    success: false,
    error: 'The local sync folder no longer exists.',
  });
  // One entry: the first request, from when the path was still a folder.
  expect(opened).toEqual([sync.folder]);
});

test('a deleted profile leaves nothing but the files on both sides', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'a' });
  await sync.sync();
  expect(await sync.api.folderSyncDeleteProfile('photos')).toEqual({ profiles: [] });
  const { hashCaches, history } = sync.store;
  // Hash entries left behind would make a later profile with the same id take its files for sent.
  expect([hashCaches.countHashEntries('photos'), history.getSyncHistory('photos')]).toEqual([0, []]);
  expect(existsSync(join(sync.folder, 'a'))).toBe(true);
  expect(await objects()).toMatchObject({ 'copy/a': 'a' });
});

test('a report has what became of the files, and starts no formula', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.store.profiles.updateProfile('photos', { name: 'Photos (2027)!' });
  const { history } = sync.store;
  const run = history.recordSyncStart('photos');
  const file = { action: 'upload', status: 'error', bytes: 1 } as const;
  // Spreadsheets take a cell that begins with `=` or `-` for a formula, so the path and the error
  // message both try it.
  history.recordSyncFileResults(run, 'photos', [{ ...file, relPath: '=HYPERLINK("x")', errorMessage: '-1' }]);
  // No path has been chosen yet, which counts as a cancelled dialog: the reply is not ok, but has
  // no error either.
  expect(await sync.api.folderSyncExportReport('photos', 'csv')).toEqual({ ok: false, canceled: true });
  sync.chosen = join(sync.home, 'report');
  expect(await sync.api.folderSyncExportReport('photos', 'csv')).toEqual({ ok: true, path: sync.chosen });
  const [titles, ...rows] = readFileSync(sync.chosen, 'utf8').split('\n');
  expect(titles).toBe('"recordedAt","runId","path","action","status","bytes","error"');
  // An apostrophe is put before both texts, inside the quotes of the cell, and the quotes around
  // `x` are doubled.
  expect(rows).toEqual([
    expect.stringMatching(/^"20.*Z","1","'=HYPERLINK\(""x""\)","upload","error","1","'-1"$/),
  ]);
  // Writes over the table, as `chosen` is still the same path. In JSON the file name stays as it
  // is, without an apostrophe.
  await sync.api.folderSyncExportReport('photos', 'json');
  expect(JSON.parse(readFileSync(sync.chosen, 'utf8'))).toMatchObject({
    profile: { id: 'photos' },
    history: [{ id: run }],
    files: [{ relPath: '=HYPERLINK("x")' }],
    conflicts: [],
  });
});
