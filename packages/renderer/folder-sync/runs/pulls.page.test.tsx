/*
 * Runs the folder sync window in a browser against a sample state and mocked calls, to check pulls
 * from the button to the card. `startSampleSync` renews the state before each test, and `tell`
 * sends the events that a running sync would send. The first two tests cover pulls of an existing
 * profile, the others those that come with a new one. Where the order matters, a test holds the
 * pull's promise open and looks at the window before and after it ends.
 */
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PullResult } from '@corvane/bridge/folder-sync/runs.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answerApi, expectAccessible, holdTime, review } from '../../testing/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { type SampleSync, sampleProfile } from '../sampleSync.ts';
import { button, card, dialog, field, showFolderSync, startSampleSync, tell } from '../testWindow.tsx';

/**
 * The counts agree with each other: 3 downloaded and 1 skipped make the 4 remote files.
 */
const pulled: PullResult = {
  ...{ ok: true, downloaded: 3, skipped: 1, conflicts: 0, failed: 0 },
  ...{ totalRemote: 4, bytesDownloaded: 9, sample: [] },
};
const preview = page.getByRole('dialog', { name: 'First sync preview' });
/**
 * Progress before anything is counted. With 0 of 0 files, totalUnderWay finds nothing under way.
 */
const looking = { filesTotal: 0, filesDone: 0, bytesTotal: 0, bytesDone: 0, currentFile: null };
const run = { profileId: 'Notes', phase: 'downloading', ...looking } as const;

let sync: SampleSync;
const pull = vi.fn<(id: string, paths?: string[]) => Promise<PullResult>>();
/**
 * Puts the saved profile in place of all others, so "Notes" is gone after a save. `sync` is read
 * at the time of the call and is thus the state of the current test.
 */
const save = vi.fn(async (profile: FolderSyncProfile) => {
  sync.profiles = [profile];
  return { profiles: sync.profiles };
});

/** Makes a profile that begins in this way. */
async function createProfile(mode: string): Promise<void> {
  // No name is typed in. The tests find the new card as "Trip", like the last part of the folder.
  await showFolderSync({ bucket: 'photos', prefix: 'trip/' });
  await field('Local Folder').fill('/home/ana/Trip');
  await dialog.getByRole('radio', { name: mode }).click();
  await button('Create Profile').click();
}

// mockReset also drops answers that an earlier test queued but didn't use up, so it has to come
// before the default answer.
beforeEach(() => {
  sync = startSampleSync();
  sync.profiles = [sampleProfile('Notes')];
  pull.mockReset().mockResolvedValue(pulled);
  answerApi({ folderSyncPullFromS3: pull });
});

test('a pull brings all or some paths, and tells what came of it', async () => {
  await showFolderSync();
  // The first question is answered with no, so the first click must not lead to a pull.
  review.mockResolvedValueOnce(false);
  await button('Pull Notes from S3').click();
  // Waiting for the button gives the refused pull time to end; otherwise the check that nothing
  // was called could pass too early.
  await expect.element(button('Pull Notes from S3')).toBeEnabled();
  expect(pull).not.toHaveBeenCalled();
  await button('Pull Notes from S3').click();
  // Title and text run together because the text content has no space between the two elements.
  await expect.element(card('Notes')).toHaveTextContent('Pull completeDownloaded 3, skipped 1, conflicts 0.');
  expect(pull.mock.lastCall).toEqual(['Notes', undefined]);
  // Dated a millisecond ahead, so that it is later than the pull that has just ended.
  const conflict: SyncConflict = {
    ...{ profileId: 'Notes', relPath: 'a.txt', localMd5: '1', remoteMd5: '2', kind: 'multi-device' as const },
    ...{ remoteDeviceId: 'laptop', remoteLastModified: 0, remoteEtag: '"2"', detectedAt: Date.now() + 1 },
  };
  // The event carries only the profiles, so the conflict has to be in the sample state before it
  // is told.
  sync.conflicts = [conflict];
  tell('ProfilesChanged', sync.profiles);
  await expect.element(card('Notes')).toHaveTextContent('1 conflict');
  await expect.element(card('Notes')).not.toHaveTextContent('Pull complete');
  sync.conflicts = [];

  // `ok` stays true here: files that failed make a pull incomplete, while `ok: false` with an
  // error, further down, makes it a failed one.
  pull.mockResolvedValueOnce({ ...pulled, failed: 2 });
  await button('Pull some paths of Notes').click();
  const form = page.getByRole('dialog', { name: 'Pull some paths of Notes' });
  await form.getByRole('textbox').fill(' docs/,\n, a b.txt ');
  await expectAccessible(form.element());
  await form.getByRole('button', { name: 'Pull these' }).click();
  await expect.element(card('Notes')).toHaveTextContent('Pull completed with failures');
  // The input splits at its commas into " docs/", a lone line break and " a b.txt ". Each is
  // trimmed and the empty one falls away, but the space within a name stays.
  expect(pull.mock.lastCall).toEqual(['Notes', ['docs/', 'a b.txt']]);

  pull.mockResolvedValueOnce({ ...pulled, ok: false, error: 'The folder is gone.' });
  await button('Pull Notes from S3').click();
  await expect.element(card('Notes').getByRole('alert')).toHaveTextContent('Pull failedThe folder is gone.');
});

