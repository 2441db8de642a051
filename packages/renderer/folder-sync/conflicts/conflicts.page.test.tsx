/*
 * Tests the conflict notice and its dialogs in a browser page, against a fake sync whose state
 * each test sets up. The window reads its conflicts from `sync`, and the two resolving mocks
 * remove what they resolve, so a decided row disappears as it would after a real answer. Tests
 * replace single answers to play refusals, then check what the user sees and which arguments were
 * sent.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answerApi, expectAccessible, review } from '../../testing/index.ts';
import { type SampleSync, sampleProfile } from '../sampleSync.ts';
import { button, card, dialog, showFolderSync, startSampleSync, tell } from '../testWindow.tsx';

/**
 * By default a file that exists on both sides and was changed by another device, so no choice
 * deletes anything. `more` overrides single fields.
 */
const conflict = (relPath: string, more: Partial<SyncConflict> = {}): SyncConflict => ({
  profileId: 'Notes',
  relPath,
  localMd5: 'a',
  remoteMd5: 'b',
  remoteDeviceId: 'laptop',
  remoteLastModified: Date.parse('2026-03-12T10:03:00'),
  remoteEtag: '"b"',
  detectedAt: Date.parse('2026-03-12T11:30:00'),
  kind: 'multi-device',
  ...more,
});
/**
 * `localMd5` stays set, as the kind alone is enough for `goneFrom` to answer `remote`.
 */
const goneFromS3 = (relPath: string) => conflict(relPath, { kind: 'remote-deleted' });
/**
 * The questions have the role `alertdialog`, which keeps them apart from the other dialogs. The
 * locator is looked up at each use, so it can be shared before any question exists.
 */
const question = page.getByRole('alertdialog');
/**
 * Exact, because a name would otherwise match as a part of longer ones too.
 */
const tick = (name: string) => dialog.getByRole('checkbox', { name, exact: true }).click();

let sync: SampleSync;
const resolve = vi.fn<Api['folderSyncResolveConflict']>();
const resolveBulk = vi.fn<Api['folderSyncResolveConflictsBulk']>();

// Resetting the mocks drops recorded calls and unused one-time answers, so each test counts its
// calls from zero.
beforeEach(() => {
  sync = startSampleSync();
  sync.profiles = [sampleProfile('Notes')];
  // Assigns a new filtered array, which the window finds the next time it asks.
  const forget = (paths: string[]) => {
    sync.conflicts = sync.conflicts.filter(({ relPath }) => !paths.includes(relPath));
  };
  resolve.mockReset().mockImplementation(async (_id, path) => {
    forget([path]);
    return { ok: true };
  });
  resolveBulk.mockReset().mockImplementation(async (_id, paths) => {
    forget(paths);
    // Reports every path as resolved; partial failures are played by the tests themselves.
    return { ok: true, resolved: paths.length, failed: [] };
  });
  answerApi({ folderSyncResolveConflict: resolve, folderSyncResolveConflictsBulk: resolveBulk });
});

test('each conflict says what has happened; a choice that deletes the last copy says so and asks', async () => {
  // One conflict for each sentence of `describeConflict`: changed elsewhere, deleted from S3,
  // deleted here (the empty `localMd5`), and last sent by this computer.
  sync.conflicts = [
    conflict('plan.md'),
    goneFromS3('letter.txt'),
    conflict('draft.txt', { localMd5: '', remoteDeviceId: null }),
    conflict('restored.txt', { remoteDeviceId: 'this computer' }),
  ];
  // The machine id has to equal the `remoteDeviceId` of restored.txt, or that row would speak of
  // another computer.
  sync.profiles = [{ ...sampleProfile('Notes'), machineId: 'this computer' }];
  await showFolderSync();
  const rows = card('Notes').getByRole('listitem');
  await expect.element(rows.nth(0)).toHaveTextContent(/Changed on another computer, Mar 12, 2026, 10:03 AM/);
  // Shows 11:30, the time of detection, where the other rows show 10:03, when the object in S3 was
  // changed.
  await expect.element(rows.nth(1)).toHaveTextContent(/Deleted from S3, noticed Mar 12, 2026, 11:30 AM/);
  await expect.element(rows.nth(2)).toHaveTextContent(/Deleted here; changed in S3, Mar 12, 2026, 10:03 AM/);
  await expect.element(rows.nth(3)).toHaveTextContent(/This computer had sent another version, Mar 12, 2026/);
  await expectAccessible(dialog.element());

  await button('Delete local copy of letter.txt').click();
  await expect.element(question).toHaveTextContent('the last copy of:letter.txt');
  // Escape declines, so neither of the two questions may lead to a call.
  await userEvent.keyboard('{Escape}');
  await button('Delete from S3: draft.txt').click();
  await expect.element(question).toHaveTextContent('the last copy of:draft.txt');
  await userEvent.keyboard('{Escape}');
  expect(resolve).not.toHaveBeenCalled();

  // Takes the place of the removing mock for one call, so the row stays and can show the failure.
  // Without an error text in the answer, the general message appears.
  resolve.mockResolvedValueOnce({ ok: false });
  await button('Keep S3 version for plan.md').click();
  await expect.element(rows.nth(0)).toHaveTextContent('Conflict resolution failed');
  // Keeping both deletes nothing and needs no confirmation; the default mock answers again and the
  // row goes away.
  await button('Keep both versions for plan.md').click();
  await expect.element(dialog).not.toHaveTextContent('plan.md');
  // The conflict itself is sent along with the choice, so the receiver can compare it with the
  // present state.
  expect(resolve.mock.lastCall).toEqual(['Notes', 'plan.md', 'both', conflict('plan.md')]);
});

