/*
 * Runs the folder sync window in a browser against a sample sync whose profiles, conflicts, plans
 * and progress each test sets by hand. A test changes the fields of `sync`, opens the window, acts
 * as a user would and checks what the window shows or which API calls it made. Changes made while
 * the window is open show up only once `tell` sends an event that makes the window read again, so
 * the field is set first and the event sent second. Before each test the sample and the two shared
 * mocks are renewed, so that no profile or call carries over.
 */
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BucketSidebar } from '../objects/index.ts';
import { answerApi, expectAccessible, inWindow, review, switchProfile } from '../testing/index.ts';
import { sendWindowEvent } from '../window/index.ts';
import { FolderSyncHost, useWaitingSyncs } from './index.ts';
import { SampleSync, sampleProfile } from './sampleSync.ts';
import { button, card, dialog, field, showFolderSync, startSampleSync, tell } from './testWindow.tsx';

/**
 * Role queries pass over elements that are hidden from assistive technology, as those behind an
 * open dialog are. The summary is looked up while the dialog is open, so hidden elements have to
 * count here.
 */
const summary = page.getByRole('status', { name: 'Folder Sync summary', includeHidden: true });
const preview = page.getByRole('dialog', { name: 'First sync preview' });

/**
 * The name holds U+202E, which reverses the direction of the text after it and so can disguise how
 * a file name ends. Tests that show this conflict check that a visible character takes its place.
 */
const conflict: SyncConflict = {
  profileId: 'Notes',
  relPath: 'a\u202Etxt.exe',
  localMd5: '',
  remoteMd5: null,
  remoteDeviceId: null,
  remoteLastModified: null,
  remoteEtag: null,
  detectedAt: 0,
  kind: 'remote-deleted',
};
/**
 * There are 30 deletions but only 25 sample names, so a list of them has to end with the 5 that
 * are not named.
 */
const plan: PendingSync = {
  profileId: 'Notes',
  reason: 'catastrophic-delete',
  uploads: 0,
  deletes: 30,
  renames: 0,
  bytesToUpload: 0,
  cacheSize: 40,
  sampleUploads: [],
  sampleDeletes: Array.from({ length: 25 }, (_, index) => `page ${index + 1}`),
  sampleRenames: [],
};

/**
 * `useWaitingSyncs` is a hook and needs a component to run in. This one passes its result to the
 * real sidebar, with handlers that do nothing.
 */
function Sidebar() {
  const place = { viewMode: 'home', selectedBucket: undefined } as const;
  const ignore = { onSelectBucket() {}, onViewModeChange() {} };
  return <BucketSidebar {...place} {...ignore} isOpen waitingSyncs={useWaitingSyncs()} />;
}

/**
 * Assigned anew before each test. The `save` mock reads the variable when it is called, so it
 * works on the sample of the current test.
 */
let sync: SampleSync;
const save = vi.fn<(profile: FolderSyncProfile) => Promise<object>>();
const start = vi.fn<(id: string) => Promise<object>>();

beforeEach(() => {
  sync = startSampleSync();
  start.mockReset().mockResolvedValue({ success: true });
  // Saving replaces the profile with the same id and puts the new one last, or just adds it if the
  // id is new. As the sample is changed too, the next reading of the profiles agrees with the
  // answer.
  save.mockReset().mockImplementation(async (profile) => {
    sync.profiles = [...sync.profiles.filter(({ id }) => id !== profile.id), profile];
    return { profiles: sync.profiles };
  });
  answerApi({
    folderSyncSaveProfile: save as never,
    folderSyncSyncNow: start as never,
    // The last part of this path, "Trip", is what the form is expected to propose as profile name
    // and as prefix.
    folderSyncSelectFolder: async () => ({ path: '/home/ana/Trip' }),
  });
});

