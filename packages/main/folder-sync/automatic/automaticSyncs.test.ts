/*
 * Drives automatic runs with a faked clock and reads what they did from the log of a test helper.
 * Files on disk and microtasks stay real, so tests that depend on them poll, while those about the
 * pace move the clock by hand. The helper is made anew for each test once the clock is faked, so
 * that its timers follow that clock, and is disposed of before the real timers return.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TestAutomaticSyncs } from './testAutomaticSyncs.ts';

const second = 1000;
const minute = 60 * second;
const run = 'automatic run of photos';

let syncs: TestAutomaticSyncs;
beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  // Noon by local time. The test of a profile's hours counts on the ten hours from here to 22:00.
  vi.setSystemTime(new Date(2026, 0, 2, 12));
  syncs = new TestAutomaticSyncs();
});
afterEach(() => {
  syncs[Symbol.dispose]();
  vi.useRealTimers();
});

function arm(fields: Partial<FolderSyncProfile> = {}): FolderSyncProfile {
  const profile = syncs.add('photos', fields);
  syncs.automatic.arm(profile);
  return profile;
}

/** After how many minutes each run began, in so many minutes. */
function runsWithin(minutes: number): number[] {
  // Empties the log, so that an earlier run is not counted for the first minute.
  syncs.takeLog();
  // The filter itself moves the clock, one minute for each number. The numbers thus count from
  // this call and not from when the profile was armed.
  return Array.from({ length: minutes }, (_, index) => index + 1).filter(() => {
    vi.advanceTimersByTime(minute);
    return syncs.takeLog().includes(run);
  });
}

/** The computer sleeps for an hour, and the program finds out. */
async function sleepAndWake(): Promise<void> {
  // Setting the date fires no timer, so the hour goes by unnoticed as in a sleep. The timers then
  // go on in the async form, which lets awaited stops finish in between.
  vi.setSystemTime(Date.now() + 60 * minute);
  await vi.advanceTimersByTimeAsync(2 * second);
}

test('a saved file is synced at once', async () => {
  const { localPath } = arm();
  syncs.automatic.begin('photos');
  syncs.takeLog();
  // One timer more than this means that a change was seen and its run is waiting. Until then the
  // file is written again, as an earlier write may have come before the watching began.
  const quietTimers = vi.getTimerCount();
  const saveAndWait = () => {
    // The file is seen as soon as the folder is watched.
    if (vi.getTimerCount() === quietTimers) writeFileSync(join(localPath, 'new'), '');
    else vi.advanceTimersByTime(second);
    return syncs.log;
  };
  const isSeen = () => {
    saveAndWait();
    return syncs.automatic.getUncheckedProfileIds();
  };
  await expect.poll(isSeen, { interval: 5 }).toEqual(['photos']);
  await expect.poll(saveAndWait, { interval: 5 }).toEqual([run]);
  expect(syncs.automatic.getUncheckedProfileIds()).toEqual([]);
});

test('a folder is looked through now and then, soon after a failure, and less and less often while that or a wait for the user lasts', () => {
  arm();
  expect(runsWithin(12)).toEqual([1, 6, 11]);
  syncs.status = 'error';
  // The last good run was at minute 11 of the 12 before, so the next is due at minute 4 here. It
  // fails, and the pauses double from there: 1, 2, 4, 8 and 16 minutes, then 30 as the longest in
  // place of 32.
  expect(runsWithin(90)).toEqual([4, 5, 7, 11, 19, 35, 65]);
  syncs.status = 'needs-confirmation';
  // The pause of 30 minutes after the last failure runs out at minute 5. Waiting for the user then
  // starts with 5 minutes and doubles to 10 and 20; the next run would come only after these 60
  // minutes.
  expect(runsWithin(60)).toEqual([5, 10, 20, 40]);
  syncs.status = 'success';
  // A good run shortens only the pause that follows it. The 30 minutes that began at minute 40 of
  // the last 60 still have 10 to go.
  expect(runsWithin(30)).toEqual([10, 15, 20, 25, 30]);
});

test('what is due outside of the hours of a profile follows when they begin', () => {
  arm({ transferWindowStartHour: 22, transferWindowEndHour: 6 });
  // There are 600 minutes from noon to 22:00. The looks in the first 599 find the hours closed,
  // and the one at 22:00 itself finds them open.
  expect(runsWithin(10 * 60 - 1)).toEqual([]);
  expect(runsWithin(1)).toEqual([1]);
});

test('folders are looked through after a sleep, and a run that was under way begins anew', async () => {
  arm();
  syncs.automatic.begin('photos');
  syncs.takeLog();
  await sleepAndWake();
  expect(syncs.takeLog()).toEqual([run]);
  syncs.isPending = true;
  await sleepAndWake();
  // The stop is awaited before the folders are looked through, so the pause comes first in the
  // log.
  expect(syncs.takeLog()).toEqual(['pause photos', run]);
});

