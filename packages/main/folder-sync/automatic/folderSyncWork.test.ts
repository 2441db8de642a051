/*
 * Takes the background side of folder syncs through sign-in, logout and the end of the program, on
 * a faked clock. The tests add profiles to a fresh harness, let resume, stop or suspend act on
 * them, and compare the log of what was begun or ended. Taking the log also empties it, so a check
 * sees only what came since the log was last taken.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import { TestAutomaticSyncs } from './testAutomaticSyncs.ts';

let syncs: TestAutomaticSyncs;
beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  syncs = new TestAutomaticSyncs();
});
afterEach(() => {
  syncs[Symbol.dispose]();
  vi.useRealTimers();
});

/** Leaves a large file half sent. */
const leaveUpload = (profileId: string) =>
  syncs.store.pendingUploads.addPendingUpload({
    profileId,
    relPath: 'film',
    uploadId: '1',
    bucket: 'photos',
    s3Key: 'film',
    region: 'us-east-1',
    totalBytes: 1,
    createdAt: '2026-01-02T03:04:05.678Z',
  } satisfies PendingUploadEntry);

test('a sign-in takes up what is his, and waits for no upload', async () => {
  for (const id of ['photos', 'films', 'manual', 'off', 'theirs']) {
    syncs.add(id, {
      autoSync: id !== 'manual',
      enabled: id !== 'off',
      accountIdentifier: id === 'theirs' ? 'you' : 'me',
      lastSyncStatus: id === 'films' || id === 'theirs' ? 'syncing' : 'success',
    });
  }
  // Only photos has nothing left over. The upload of films gets no recovery of its own, because
  // its automatic run goes on with it, and that of theirs stays untouched, as it belongs to
  // another account.
  await Promise.all(['films', 'manual', 'off', 'theirs'].map(leaveUpload));
  const runId = syncs.store.history.recordSyncStart('films');

  syncs.work.resume({ email: null });
  await vi.advanceTimersByTimeAsync(0);
  expect(syncs.takeLog().sort()).toEqual([
    'automatic run of films',
    'automatic run of photos',
    'drain',
    'recovery of manual',
    'recovery of off',
  ]);
  expect(syncs.work.listOwned()).toEqual([{ owner: {}, kind: 'syncedFolders', count: 1 }]);
  const interrupted = { lastSyncStatus: 'error', lastSyncError: 'Interrupted by app restart' };
  expect(syncs.store.profiles.getProfile('films')).toMatchObject(interrupted);
  // The stale mark goes from every profile, whoever owns it, since no run outlives the program.
  expect(syncs.store.profiles.getProfile('theirs')).toMatchObject(interrupted);
  expect(syncs.store.history.getSyncHistory('films')).toMatchObject([{ id: runId, status: 'error' }]);
  expect(syncs.work.describeWork()).toEqual({ phrase: 'folder syncs', rank: 3 });

  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(syncs.takeLog()).toContain('drain');
});

test('an interrupted upload waits for the hours of its profile', async () => {
  vi.setSystemTime(new Date(2027, 0, 2, 12));
  // At noon the window is still an hour off, so resume sets a timer of 3,600,000 ms instead of
  // claiming the profile.
  syncs.add('manual', { autoSync: false, transferWindowStartHour: 13, transferWindowEndHour: 14 });
  await leaveUpload('manual');
  syncs.work.resume({ email: null });
  expect(syncs.takeLog()).not.toContain('recovery of manual');
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  expect(syncs.takeLog()).toContain('recovery of manual');
});

test('nothing goes on after a logout', async () => {
  syncs.add('photos');
  syncs.add('manual', { autoSync: false });
  await leaveUpload('manual');
  syncs.work.resume({ email: null });
  expect(syncs.work.isActive()).toBe(true);
  syncs.takeLog();
  await syncs.work.stop();
  // An hour would hold twelve drains at five minutes each, so an interval that stop had left
  // running would show in the log.
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  expect(syncs.takeLog()).toEqual(['cancel all']);
  expect(syncs.work.isActive()).toBe(false);
});

test('the program asks before it ends while something is sent, and then only pauses it', async () => {
  expect(syncs.work.describeWork()).toBeUndefined();
  syncs.isSending = true;
  expect(syncs.work.describeWork()).toMatchObject({ phrase: 'folder syncs' });
  await syncs.work.suspend();
  expect(syncs.takeLog()).toEqual(['pause all']);
});