test('a decision names what was shown, and a refused one shows what has come in its place', async () => {
  // Both have the same path but a different kind, so the calls at the end can be told apart.
  const seen = goneFromS3('letter.txt');
  const current = conflict('letter.txt');
  sync.conflicts = [seen];
  await showFolderSync();
  resolve.mockImplementationOnce(async () => ({ ok: false, error: 'The remote object changed.' }));
  // This button exists only for a file gone from S3. Waiting for it proves that `seen` is on
  // screen before the state is exchanged.
  await expect.element(button('Delete local copy of letter.txt')).toBeEnabled();
  // Changed without telling the window, which goes on showing the old conflict until the refusal.
  sync.conflicts = [current];
  await button('Keep local for letter.txt').click();
  const row = card('Notes').getByRole('listitem');
  // The refusal must survive the reload: the row describes the new conflict and still carries the
  // error of the old decision.
  await expect.element(row).toHaveTextContent(/Changed on another computer.*The remote object changed/);
  await button('Keep local for letter.txt').click();
  await expect.element(dialog).not.toHaveTextContent('letter.txt');
  // The first call carries the conflict that was on screen, not the one that had already replaced
  // it; the second carries the new one.
  expect(resolve.mock.calls).toEqual([seen, current].map((one) => ['Notes', 'letter.txt', 'local', one]));
});

test('what is ticked and has moved out of sight is not decided with what is shown', async () => {
  // The upper end is left out: `numbered(90, 100)` makes 90.txt to 99.txt, which are ten files.
  const numbered = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => conflict(`${from + index}.txt`));
  sync.conflicts = numbered(90, 100);
  await showFolderSync();
  await tick('Select conflict 90.txt');
  await tick('Select conflict 99.txt');
  // Nine files come in front, so the ten shown are now 81.txt to 90.txt. Of the two ticked, 90.txt
  // is still in sight and 99.txt is not.
  sync.conflicts = numbered(81, 100);
  // Makes the window load the conflicts again.
  tell('ProfilesChanged', sync.profiles);
  await expect.element(dialog).toHaveTextContent('Showing 10 of 19 conflicts.');
  await button('Bulk keep S3').click();
  await expect.element(dialog).toHaveTextContent('Showing 10 of 18 conflicts.');
  // 99.txt is absent although it was never unticked, which is why 18 of the 19 remain.
  expect(resolveBulk.mock.calls).toEqual([['Notes', ['90.txt'], 'remote', [conflict('90.txt')]]]);
});

test('a choice for several asks before it deletes, and tells what could not be done', async () => {
  // Just letter.txt would be deleted by keeping S3, so the question has to name it and leave out
  // plan.md.
  sync.conflicts = [conflict('plan.md'), goneFromS3('letter.txt')];
  await showFolderSync();
  await expect.element(button('Bulk keep S3')).toBeDisabled();
  await tick('Select all');
  await button('Bulk keep S3').click();
  await expect.element(question).toHaveTextContent(/the last copy of:letter.txt/);
  await userEvent.keyboard('{Escape}');
  expect(resolveBulk).not.toHaveBeenCalled();

  const failed = [{ relPath: 'letter.txt', error: 'S3 has no such file.' }];
  // Answers in place of the removing mock, so both conflicts stay listed after the partial
  // failure.
  resolveBulk.mockResolvedValueOnce({ ok: false, resolved: 1, failed });
  // Both files are still ticked after the declined question, and this choice goes through without
  // one.
  await button('Bulk keep both').click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('1 resolved; 1 failed letter.txt: S3 has no');
  // The ticks are cleared only after full success, so the user can repeat the choice.
  await expect.element(dialog.getByRole('checkbox', { name: 'Select conflict plan.md' })).toBeChecked();
});

