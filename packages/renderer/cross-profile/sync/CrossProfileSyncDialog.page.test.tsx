/*
 * Drives the whole sync dialog in a browser page, with the api answered by mocks. Before each test
 * the accounts, lists and mocks are set back, so a test states just what differs for it. The list
 * handlers read `profiles` and `runs` when they are called, which lets a test change them before
 * or after rendering. Answers queued with the "Once" methods are used up first, then the defaults
 * from `beforeEach` apply, so the order of queued answers and clicks matters. A changed run is
 * announced through `tell`.
 */
import { sampleTransferJob } from '@corvane/bridge/cross-profile/sampleTransferJob.ts';
import type {
  CrossProfileSyncInput,
  CrossProfileSyncPlan,
  CrossProfileSyncRelationship,
  CrossProfileSyncRun,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { savedAccountsStore } from '../../connections/index.ts';
import { answerApi, choose, expectAccessible, inWindow, review, savedAccount } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { SyncToolDialog } from './SyncToolDialog.tsx';

/**
 * Locators are resolved anew at each use, so these can be made before a dialog exists and be
 * shared by all tests.
 */
const dialog = page.getByRole('dialog', { name: 'Cross-profile Compare & Sync' });
const button = (name: string | RegExp) => dialog.getByRole('button', { name });
const field = (name: string) => dialog.getByLabelText(name, { exact: true });
const checkbox = (name: string) => dialog.getByRole('checkbox', { name });

/**
 * The counts fit together: 390 matched and 810 to copy make the 1200 of the source, 390 and 10 to
 * delete the 400 of the destination. The one deletion stands last among 61 samples, so that a test
 * can see whether it is brought to the front and the list is cut.
 */
const plan: CrossProfileSyncPlan = {
  comparedAt: '',
  sourceObjects: 1200,
  destinationObjects: 400,
  matchedObjects: 390,
  copyObjects: 810,
  updateObjects: 0,
  deleteObjects: 10,
  copyBytes: 1280,
  deleteBytes: 0,
  scannedObjects: 1210,
  truncated: false,
  canApply: true,
  blockers: [],
  warnings: ['Compared by size.'],
  sample: [
    ...Array.from({ length: 60 }, (_, index) => ({
      relativeKey: `new ${index}`,
      action: 'copy' as const,
      size: 1,
    })),
    { relativeKey: 'old', action: 'delete', size: 1 },
  ],
};
/**
 * The comparison itself succeeds here; it is the plan that may not be applied.
 */
const blocked = { ...plan, canApply: false, blockers: ['Deletions are not approved.', 'Too many.'] };
/**
 * The prefix begins with "/" on purpose, and the destination has none: both must come through
 * display and saving unchanged.
 */
const mirror: CrossProfileSyncRelationship = {
  id: 'sync_one',
  name: 'Holidays',
  source: { accountId: 'Work', bucket: 'photos', prefix: '/trip/' },
  destination: { accountId: 'Home', bucket: 'backup', region: 'eu-west-1' },
  mode: 'mirror',
  strategy: 'auto',
  comparisonMode: 'fast',
  transferOptions: {},
  enabled: true,
  scheduleMinutes: 30,
  deletePolicy: { enabled: true, maxDeletesPerRun: 50, maxDeletePercentage: 5 },
  maxObjectsPerRun: 5000,
  createdAt: '',
  updatedAt: '',
};
/**
 * Still under way, with one transfer that copies for it, which is what the history needs to show a
 * batch and a cancel button.
 */
const run: CrossProfileSyncRun = {
  id: 'sync_run_one',
  profileId: mirror.id,
  relationship: mirror,
  trigger: 'schedule',
  status: 'syncing',
  createdAt: '2026-03-01T09:00:00.000Z',
  updatedAt: '',
  childTransferJobIds: ['xfer_one'],
  copiedObjects: 3,
  deletedObjects: 0,
  failedObjects: 0,
  warnings: [],
  plan,
};

/**
 * Takes either a form that is not saved yet or the id of a saved relationship.
 */
const preview = vi.fn<(input: CrossProfileSyncInput | { profileId: string }) => Promise<object>>();
const save = vi.fn<(input: CrossProfileSyncInput) => Promise<object>>();
const start = vi.fn<(id: string) => Promise<object>>();
let profiles: CrossProfileSyncRelationship[];
let runs: CrossProfileSyncRun[];
/**
 * Set once the dialog subscribes to progress, so it can be called only after rendering.
 */
let tell: (run: CrossProfileSyncRun) => void;

beforeEach(async () => {
  // Must come before the accounts are set, or what is stored could be laid over them.
  await savedAccountsStore.persist.rehydrate();
  savedAccountsStore.setState({
    accounts: [savedAccount('Home'), savedAccount('Work')],
    activeAccountId: 'Work',
  });
  profiles = [mirror];
  runs = [run];
  // A reset also drops queued answers that an earlier test has left unused, which would otherwise
  // shift the answers of the next one.
  review.mockReset().mockResolvedValue(true);
  preview.mockReset().mockResolvedValue({ success: true, plan });
  save.mockReset().mockResolvedValue({ success: true, profile: mirror });
  start.mockReset().mockResolvedValue({ success: true, run });
  answerApi({
    crossProfileSyncListProfiles: async () => ({ success: true, profiles }),
    crossProfileSyncListRuns: async () => ({ success: true, runs }),
    crossProfileSyncPreview: preview as never,
    crossProfileSyncSaveProfile: save as never,
    crossProfileSyncStart: start as never,
    onCrossProfileSyncProgress(listener) {
      tell = listener;
      return () => {};
    },
    unifiedBucketsList: async () => ({ success: true, results: [] }),
  });
});

/**
 * The bucket and the path are those of the window and become the source of a new relationship. The
 * question host is needed because the dialog's questions are drawn by it.
 */
const show = (tab?: string) =>
  render(
    inWindow(
      <>
        <SyncToolDialog
          {...({ isOpen: true, onOpenChange() {}, bucketName: 'photos' } as never as ToolDialogProps)}
          currentPath="trip/"
          tab={tab}
        />
        <QuestionHost />
      </>,
    ),
  );

test('a mirror is saved once it was compared as it is, and shows what it deletes', async () => {
  // Held back so that the form can be changed while its comparison is still running.
  const slow = Promise.withResolvers<object>();
  preview.mockReturnValueOnce(slow.promise);
  await show();
  // There is no destination yet, so there is nothing to compare.
  await expect.element(button('Preview reconciliation')).toBeDisabled();
  await choose('Sync destination profile', 'Home');
  await field('Sync destination bucket').fill(' backup ');
  // Whoever types it means the bucket's root.
  await field('Sync destination prefix').fill('/old/');
  await button('Preview reconciliation').click();
  // From here on the awaited answer belongs to a form that no longer exists.
  await choose('Sync mode', 'Exact mirror');
  slow.resolve({ success: true, plan });
  await checkbox('Approve guarded mirror deletions').click();
  await field('Maximum deletes per run').fill('');
  await checkbox('Enable scheduled sync').click();
  await expect.element(field('Maximum deletes per run')).toHaveValue(1);
  // The late plan would allow saving, but it was made before the mode was changed.
  await expect.element(button('Save relationship')).toBeDisabled();

  preview.mockResolvedValueOnce({ success: true, plan: blocked });
  await button('Preview reconciliation').click();
  // The title and the blockers are separate elements, so their texts follow each other without
  // spaces.
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Plan is blockedDeletions are not approved.Too many.');
  await expect.element(button('Save relationship')).toBeDisabled();
  preview.mockResolvedValueOnce({ success: false, error: 'The keys have expired.' });
  await button('Preview reconciliation').click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Comparison failedThe keys have expired.');

  await field('Maximum deletes per run').fill('50');
  // No comparison has passed, so Enter compares; it does not save.
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByText('To be deleted: 10 of 400 destination objects (2.5%)')).toBeVisible();
  await expect
    .element(dialog.getByText('A run deletes at most 50 objects and 20% of the destination.'))
    .toBeVisible();
  const changes = dialog.getByRole('list', { name: 'Planned changes' }).getByRole('listitem');
  // The sample's last entry comes first here, and 50 of its 61 entries are listed.
  await expect.element(changes.first()).toHaveTextContent('deleteold');
  expect(changes.elements()).toHaveLength(50);
  await expectAccessible(dialog.element());

  // A failed save leaves the passed comparison valid: the next click saves without another
  // preview.
  save.mockResolvedValueOnce({ success: false, error: 'The prefixes overlap.' });
  await button('Save relationship').click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Relationship not savedThe prefixes overlap.');
  await button('Save relationship').click();
  await expect.element(page.getByText('The schedule runs while Corvane is open.')).toBeVisible();
  await expect.element(dialog.getByRole('listitem', { name: 'Holidays' })).toBeVisible();
  // What is saved must be exactly what was compared last.
  expect(save.mock.lastCall).toEqual(preview.mock.lastCall);
  // The typed " backup " has lost its spaces and "/old/" its first slash. The limit of 50 was
  // typed, while 20 percent and 60 minutes are what the form began with.
  expect(save).toHaveBeenLastCalledWith({
    name: 'Cross-profile sync',
    source: { accountId: 'Work', bucket: 'photos', prefix: 'trip/', region: 'eu-west-1' },
    destination: { accountId: 'Home', bucket: 'backup', prefix: 'old/', region: 'eu-west-1' },
    mode: 'mirror',
    comparisonMode: 'fast',
    strategy: 'auto',
    maxObjectsPerRun: 250_000,
    enabled: true,
    scheduleMinutes: 60,
    deletePolicy: { enabled: true, maxDeletesPerRun: 50, maxDeletePercentage: 20 },
    transferOptions: {
      preserveMetadata: true,
      preserveTags: true,
      preserveStorageClass: true,
      concurrency: 4,
    },
  });
});