test('whoever chooses a folder sees what the first run does before it starts', async () => {
  // One of 30 files is given as a sample, so the preview has to name one and count 29 more. Its
  // 1536 bytes are shown as 1.5 KB (1536 / 1024).
  sync.dryRun = {
    filesToUpload: 30,
    bytesToUpload: 1536,
    sample: [{ relPath: 'a.jpg', size: 1536, action: 'upload' }],
  };
  await showFolderSync({ bucket: 'photos', prefix: '' });
  await button('Choose local folder').click();
  await expect.element(field('Profile Name')).toHaveValue('Trip');
  await expect.element(field('S3 Prefix')).toHaveValue('Trip');
  // Only blanks, a slash and a backslash: nothing is left of the prefix once these are stripped,
  // so the form must not offer to create the profile.
  await field('S3 Prefix').fill(' /\\ ');
  await expect.element(button('Create Profile')).toBeDisabled();
  // Blanks and separators of both kinds are stripped from the ends, so this is saved as
  // "2026/trip".
  await field('S3 Prefix').fill(' \\2026/trip/ ');
  await field('Exclude Patterns (one per line)').fill('*.log\n\n build/** ');
  await dialog.getByRole('button', { name: /^Safety/ }).click();
  // A negative limit can be typed and leaves the button usable; it is refused with an alert when
  // the form is submitted.
  await field('Upload limit (MiB/s, blank = unlimited)').fill('-1');
  await expectAccessible(dialog.element());
  await button('Create Profile').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Bandwidth limit must be a positive');
  // Half a MiB per second is 0.5 × 1,048,576 = 524,288 bytes per second, the value expected in the
  // saved profile.
  await field('Upload limit (MiB/s, blank = unlimited)').fill('0.5');
  // Holds for one call only. Enter submits the form and gets this refusal; the click after it
  // reaches the usual mock and succeeds. The refusal comes as an `error` in a resolved answer, not
  // as a rejection.
  save.mockResolvedValueOnce({ profiles: [], error: 'This folder is taken.' });
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('This folder is taken.');
  await button('Create Profile').click();

  // The text of neighbouring elements is joined without blanks, hence "Uploads30Deletes0".
  await expect.element(preview).toHaveTextContent('Uploads30Deletes0');
  await expect.element(preview.getByRole('list')).toHaveTextContent('a.jpg 1.5 KBand 29 more');
  await expectAccessible(preview.element());
  // Leaving the preview calls off the run but not the profile, which has been saved by then and
  // can be synced later.
  await userEvent.keyboard('{Escape}');
  await expect.element(preview).not.toBeInTheDocument();
  expect(start).not.toHaveBeenCalled();
  expect(save.mock.lastCall![0]).toMatchObject({
    name: 'Trip',
    localPath: '/home/ana/Trip',
    bucketName: 'photos',
    s3Prefix: '2026/trip',
    region: 'eu-west-1',
    excludePatterns: ['*.log', 'build/**'],
    bandwidthLimitBps: 524_288,
    enabled: true,
    autoSync: true,
    lastSyncAt: null,
  });

  // The profile has still never been synced, so Sync Now leads to the preview again, and only its
  // own button starts the run.
  await button('Sync Now: Trip').click();
  await preview.getByRole('button', { name: 'Start sync' }).click();
  await expect.element(preview).not.toBeInTheDocument();
  expect(start).toHaveBeenCalledExactlyOnceWith(sync.profiles[0]!.id);
  // The totals of the dry run, 30 files and 1536 bytes, are what the review is given.
  expect(review.mock.lastCall![0]).toMatchObject({ usage: { objectCount: 30, bytes: 1536 } });
});