test('all that was deleted from S3 is deleted here in batches, and 100,000 conflicts do not hold up the window', async () => {
  sync.profiles = [sampleProfile('Notes', { remoteDeletePolicy: 'mirror' })];
  const paths = Array.from({ length: 100_000 }, (_, index) => `${index}.txt`);
  // The first 1,200 are gone from S3 and the other 98,800 are ordinary conflicts, which must not
  // be touched.
  sync.conflicts = paths.map((path, index) => (index < 1200 ? goneFromS3(path) : conflict(path)));
  await showFolderSync();
  await expect.element(dialog).toHaveTextContent('Showing 10 of 100,000 conflicts.');
  await button('Review mirrored deletions').click();
  const confirmation = page.getByRole('dialog', { name: 'Mirror remote deletions locally?' });
  await expect.element(confirmation).toHaveTextContent('This deletes 1,200 cached local file(s)');
  // The list names the first 100 files and counts the rest: 1,200 - 100 = 1,100.
  await expect.element(confirmation.getByRole('list')).toHaveTextContent(/^0.txt.*99.txtand 1,100 more$/);
  await confirmation.getByRole('button', { name: 'Delete local copies' }).click();
  await expect.element(confirmation).not.toBeInTheDocument();
  // 1,200 files go out as 500 + 500 + 200, far beyond the ten shown. Ordinary conflicts would have
  // raised these numbers.
  expect(resolveBulk.mock.calls.map(([, paths, choice]) => [paths.length, choice])).toEqual([
    [500, 'remote'],
    [500, 'remote'],
    [200, 'remote'],
  ]);
});

test.each([
  ['Both texts', { localText: 'a\nb\n', remoteText: 'a\nc\n' }, /Local.*S3.*1 a1 a2- b2\+ cClose$/],
  ['Line ends', { localText: 'a\n', remoteText: 'a\r\n' }, /differ only in how their lines end/],
  ['One side', { localText: 'a', truncated: true }, /a\(deleted, missing, or empty\).*first 64 KiB/],
  ['No text', { localBinary: true }, /Binary file — content preview unavailable\.\(deleted/],
])('the comparison shows what differs: %s', async (_, preview, shown) => {
  sync.conflicts = [conflict('plan.md')];
  // Defaults that the case's own preview overrides, as it is spread last.
  const sides = { localBinary: false, remoteBinary: false, truncated: false };
  answerApi({
    folderSyncPreviewConflict: async (_id, relPath) => ({ ok: true, relPath, ...sides, ...preview }),
  });
  await showFolderSync();
  await button('Compare plan.md').click();
  const comparison = page.getByRole('dialog', { name: 'Conflict comparison' });
  await expect.element(comparison).toHaveTextContent(shown);
  await expectAccessible(comparison.element());
});

test('an earlier version replaces unsynced changes only when the user agrees', async () => {
  sync.conflicts = [conflict('plan.md')];
  // The 1,536 bytes are shown as 1.5 KB, as 1,536 / 1,024 = 1.5.
  const version = { size: 1536, etag: null, lastModified: Date.parse('2026-03-05T08:00:00') };
  // Refuses unless the fifth argument is true, as for a local file with changes that were not
  // synced.
  const restore = vi.fn(async (...[, , , , force]: unknown[]) =>
    force ? { ok: true } : { ok: false, code: 'LOCAL_MODIFIED' as const, error: 'It has other changes.' },
  );
  answerApi({
    folderSyncListFileVersions: async () => ({
      ok: true,
      versions: [
        { ...version, versionId: 'v2', isLatest: true, isDeleteMarker: true, lastModified: null },
        { ...version, versionId: 'v1', isLatest: false, isDeleteMarker: false },
      ],
    }),
    folderSyncRestoreFileVersion: restore,
  });
  await showFolderSync();
  // v2 is a delete marker without a time, so it reads "Unknown time" and has no buttons; v1 has
  // both.
  await button('Show versions for plan.md').click();
  const recovery = page.getByRole('dialog', { name: 'S3 version recovery' });
  await expect
    .element(recovery.getByRole('list'))
    .toHaveTextContent(
      /^Unknown time · currentv2 · delete markerMar 5, 2026, 8:00:00 AMv1 · 1.5 KBRestore localRollback S3 \+ local$/,
    );
  await expectAccessible(recovery.element());
  // Matches a single button, since v1 is the only version that can be restored.
  const rollBack = recovery.getByRole('button', { name: /^Rollback/ });
  // Declines the review of the change in S3, which comes before any restore is requested.
  review.mockResolvedValueOnce(false);
  await rollBack.click();
  expect(restore).not.toHaveBeenCalled();
  expect(review.mock.lastCall![0]).toMatchObject({ resource: 's3://backup/notes/plan.md' });
  await rollBack.click();
  // This time the review lets it pass and the restore is refused, which leads to the question
  // about overwriting.
  await expect.element(question).toHaveTextContent('It has other changes. Overwrite the local file');
  await userEvent.keyboard('{Escape}');
  await expect.element(rollBack).toBeEnabled();
  // Declining to overwrite is the user's own decision and must not be shown as a failure.
  expect(recovery.getByRole('alert').query()).toBeNull();
  await rollBack.click();
  await question.getByRole('button', { name: 'Overwrite' }).click();
  await expect.element(recovery).not.toBeInTheDocument();
  // Agreeing repeats the request with the same version and target, now with `true` as the last
  // argument; the dialog closes after it succeeds.
  expect(restore.mock.lastCall).toEqual(['Notes', 'plan.md', 'v1', 'remote-and-local', true]);
});