test('an edited relationship is compared anew, and without a mirror deletes nothing', async () => {
  await show('relationships');
  await button('Edit: Holidays').click();
  await expect.element(field('Edit relationship')).toHaveValue('Holidays');
  // Being saved already does not count as being compared.
  await expect.element(button('Update relationship')).toBeDisabled();
  await choose('Sync mode', 'Update only');
  await expect.element(field('Maximum deletes per run')).not.toBeInTheDocument();
  await choose('Sync mode', 'Exact mirror');
  // Leaving the mirror mode takes the approval back, so returning to it cannot bring deletions
  // along unnoticed.
  await expect.element(checkbox('Approve guarded mirror deletions')).not.toBeChecked();
  await choose('Sync mode', 'Update only');
  // The relationship was scheduled, so this click turns the schedule off.
  await checkbox('Enable scheduled sync').click();
  await button('Preview reconciliation').click();
  await button('Update relationship').click();
  await expect.element(page.getByText('Run it manually whenever you need reconciliation.')).toBeVisible();
  const [saved] = save.mock.lastCall!;
  // The limits for deletions are kept although deletions are no longer approved.
  expect(saved).toMatchObject({
    id: 'sync_one',
    source: { prefix: '/trip/' },
    enabled: false,
    deletePolicy: { enabled: false, maxDeletesPerRun: 50, maxDeletePercentage: 5 },
  });
  expect(saved).not.toHaveProperty('scheduleMinutes');

  // The values stay as a draft, but it is no longer tied to the saved relationship and has to be
  // compared again.
  await button('New relationship').click();
  await expect.element(field('Relationship name')).toHaveValue('Holidays');
  await expect.element(button('Save relationship')).toBeDisabled();
});