test('whoever goes to a field that holds a proposal, by mouse or key, replaces it by typing', async () => {
  await showFolderSync({ bucket: 'photos', prefix: '' });
  await field('Local Folder').fill('/home/ana/Studio');
  // The first click into a field with an untouched proposal selects all of it. Typing "Studio"
  // then leaves "Studio"; without the selection the field would hold the word twice.
  await field('S3 Prefix').click();
  await expect.element(field('S3 Prefix')).toHaveValue('Studio');
  await userEvent.keyboard('Studio');
  await expect.element(field('S3 Prefix')).toHaveValue('Studio');
  // Once the user has typed, a click only puts the cursor there.
  await userEvent.keyboard(' 2');
  await field('S3 Prefix').click();
  // End moves the cursor behind "Studio 2" wherever the click has put it, so the 6 gives "Studio
  // 26".
  await userEvent.keyboard('{End}6');
  await expect.element(field('S3 Prefix')).toHaveValue('Studio 26');
  await field('Local Folder').click();
  // Two tabs lead from the folder field to the profile name, with one stop between them. Arriving
  // by key has to select the proposal as a click does, or "My studio" would be added to it.
  await userEvent.keyboard('{Tab}{Tab}My studio');
  await expect.element(field('Profile Name')).toHaveValue('My studio');
});

test('the form says what becomes of the copy of a file that is deleted here', async () => {
  await showFolderSync({ bucket: 'photos', prefix: '' });
  const section = dialog.getByRole('button', { name: /^Safety/ });
  // The heading of the section sums up the setting while the section is still closed, so the
  // consequence can be read without opening it.
  await expect.element(section).toHaveTextContent('files deleted here stay in S3 and come back with a pull');
  await section.click();
  const mirror = dialog.getByRole('checkbox', { name: /^Mirror/ });
  // Reads the accessible description of the checkbox, so the explanation has to be tied to the
  // control and not merely stand near it.
  const meaning = (text: string) =>
    expect.element(mirror).toHaveAccessibleDescription(expect.stringContaining(text));
  await meaning('stays in the bucket, and comes back with the next pull');
  await mirror.click();
  await meaning('deleted from the bucket, too, with the next sync');
  await expect.element(section).toHaveTextContent('files deleted here are deleted from S3, too');
  // With mirroring on, requiring approval changes the promise once more: deletions no longer
  // simply go out with the next sync.
  await dialog.getByRole('checkbox', { name: /^Require/ }).click();
  await meaning('deleted from the bucket, too, once you have approved it');
});

test('a card names the folders that are not synced as they are links', async () => {
  const first = ['Archive', 'a\u202Etxt.exe', 'work/old'];
  // Three cases: more links than names (1,234 in total less 3 named leaves 1,231), a single link,
  // which needs the singular wording, and none, where the sentence is left out.
  sync.profiles = [
    sampleProfile('Many', { linkedFolders: { total: 1234, first } }),
    sampleProfile('One', { linkedFolders: { total: 1, first: ['Archive'] } }),
    sampleProfile('None', { linkedFolders: { total: 0, first: [] } }),
  ];
  await showFolderSync();
  await expect
    .element(card('Many'))
    .toHaveTextContent(
      '1,234 folders not synced, as they are links: Archive, a�txt.exe, work/old and 1,231 more.',
    );
  await expect.element(card('One')).toHaveTextContent('1 folder not synced, as it is a link: Archive.');
  await expect.element(card('None')).not.toHaveTextContent('not synced');
  // The standing follows the name directly in the joined text. Linked folders are mentioned but do
  // not keep a profile from counting as synced.
  for (const name of ['Many', 'One', 'None'])
    await expect.element(card(name)).toHaveTextContent(`${name}Synced`);
  await expectAccessible(dialog.element());
});

test('the entry in the sidebar says what waits for the user, until nothing does', async () => {
  sync.profiles = [sampleProfile('Notes')];
  sync.conflicts = [conflict];
  await render(
    inWindow(
      <>
        <FolderSyncHost shown={{ bucket: '', prefix: '' }} />
        <Sidebar />
      </>,
    ),
  );
  // A name given as a string matches any part of the accessible name, so this locator still finds
  // the entry when counts are added to it.
  const entry = page.getByRole('button', { name: 'Folder Sync' });
  await expect.element(entry).toHaveAccessibleName('Folder Sync: 1 conflict to decide');
  const files = { filesTotal: 1, filesDone: 0, bytesTotal: 1, bytesDone: 0, currentFile: null };
  const run = { profileId: 'Notes', phase: 'uploading', ...files } as const;
  // A run that carries a `waiting` text counts as held up and is added to the conflict that was
  // there already.
  tell('Progress', { ...run, waiting: 'Waiting for the network…' });
  await expect.element(entry).toHaveAccessibleName('Folder Sync: 1 conflict to decide · 1 folder held up');
  // No event tells of the conflict itself. The end of the run has to clear the held-up folder and
  // also make the window read the conflicts again.
  sync.conflicts = [];
  tell('Progress', { ...run, phase: 'done' });
  await expect.element(entry).toHaveAccessibleName('Folder Sync');
});