test('the program knows whether any folder syncs by itself', async () => {
  const profile = arm();
  // The status is told in a microtask, after `arm` has returned, so it is polled for.
  await expect.poll(() => syncs.hasAutoSync).toBe(true);
  const change = (fields: Partial<FolderSyncProfile>) =>
    syncs.automatic.arm(syncs.store.profiles.updateProfile(profile.id, fields)!);
  change({ autoSync: false });
  await expect.poll(() => syncs.hasAutoSync).toBe(false);
  change({ autoSync: true });
  await expect.poll(() => syncs.hasAutoSync).toBe(true);
  await syncs.work.release();
  expect(syncs.hasAutoSync).toBe(false);
});

test.for<[string, Partial<FolderSyncProfile>]>([
  ['whose first run was never confirmed', { firstRunConfirmed: false }],
  ['that is switched off', { enabled: false }],
  ['that runs only when asked', { autoSync: false }],
  ['of somebody else', { accountIdentifier: 'you' }],
  ['that an earlier version has named', { accountIdentifier: 'formerly me' }],
])('a profile %s stays still, also after an edit, a sleep or a sign-in', async ([, fields]) => {
  // Armed with a valid record first, so that the second call has to take back a watch that is
  // already set.
  const profile = arm();
  syncs.automatic.arm(syncs.store.profiles.updateProfile(profile.id, fields)!);
  syncs.automatic.begin('photos');
  await sleepAndWake();
  expect(runsWithin(10)).toEqual([]);
  syncs.work.resume({ email: null });
  expect(runsWithin(10)).toEqual([]);
});

test('a read-only profile stays still until it may be written to', async () => {
  syncs.setReadOnly(true);
  arm();
  await sleepAndWake();
  expect(runsWithin(10)).toEqual([]);
  syncs.setReadOnly(false);
  // A profile without a last run is due at the next look. The one after that comes too soon, so
  // the second minute stays empty.
  expect(runsWithin(2)).toEqual([1]);
});

test('a folder that cannot be watched is tried three times more, and then looked through instead', () => {
  const profile = arm();
  const fail = (message: string, code?: string) =>
    syncs.threads.at(-1)!.emit('message', { type: 'failed', profileId: 'photos', message, code });
  const pollingMode = (...profileIds: string[]) =>
    `onFolderSyncPollingMode ${JSON.stringify({ profileIds })}`;
  const restarts = vi.spyOn(syncs.threads[0]!, 'postMessage');
  // The first three failures are each answered within ten seconds by a new message to the same
  // thread. The fourth, after the loop, brings polling mode.
  for (let failures = 1; failures <= 3; failures++) {
    fail('Broken.');
    expect(syncs.automatic.getUncheckedProfileIds()).toEqual(['photos']);
    vi.advanceTimersByTime(10 * second);
    expect(restarts).toHaveBeenCalledTimes(failures);
    expect(syncs.automatic.getUncheckedProfileIds()).toEqual([]);
  }
  // What has changed meanwhile was not seen.
  expect(syncs.takeLog()).toEqual([run, run, run]);

  fail('Broken.');
  expect(syncs.takeLog()).toEqual([
    pollingMode('photos'),
    'photos: File watcher kept failing (Broken.) — switched to polling mode (every 300s).',
  ]);
  expect(syncs.automatic.getPollingModeProfileIds()).toEqual(['photos']);
  // The loop took 30 seconds, so looks fall in the middle of these minutes. Five minutes after its
  // last run the look at 5:00 since arming has passed, and the one at 6:00 lies in minute 6.
  expect(runsWithin(12)).toEqual([6, 11]);

  syncs.automatic.arm(profile);
  expect(syncs.takeLog()).toEqual([pollingMode()]);
  // With this code a single failure is enough for polling mode, without the three tries.
  fail('Too many.', 'ENOSPC');
  expect(syncs.takeLog()).toEqual([
    pollingMode('photos'),
    'photos: File watcher hit ENOSPC limit — consider increasing fs.inotify.max_user_watches — switched to polling mode (every 300s).',
  ]);

  // Watching is tried again with each look, quietly, until a change is seen.
  restarts.mockClear();
  expect(runsWithin(5)).toHaveLength(1);
  expect(restarts).toHaveBeenCalledWith(expect.objectContaining({ type: 'watch' }));
  fail('Too many.', 'ENOSPC');
  expect(syncs.takeLog()).toEqual([]);
  syncs.threads[0]!.emit('message', { type: 'changed', profileId: 'photos' });
  expect(syncs.takeLog()).toEqual([pollingMode(), run]);
});

test('when the thread that watches has ended, another one goes on', () => {
  arm();
  syncs.threads[0]!.emit('error', new Error('Out of memory.'));
  vi.advanceTimersByTime(10 * second);
  expect(syncs.threads).toHaveLength(2);
});