test('what was filled in is given up for another relationship only when the user says so', async () => {
  await show('create');
  await field('Relationship name').fill('Typed');
  // Goes by way of the list, as a user would, and answers the question that the unsaved name
  // brings up.
  const edit = async (answer: string) => {
    await dialog.getByRole('tab', { name: 'Relationships' }).click();
    await button('Edit: Holidays').click();
    const question = page.getByRole('alertdialog', { name: 'Discard changes?' });
    await question.getByRole('button', { name: answer }).click();
  };
  await edit('Cancel');
  await button('New relationship').click();
  await expect.element(field('Relationship name')).toHaveValue('Typed');
  await edit('Discard changes');
  await expect.element(field('Edit relationship')).toHaveValue('Holidays');
});

test('whoever has closed the dialog while it compared is asked nothing', async () => {
  const slow = Promise.withResolvers<object>();
  preview.mockReturnValueOnce(slow.promise);
  const closed = await show('relationships');
  await button('Compare & run: Holidays').click();
  // Closed before the plan arrives; the answer then finds no dialog.
  await closed.unmount();
  slow.resolve({ success: true, plan });
  await show('relationships');
  await button('Compare & run: Holidays').click();
  // Cards of the history have more after the name, which tells them from the relationship's card.
  // Waiting for one makes sure that the second attempt went through before the reviews are
  // counted.
  await expect.element(dialog.getByRole('listitem', { name: /^Holidays, / })).toBeVisible();
  expect(review).toHaveBeenCalledOnce();
});