test('a run that cannot be foreseen does not start, and its refusal is over with the next sync', async () => {
  sync.profiles = [sampleProfile('Notes')];
  // The dry run fails, so there is nothing to preview or review. The reason appears on the card
  // and the sync itself is not called.
  sync.dryRun = { ok: false, error: 'Folder not found' };
  await showFolderSync();
  await button('Sync Now: Notes').click();
  await expect
    .element(card('Notes').getByRole('alert'))
    .toHaveTextContent('Sync not startedFolder not found');
  expect(start).not.toHaveBeenCalled();
  expect(review).not.toHaveBeenCalled();
  // A later `lastSyncAt` shows that the profile has been synced since, which makes the earlier
  // refusal out of date.
  sync.profiles = [sampleProfile('Notes', { lastSyncAt: '2026-03-01T10:00:00.000Z' })];
  tell('ProfilesChanged', sync.profiles);
  await expect.element(card('Notes').getByRole('alert')).not.toBeInTheDocument();
});

test('an edited profile keeps what the form does not show, and what was typed stays until it is saved', async () => {
  // None of these has a field in the form. Saving replaces the whole profile, so the form must
  // carry them over or they would be lost.
  const hidden = {
    remoteDeletePolicy: 'preserve',
    initialSyncMode: 'merge',
    autoPullIntervalMs: 120_000,
    downloadBandwidthLimitBps: 524_288,
    accountIdentifier: 'me',
  } as const;
  sync.profiles = [sampleProfile('Notes', hidden)];
  await showFolderSync();
  await button('Edit sync profile Notes').click();
  await field('Profile Name').fill('Diary');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  // Each opening mounts the dialog anew, so the typed name has to be kept outside of it. "Diary"
  // is not typed again before the update, yet it is what must be saved.
  sendWindowEvent('mirelo:open-folder-sync');
  await button('Edit sync profile Notes').click();
  await button('Update Profile').click();
  await expect.element(card('Diary')).toBeVisible();
  expect(save.mock.lastCall![0]).toMatchObject({ ...hidden, id: 'Notes', name: 'Diary', s3Prefix: 'notes' });
  // The preview of a first run follows the creation of a profile, not a change to one.
  expect(preview.query()).toBeNull();
});