test('a pull is shown while it runs, and what it could not bring until the next one', async () => {
  // With time held, the two seconds that SyncStatusHost waits before it shows the strip can be
  // passed at once.
  holdTime();
  const cancel = vi.fn(async () => ({ success: true as const }));
  answerApi({ folderSyncCancelSync: cancel });
  await showFolderSync();
  await expect.element(card('Notes')).toHaveTextContent('Synced');
  tell('Progress', run);
  await expect.element(card('Notes')).toHaveTextContent('Looking for changes in S3…');
  tell('Progress', {
    ...run,
    filesTotal: 4,
    filesDone: 1,
    bytesTotal: 8,
    bytesDone: 2,
    currentFile: 'b.txt',
  });
  await expect.element(card('Notes')).toHaveTextContent('Downloading 1/4— b.txt');
  // The wait begins only with the second progress, as 0 of 0 files counts as nothing under way and
  // 1 of 4 does not.
  await vi.advanceTimersByTimeAsync(2000);
  // The open dialog hides the rest of the page from assistive technology, so the strip is found by
  // its role only with includeHidden.
  const strip = page.getByRole('region', { name: 'Folder sync', includeHidden: true });
  await expect.element(strip).toHaveTextContent('Syncing 1 of 4 files (2 B / 8 B)');
  await button('Cancel sync for Notes').click();
  expect(cancel).toHaveBeenCalledExactlyOnceWith('Notes');

  tell('PullProblems', { profileId: 'Notes', problems: ['c.txt: Access denied'] });
  tell('Progress', { ...run, phase: 'done' });
  // The pattern is anchored because the label follows the name directly, which proves that
  // "Incomplete" is the badge and not some other text of the card.
  await expect.element(card('Notes')).toHaveTextContent(/^NotesIncomplete.*c.txt: Access denied/);
  await expect.element(strip).not.toBeInTheDocument();
  // An upload does not mend it.
  tell('Progress', { ...run, phase: 'scanning' });
  tell('Progress', { ...run, phase: 'done' });
  await expect.element(card('Notes')).toHaveTextContent(/^NotesIncomplete/);
  // Only an empty list takes the problems away; the runs that ended before it left them as they
  // were.
  tell('PullProblems', { profileId: 'Notes', problems: [] });
  await expect.element(card('Notes')).toHaveTextContent(/^NotesSynced/);
  expect(dialog.getByText('Access denied').query()).toBeNull();
});