test('a saved relationship runs after its deletions were reviewed, and says what is in the way', async () => {
  await show('relationships');
  const card = dialog.getByRole('listitem', { name: 'Holidays' });
  // One slash parts bucket and prefix and the other belongs to the prefix itself.
  await expect.element(card).toHaveTextContent('Work photos//trip/ → Home backup/');
  await expectAccessible(dialog.element());
  preview.mockResolvedValueOnce({ success: true, plan: blocked });
  await button('Compare & run: Holidays').click();
  await expect
    .element(card.getByRole('alert'))
    .toHaveTextContent('Sync blocked by guardrailsDeletions are not approved. Too many.');
  // A blocked plan ends the attempt before the user is asked anything.
  expect(review).not.toHaveBeenCalled();

  // Declining is no failure: no alert may appear and nothing may start.
  review.mockResolvedValueOnce(false);
  await button('Compare & run: Holidays').click();
  await expect.poll(() => review.mock.calls).toHaveLength(1);
  await expect.element(card.getByRole('alert')).not.toBeInTheDocument();
  start.mockResolvedValueOnce({ success: false, error: 'The destination profile “Home” is read-only.' });
  await button('Compare & run: Holidays').click();
  await expect
    .element(card.getByRole('alert'))
    .toHaveTextContent('Sync not startedThe destination profile “Home” is read-only.');
  // This one call is the refused start just above, so the declined review has started nothing.
  expect(start).toHaveBeenCalledOnce();
  // The 820 objects are 810 copies and 10 deletions, and 10 of 400 make the 2.5%. The sample names
  // one deletion, hence "9 more". The limits are the relationship's own 50 and 5%, not those of a
  // new form.
  expect(review).toHaveBeenLastCalledWith({
    operation: 's3-copy',
    region: 'eu-west-1',
    involvesOtherAccount: true,
    resource: 's3://backup/',
    usage: { objectCount: 820, bytes: 1280, recurringMonthly: true },
    details: [
      'Profiles: Work → Home',
      '810 new and 0 changed objects will be copied.',
      '10 destination-only objects will be deleted.',
      'That is 2.5% of the destination: “old” and 9 more.',
      'A run deletes at most 50 objects and 5% of the destination.',
      'This relationship is scheduled every 30 minutes while Corvane is open.',
    ],
    permissions: ['s3:ListBucket', 's3:GetObject', 's3:PutObject', 's3:DeleteObject'],
    isOnlyQuestion: true,
  });

  await button('Compare & run: Holidays').click();
  await expect.element(dialog.getByRole('listitem', { name: /^Holidays, / })).toBeVisible();
  // Each of the four attempts has compared anew, and by id.
  expect(preview.mock.calls).toEqual(Array(4).fill([{ profileId: 'sync_one' }]));
});

