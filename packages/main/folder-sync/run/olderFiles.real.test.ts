/*
 * Runs a folder sync against a test S3 service to check that a file from an earlier state does not
 * replace newer text in the bucket unasked. Each accident starts from a profile whose "text" was
 * sent as "older" and then as "newer", and hands on the program that continues. The shared test
 * expects a conflict and an untouched object until the user's choice is applied. The other tests
 * cover what must pass without a conflict: uploads whose note was lost, deletions that begin to be
 * mirrored, and exclusions.
 */
import { cpSync, readFileSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { resolve } from '../conflicts/testConflicts.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects } = testBucket(aws);
const lastWeek = new Date(Date.now() - 7 * 24 * 3_600_000);
const inStep = { lastSyncStatus: 'success', lastSyncError: null };
/**
 * A run that leaves a conflict still ends as a success, and only the error text tells it from one
 * in step. The number is compared too, so a second file in conflict would fail a test.
 */
const inConflict = { lastSyncStatus: 'success', lastSyncError: '1 file(s) in conflict (waiting on user)' };

/** A computer on which "text" was written twice, and each time synced. */
async function startWithNewer(profile = {}): Promise<TestFolderSync> {
  const sync = new TestFolderSync(aws.credentials);
  onTestFinished(() => sync[Symbol.dispose]());
  sync.store.profiles.updateProfile('photos', profile);
  sync.write({ text: 'older', kept: 'kept' });
  await sync.sync();
  sync.write({ text: 'newer' });
  expect(await sync.sync()).toEqual(inStep);
  return sync;
}

/** Brings a file back with its old time, as backups do. */
function bringBack(sync: TestFolderSync, files: Record<string, string>): void {
  sync.write(files);
  for (const name of Object.keys(files)) utimesSync(`${sync.folder}/${name}`, lastWeek, lastWeek);
}

/** Edits the profile in its form, and waits for the run that follows. */
async function editProfile(sync: TestFolderSync, changes: Partial<FolderSyncProfile>): Promise<void> {
  const edited = { ...sync.profile, autoSync: false, ...changes };
  expect(await sync.api.folderSyncSaveProfile(edited)).not.toHaveProperty('error');
  await expect.poll(() => sync.engine.isPending('photos')).toBe(false);
}

/** Ends the program, and starts it with all that it has written, but no object, as that was when `save` was called. */
function programSetBack(sync: TestFolderSync) {
  const data = `${sync.home}/data`;
  const saved = `${sync.home}/saved data`;
  const marker = `${sync.folder}/.mirelo-sync`;
  // Filled by `save`, which therefore has to be called before `startAgain`. The marker lies in the
  // synced folder and not in the program's data, so it is saved and put back separately.
  let mark: Buffer;
  return {
    save() {
      cpSync(data, saved, { recursive: true });
      mark = readFileSync(marker);
    },
    startAgain() {
      // The store is closed before its files are replaced. The bucket and the folder's other files
      // stay as they are, so the restored notes can be older than both.
      sync.store.close();
      rmSync(data, { recursive: true });
      renameSync(saved, data);
      writeFileSync(marker, mark);
      // The same home leads to the restored data. `startWithNewer` has already registered the
      // disposal of the first program, which therefore still happens after its store was closed
      // here.
      const again = new TestFolderSync(aws.credentials, undefined, { home: sync.home });
      onTestFinished(() => again[Symbol.dispose]());
      return again;
    },
  };
}

const keepsDeleted = { deleteRemoteOnLocalDelete: false };
/** Each accident brings something else to the place of a newer text, and answers the program that goes on. */
const accidents: Record<string, () => Promise<TestFolderSync>> = {
  async 'a backup is put back while the program runs'() {
    const sync = await startWithNewer();
    bringBack(sync, { text: 'older' });
    return sync;
  },
  async 'a folder that was deleted by mistake comes back from a backup'() {
    const sync = await startWithNewer(keepsDeleted);
    rmSync(`${sync.folder}/text`);
    expect(await sync.sync()).toEqual(inStep);
    bringBack(sync, { text: 'older' });
    return sync;
  },
  async 'a camera uses a name again'() {
    const sync = await startWithNewer(keepsDeleted);
    rmSync(`${sync.folder}/text`);
    // What is gone is noted at once, also by a run that comes to no good end.
    const allow = aws.fault({ operation: 'PutObject' }, { status: 403, code: 'AccessDenied' });
    sync.write({ other: 'other' });
    expect(await sync.sync()).toMatchObject({ lastSyncStatus: 'error' });
    allow();
    sync.write({ text: 'another picture' });
    return sync;
  },
  async 'a restored folder fills only after its first run'() {
    const sync = await startWithNewer();
    renameSync(sync.folder, `${sync.home}/broken`);
    // Only "kept" is back in the new folder. The next run must not take the absence of "text" for
    // a deletion, or the newest text would be gone before any conflict could arise.
    bringBack(sync, { kept: 'kept' });
    expect(await sync.sync()).toEqual(inStep);
    bringBack(sync, { text: 'older' });
    return sync;
  },
  async 'the first run after a restored backup is cancelled'() {
    const sync = await startWithNewer();
    renameSync(sync.folder, `${sync.home}/broken`);
    bringBack(sync, { text: 'older', kept: 'kept' });
    const stop = () => void sync.engine.stopSync('photos', 'cancel');
    aws.fault({ operation: 'HeadObject' }, { times: 1, meanwhile: stop });
    expect(await sync.sync()).toMatchObject({ lastSyncError: 'Sync cancelled' });
    return sync;
  },
  async 'files are excluded while the conflicts of a backup wait'() {
    const sync = await startWithNewer();
    bringBack(sync, { text: 'older' });
    expect(await sync.sync()).toEqual(inConflict);
    await editProfile(sync, { excludePatterns: ['*.log'] });
    expect(sync.store.conflicts.listConflictsForProfile('photos')).toMatchObject([{ relPath: 'text' }]);
    return sync;
  },
  async 'the whole computer is set back'() {
    const sync = await startWithNewer();
    const computer = programSetBack(sync);
    // The saved notes know "newer", the bucket then moves on to "newest", and the edit after the
    // restart builds on "newer". Sending it would lose "newest".
    computer.save();
    sync.write({ text: 'newest' });
    await sync.sync();
    const again = computer.startAgain();
    again.write({ text: 'newer, edited' });
    return again;
  },
};

test.each(Object.keys(accidents))('the newest text stays in the bucket when %s', async (accident) => {
  const sync = await accidents[accident]!();
  const { 'copy/text': newest } = await objects();
  // The second round shows that the first has not noted the local text as in step, which would let
  // a later run send it or drop the conflict.
  for (const _run of [1, 2]) {
    expect(await sync.sync()).toEqual(inConflict);
    expect(await objects()).toMatchObject({ 'copy/text': newest });
    // What a pull finds is still to be decided, too.
    await sync.engine.pullProfile('photos', 'asked');
    expect(sync.store.conflicts.listConflictsForProfile('photos')).toMatchObject([{ relPath: 'text' }]);
  }
  expect(await resolve(sync, 'remote', 'text')).toEqual({ ok: true });
  expect(await sync.sync()).toEqual(inStep);
  expect(sync.read()).toMatchObject({ text: newest });
});

test.each(['push', 'pull'])(
  'a program that is ended between an upload and its note knows its object again: the next %s finds no conflict',
  async (next) => {
    const sync = await startWithNewer();
    const computer = programSetBack(sync);
    sync.write({ text: 'sent', new: 'sent, too' });
    // The data is copied while "text" is being sent, so the copy has no note of that upload
    // although the object arrives.
    aws.fault({ operation: 'PutObject', key: 'copy/text' }, { times: 1, meanwhile: computer.save });
    await sync.sync();
    expect(await objects()).toMatchObject({ 'copy/text': 'sent', 'copy/new': 'sent, too' });
    const again = computer.startAgain();
    // For "text" the restored notes now know "newer", the bucket holds "sent" and the folder
    // "edited". Three different texts would look like another device's change if the program did
    // not recognise its own object.
    again.write({ text: 'edited', new: 'newer' });
    if (next === 'pull') await again.engine.pullProfile('photos', 'asked');
    expect(again.store.conflicts.listConflictsForProfile('photos')).toEqual([]);
    expect(await again.sync()).toEqual(inStep);
    expect(await objects()).toMatchObject({ 'copy/text': 'edited', 'copy/new': 'newer' });
  },
);

test('a file that is written as it was before goes over what was sent without a note', async () => {
  const sync = await startWithNewer();
  const computer = programSetBack(sync);
  sync.write({ text: 'sent' });
  aws.fault('PutObject', { times: 1, meanwhile: computer.save });
  await sync.sync();
  const again = computer.startAgain();
  // By the restored notes "text" is unchanged, as they know "newer", yet the bucket holds "sent".
  // A run that relied on the notes alone would send nothing.
  again.write({ text: 'newer' });
  expect(await again.sync()).toEqual(inStep);
  expect(await objects()).toMatchObject({ 'copy/text': 'newer' });
});

test('only what is deleted after deletions are mirrored goes from the bucket', async () => {
  const sync = await startWithNewer(keepsDeleted);
  sync.write({ 'deleted later': 'later' });
  await sync.sync();
  // Removed while deletions are not mirrored yet, and with no sync before the edit. The object has
  // to outlast the change of the setting, unlike that of "deleted later".
  rmSync(`${sync.folder}/text`);
  await editProfile(sync, { deleteRemoteOnLocalDelete: true });
  rmSync(`${sync.folder}/deleted later`);
  expect(await sync.sync()).toEqual(inStep);
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/kept', 'copy/text']);
});

test('a file that is excluded keeps its object, and others their uploads', async () => {
  const sync = await startWithNewer();
  sync.write({ text: 'edited, not sent yet' });
  // The file "kept" is still in the folder but no longer part of the sync, which must not pass for
  // a deletion. Nor may the run after the edit note the new "text" as sent without sending it.
  await editProfile(sync, { excludePatterns: ['kept'] });
  expect(await sync.sync()).toEqual(inStep);
  expect(await objects()).toEqual({ 'copy/': '', 'copy/kept': 'kept', 'copy/text': 'edited, not sent yet' });
});