test('a window that opens late shows what runs and what it waits for, and each error once', async () => {
  const upload = { filesTotal: 4, filesDone: 1, bytesTotal: 100, bytesDone: 50, currentFile: 'b.txt' };
  const run = { profileId: 'Notes', phase: 'uploading', ...upload } as const;
  sync.profiles = [sampleProfile('Notes', { lastSyncStatus: 'syncing' })];
  // Set before the window opens and not sent as an event: the window has to ask for runs that are
  // already under way.
  sync.state.progress = [{ ...run, waiting: 'Waiting for the network…' }];
  await showFolderSync();
  await expect.element(card('Notes')).toHaveTextContent('Waiting for the network… It goes on by itself.');
  // The same run without `waiting` replaces the notice with its progress. The bar goes by bytes,
  // 50 of 100, and not by files, which would give 25.
  tell('Progress', run);
  await expect.element(card('Notes')).toHaveTextContent('Uploading 1/4— b.txt');
  await expect.element(card('Notes').getByRole('progressbar')).toHaveAttribute('aria-valuenow', '50');

  const message = 'ENOSPC: no space left on device';
  // The same failure arrives twice, as an event here and as `lastSyncError` of the profile below,
  // and must be shown once.
  tell('Error', { profileId: 'Notes', message });
  // This id belongs to no profile, so the message has no card to go to. It stands by itself until
  // the user dismisses it.
  tell('Error', { profileId: '__system__', message: 'The profiles could not be saved.' });
  tell('Progress', { ...run, phase: 'done' });
  sync.profiles = [sampleProfile('Notes', { lastSyncStatus: 'error', lastSyncError: message })];
  tell('ProfilesChanged', sync.profiles);
  await expect.element(card('Notes').getByRole('alert')).toHaveTextContent(message);
  expect(dialog.getByText(message).elements()).toHaveLength(1);
  await expect.element(dialog.getByText('The profiles could not be saved.')).toBeVisible();
  await expect.element(summary).toHaveTextContent('Folder Sync: Idle · 1 sync profile · 1 need attention');
  await expectAccessible(dialog.element());

  // A quiet run has found all in order since.
  sync.profiles = [sampleProfile('Notes', { lastSyncAt: '2026-03-01T09:05:00.000Z' })];
  // The profile no longer has an error, so the message that came as an event must go as well. The
  // one without a profile stays, as nothing about a profile can settle it.
  tell('ProfilesChanged', sync.profiles);
  await expect.element(card('Notes')).toHaveTextContent('Synced');
  expect(dialog.getByText(message).elements()).toEqual([]);
  await dialog.getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(dialog.getByText('The profiles could not be saved.')).not.toBeInTheDocument();
});

test('a plan that waits names what it would do; the button is red only for deletions', async () => {
  const decide = vi.fn(async () => ({ ok: false, error: 'It has changed meanwhile.' }));
  answerApi({ folderSyncConfirmPendingSync: decide });
  sync.profiles = [sampleProfile('Notes', { lastSyncStatus: 'error', lastSyncError: 'Sync paused' })];
  sync.plans = [plan];
  await showFolderSync();
  const deletions = card('Notes').getByRole('list', { name: 'To be deleted by Notes' });
  // Items are joined without blanks, hence "page 25and 5 more": 30 deletions less the 25 that are
  // named.
  await expect.element(deletions).toHaveTextContent(/^page 1page 2.*page 25and 5 more$/);
  // While a plan waits, the card shows the plan in place of the stored error, which would only say
  // that the sync has paused.
  await expect.element(card('Notes')).not.toHaveTextContent('Sync paused');
  await expectAccessible(dialog.element());
  await expect.element(button('Approve and run Notes')).toHaveAttribute('data-variant', 'destructive');
  await button('Approve and run Notes').click();
  // A refused approval is told on the card, and the call is not repeated.
  await expect.element(card('Notes')).toHaveTextContent('It has changed meanwhile.');
  expect(decide).toHaveBeenCalledExactlyOnceWith('Notes');

  const changes = { uploads: 1, sampleUploads: ['new'], renames: 1, sampleRenames: [{ from: 'a', to: 'b' }] };
  // The same plan without deletions, but with an upload and a rename. The event on the next line
  // makes the window read it.
  sync.plans = [{ ...plan, reason: 'preview-required', deletes: 0, sampleDeletes: [], ...changes }];
  tell('ProfilesChanged', sync.profiles);
  await expect.element(button('Approve and run Notes')).toHaveAttribute('data-variant', 'default');
  // A list appears only for a kind of change that occurs, so there are two here and none for
  // deletions.
  const lists = card('Notes').getByRole('list').elements();
  expect(lists.map(({ textContent }) => textContent)).toEqual(['new', 'a → b']);
});