test('the review says how much a mirror replaces that somebody has changed, and the history what stays', async () => {
  // Nothing is deleted here, so the warning has to come from the replaced objects alone: 2 of the
  // 3 updates.
  const edited = { ...plan, deleteObjects: 0, updateObjects: 3, editedObjects: 2 };
  preview.mockResolvedValueOnce({ success: true, plan: edited });
  runs = [{ ...run, status: 'completed', plan: { ...plan, keptObjects: 4 } }];
  await show('relationships');
  await button('Compare & run: Holidays').click();
  await expect.element(dialog.getByRole('listitem', { name: /^Holidays, / })).toHaveTextContent('4 left');
  const [asked] = review.mock.lastCall!;
  expect(asked).toMatchObject({ isOnlyQuestion: true });
  expect(asked.details).toContain(
    '2 objects were changed at the destination since the last run, and will be replaced.',
  );
});

test('a schedule is paused, and a relationship deleted when the user is sure', async () => {
  const remove = vi.fn().mockResolvedValue({ success: false, error: 'Cancel the active sync run first.' });
  answerApi({ crossProfileSyncDeleteProfile: remove });
  await show('relationships');
  await button('Pause schedule: Holidays').click();
  // The whole relationship is sent back with one value changed.
  await expect.poll(() => save.mock.calls).toEqual([[{ ...mirror, enabled: false }]]);
  await button('Delete Holidays').click();
  // Backing out first shows, with the single call expected below, that the question guards the
  // deletion.
  await page.getByRole('button', { name: 'Cancel', exact: true }).click();
  await button('Delete Holidays').click();
  const question = page.getByRole('alertdialog', { name: 'Delete sync relationship “Holidays”?' });
  await question.getByRole('button', { name: 'Delete' }).click();
  await expect.element(page.getByText('Cancel the active sync run first.')).toBeVisible();
  expect(remove).toHaveBeenCalledExactlyOnceWith('sync_one');
});

test('the history follows its runs, says why one has failed, and keeps what was read', async () => {
  const cancel = vi.fn().mockResolvedValue({ success: true, run });
  const failures = [{ key: 'a.jpg', error: 'It is archived.', at: '' }];
  // Adds to the answers from `beforeEach`; the lists are still answered from there.
  answerApi({
    crossProfileSyncCancel: cancel,
    crossProfileTransferList: async () => ({
      success: true,
      jobs: [sampleTransferJob({ processedObjects: 7, totalObjects: 810 })],
    }),
    onCrossProfileTransferProgress: () => () => {},
    crossProfileTransferGet: async () => ({ success: true, job: {} as never, failures }),
  });
  await show('history');
  const card = dialog.getByRole('listitem', { name: /^Holidays, / });
  await expect.element(card).toHaveTextContent('810 new · 0 changed · 10 planned deletes');
  // The 7 comes from the transfer's job, since the run itself still counts 3.
  await expect.element(card).toHaveTextContent('This batch: 7 of 810 processed');
  await expect.element(dialog.getByRole('tab', { name: /are running/ })).toBeVisible();
  await expectAccessible(dialog.element());
  await button('Cancel: Holidays').click();
  expect(cancel).toHaveBeenCalledExactlyOnceWith(run.id);

  const lastRunAt = '2026-03-01T10:00:00.000Z';
  profiles = [{ ...mirror, lastRunAt, lastRunStatus: 'failed' }];
  runs = [{ ...run, status: 'failed', failedObjects: 1, error: 'A batch has failed.' }];
  // Both lists were changed beforehand, so whatever is read again after this news agrees with it.
  tell(runs[0]!);
  await expect.element(card.getByRole('alert')).toHaveTextContent('A batch has failed.');
  await expect.element(button('Cancel: Holidays')).not.toBeInTheDocument();
  await button('Show 1 retained failure').click();
  await expect.element(dialog.getByText('a.jpg: It is archived.')).toBeVisible();

  // From here on the runs cannot be read, while the relationships still can.
  answerApi({
    crossProfileSyncListRuns: async () => ({ success: false, error: 'The disk is gone.', code: 'EIO' }),
  });
  await button('Refresh').click();
  await expect.element(dialog.getByText('The disk is gone.')).toBeVisible();
  // The error stands beside the card that was read before and does not replace it.
  await expect.element(card).toBeVisible();
  await dialog.getByRole('tab', { name: 'Relationships' }).click();
  await expect.element(dialog.getByText(/^Last run .* · failed$/)).toBeVisible();
});