// Each row gives the mode, how many pulls it starts and whether the preview follows. Only "Safe
// merge" does both, one after the other.
test.each([
  ['Push local', 0, true],
  ['Pull S3', 1, false],
  ['Safe merge', 1, true],
])('"%s" pulls first or not, and uploads nothing before the preview', async (mode, pullCount, hasPreview) => {
  sync.dryRun = { filesToUpload: 1 };
  const start = vi.fn(async () => ({ success: true as const }));
  answerApi({ folderSyncSaveProfile: save, folderSyncSyncNow: start });
  // The pull stays unfinished until the test resolves it, which leaves room to check that no
  // preview opens in the meantime.
  const ended = Promise.withResolvers<PullResult>();
  pull.mockReturnValue(ended.promise);
  await createProfile(mode);
  await expect.poll(() => pull.mock.calls.length).toBe(pullCount);
  if (pullCount > 0) expect(preview.query()).toBeNull();
  ended.resolve(pulled);
  if (hasPreview) await expect.element(preview).toBeVisible();
  else {
    // The result is awaited first, so that the missing preview is checked after the pull has been
    // dealt with.
    await expect.element(dialog.getByText('Pull complete')).toBeVisible();
    expect(preview.query()).toBeNull();
  }
  expect(start).not.toHaveBeenCalled();
});

test('whoever closes the dialog during the first pull is asked nothing after it', async () => {
  // Wraps the sample's own dry run, which keeps its answer and lets the calls be counted.
  const look = vi.fn(sync.api.folderSyncDryRun!);
  answerApi({ folderSyncSaveProfile: save, folderSyncDryRun: look });
  const ended = Promise.withResolvers<PullResult>();
  pull.mockReturnValue(ended.promise);
  await createProfile('Safe merge');
  await expect.poll(() => pull.mock.calls.length).toBe(1);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  ended.resolve(pulled);
  // The dry run still takes place after the dialog is closed. Waiting for it makes sure that the
  // steps after the pull have been reached before the window is opened again.
  await expect.poll(() => look.mock.calls.length).toBe(1);
  sendWindowEvent('mirelo:open-folder-sync');
  await expect.element(card('Trip')).toHaveTextContent('Not started');
  // Counts over the whole test, so one more question after the pull would make it two.
  expect(review).toHaveBeenCalledOnce();
});

test('a merge whose pull fails uploads nothing, and the settings of pulls are saved', async () => {
  pull.mockResolvedValue({ ...pulled, ok: false, error: 'Access denied' });
  const look = vi.fn(sync.api.folderSyncDryRun!);
  answerApi({ folderSyncSaveProfile: save, folderSyncDryRun: look });
  await showFolderSync({ bucket: 'photos', prefix: 'trip/' });
  await field('Local Folder').fill('/home/ana/Trip');
  await dialog.getByRole('radio', { name: 'Safe merge' }).click();
  await dialog.getByRole('button', { name: /^Safety/ }).click();
  await dialog.getByRole('checkbox', { name: 'Scheduled S3 → local pull' }).click();
  await field('Pull interval (minutes)').fill('2.5');
  await field('Download limit (MiB/s, blank = unlimited)').fill('-1');
  await expectAccessible(dialog.element());
  await button('Create Profile').click();
  // A negative limit is refused with a message, and the form stays open for the value to be
  // mended.
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Download limit must be a positive number');
  await field('Download limit (MiB/s, blank = unlimited)').fill('0.25');
  await button('Create Profile').click();
  await expect.element(card('Trip').getByRole('alert')).toHaveTextContent('Pull failedAccess denied');
  // The profile is saved although its first pull fails, but the merge stops there and never gets
  // to the dry run.
  expect(look).not.toHaveBeenCalled();
  // The form's units are converted on saving: 2.5 minutes are 150,000 ms, and 0.25 MiB/s is 0.25 ×
  // 1,048,576 = 262,144 bytes per second.
  expect(save.mock.lastCall![0]).toMatchObject({
    initialSyncMode: 'merge',
    autoPullEnabled: true,
    autoPullIntervalMs: 150_000,
    downloadBandwidthLimitBps: 262_144,
    remoteDeletePolicy: 'review',
    remoteEventQueueUrl: '',
  });
});