test('the history tells what each run has done, and with which files', async () => {
  const run = { profileId: 'Notes', startedAt: 0, completedAt: 1, durationMs: 1, errorMessage: null };
  const done = { uploads: 2, downloads: 3, deletes: 0, renames: 1, conflicts: 0 };
  const counts = { ...done, failedUploads: 1, failedDownloads: 0, failedDeletes: 0 };
  const file = { syncHistoryId: 7, profileId: 'Notes', bytes: 1, recordedAt: 0 };
  // One file that went well and one that failed, to cover both marks and the error text. Both
  // belong to run 7.
  const readFiles = vi.fn(async () => ({
    files: [
      {
        ...file,
        id: 1,
        relPath: 'new',
        action: 'copy' as const,
        status: 'done' as const,
        errorMessage: null,
      },
      {
        ...file,
        id: 2,
        relPath: 'b',
        action: 'upload' as const,
        status: 'error' as const,
        errorMessage: 'Locked',
      },
    ],
  }));
  answerApi({
    folderSyncGetSyncHistory: async () => ({
      history: [{ ...run, ...counts, id: 7, status: 'error', bytesTransferred: 1 }],
    }),
    folderSyncGetSyncFileHistory: readFiles,
    folderSyncExportReport: async () => ({ ok: false, error: 'The disk is full.' }),
  });
  sync.profiles = [sampleProfile('Notes')];
  await showFolderSync();
  await button('Show history for Notes').click();
  await expect
    .element(card('Notes'))
    .toHaveTextContent('error · 2 up · 3 down · 1 renamed · 0 deleted · 0 conflicts');
  await card('Notes')
    .getByRole('button', { name: /^Files of/ })
    .click();
  // A `copy` is shown to the user as a rename. "Versions" is the label of the button behind each
  // file and runs into the text before it.
  await expect.element(card('Notes')).toHaveTextContent('✓ rename newVersions! upload b — LockedVersions');
  expect(readFiles).toHaveBeenCalledWith('Notes', 7, 1000);
  await button('Export CSV of Notes').click();
  // The failed export comes back as an answer with `ok: false` and has to end up in an alert on
  // the card.
  await expect.element(card('Notes').getByRole('alert')).toHaveTextContent('The disk is full.');
  await expectAccessible(dialog.element());
});

test('whoever signs in next sees nothing of the first account, however late it answers', async () => {
  sync.profiles = [sampleProfile('Notes', { lastSyncStatus: 'syncing' })];
  sync.conflicts = [conflict];
  sync.state.globalProgress = {
    totalFiles: 2,
    completedFiles: 1,
    totalBytes: 2,
    transferredBytes: 1,
    activeProfileCount: 1,
    bytesPerSecond: 1,
    estimatedSecondsRemaining: 1,
  };
  await showFolderSync();
  // The dot in the pattern stands for whatever visible character replaces the U+202E in the name.
  await expect.element(card('Notes').getByRole('list')).toHaveTextContent(/^a.txt.exe/);
  await expect.element(page.getByRole('region', { name: 'Folder sync', includeHidden: true })).toBeVisible();

  await expect.element(summary).toHaveTextContent('Syncing 1 of 2 files across 1 profile · 1 B/s · 1s left');

  // A promise that the test settles itself, so that the answer for the first account can be held
  // back until the second has signed in.
  const late = Promise.withResolvers<{ profiles: FolderSyncProfile[] }>();
  const ask = vi.fn(() => late.promise);
  answerApi({ folderSyncGetProfiles: ask });
  tell('ProfilesChanged', sync.profiles);
  // The request has to be under way before the account changes; otherwise no late answer would be
  // tested.
  await expect.poll(() => ask.mock.calls.length).toBe(1);
  // The empty sample must answer before the switch, or the first reading for the new account could
  // still get the old profiles.
  answerApi(new SampleSync().api);
  switchProfile();
  await expect.element(dialog).not.toBeInTheDocument();
  // Now the old answer arrives, followed by events that still belong to the first account. None of
  // it may show.
  late.resolve({ profiles: sync.profiles });
  tell('FileQueue', [
    { profileId: 'Notes', filePath: 'secret', s3Key: '', size: 1, action: 'upload', status: 'active' },
  ]);
  tell('GlobalProgress', sync.state.globalProgress);
  sendWindowEvent('mirelo:open-folder-sync');
  // The list is expected and not the form for a new profile, as no bucket is shown here that a new
  // profile could belong to.
  await expect.element(dialog).toHaveTextContent('No sync profiles yet');
  expect(page.getByRole('region', { name: 'Folder sync', includeHidden: true }).query()).toBeNull();
});
