/*
 * Tests the whole way through a restore in a real browser page: plan, review, progress, result and
 * the way back to a new plan. The bridge calls are mocks that are set anew before each test, while
 * RollBack and useRestoreRun are the real ones. A test first sets the answers it needs, then
 * renders the dialog, then acts on it and waits for its text. Progress is sent by hand through the
 * listener that the running restore has registered.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { RestoreOutcome, RestorePlan } from '@corvane/bridge/history/restore.ts';
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { newestVersionKeys } from '../../bucket-settings/index.ts';
import {
  answerApi,
  expectAccessible,
  inWindow,
  readOnlyProfile,
  review,
  switchProfile,
} from '../../testing/index.ts';
import { Dialog, DialogTitle, FramedDialogHeader, ToolDialogContent } from '../../ui/index.ts';
import { RollBack } from './RollBack.tsx';
import { testPlan as plan } from './testPlan.ts';
import { useRestoreRun } from './useRestoreRun.ts';

const moment = { bucketName: 'photos', prefix: 'trips/', timestamp: '2026-07-01T10:00:07.999Z' };
/**
 * The default answer of a restore. It fits the test plan: two objects restored and one marked
 * deleted.
 */
const done: RestoreOutcome = {
  success: true,
  restored: 2,
  deleted: 1,
  unchanged: 0,
  failedCount: 0,
  failed: [],
  lackingCount: 0,
  lacking: [],
};

const planRestore = vi.fn<Api['timeTravelPlanRestore']>();
const executeRestore = vi.fn<Api['timeTravelExecuteRestore']>();
const drill = vi.fn<Api['timeTravelRunRecoveryDrill']>();
const onLeave = vi.fn();
/**
 * Set when a run subscribes, which useRestoreRun does once the user has confirmed. Before that
 * there is nothing to call, and each further run puts its own listener here.
 */
let tellProgress: Parameters<Api['onTimeTravelRestoreProgress']>[0];

/**
 * Locators look up their element at each use, so they can be made here before anything is
 * rendered.
 */
const dialog = page.getByRole('dialog');
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const confirm = button('Confirm restore');
/**
 * Waits until the dialog contains the text. Neighbouring elements run together without a space, so
 * a counter labelled "to restore" with the value 2 reads "to restore2".
 */
const shows = (text: string) => expect.element(dialog).toHaveTextContent(text);
/**
 * Fields passed here replace those of the test plan. The answer stays for all later plans until it
 * is set again, so set it before the render or click that asks for a plan.
 */
const answerPlan = (more: Partial<RestorePlan>) =>
  planRestore.mockImplementation(async () => ({
    success: true,
    ...plan,
    ...more,
  }));

beforeEach(() => {
  answerPlan({});
  // Clearing forgets the calls but keeps the answer set just above; a reset here would take that
  // away.
  planRestore.mockClear();
  // The reset also drops one-time answers that an earlier test has queued but not used.
  executeRestore.mockReset().mockResolvedValue(done);
  drill.mockReset();
  // By default the user accepts the review, so that a click on confirm goes straight on to the
  // restore.
  review.mockReset().mockResolvedValue(true);
  onLeave.mockReset();
  answerApi({
    timeTravelPlanRestore: planRestore,
    timeTravelExecuteRestore: executeRestore,
    timeTravelRunRecoveryDrill: drill,
    onTimeTravelRestoreProgress(listener) {
      // Kept so that a test can play the main process and report progress itself.
      tellProgress = listener;
      return () => {};
    },
  });
});

/**
 * The client of the rendered tree, taken out by Steps so that a test can invalidate queries from
 * outside.
 */
let queries: QueryClient;

/**
 * Hooks need a component below the providers. This one also holds the run above RollBack, so the
 * run outlives the change from one step to the next.
 */
function Steps() {
  queries = useQueryClient();
  return <RollBack moment={moment} restore={useRestoreRun()} onLeave={onLeave} />;
}

const showRollBack = () =>
  render(
    inWindow(
      <Dialog open>
        <ToolDialogContent aria-describedby={undefined}>
          <FramedDialogHeader>
            <DialogTitle>Time travel — photos</DialogTitle>
          </FramedDialogHeader>
          <Steps />
        </ToolDialogContent>
      </Dialog>,
    ),
  );

test('shows what it will change, does just that, and tells how far it is', async () => {
  // Left open until the test resolves it, so the progress view stays long enough to be checked.
  const run = Promise.withResolvers<RestoreOutcome>();
  executeRestore.mockReturnValue(run.promise);
  await showRollBack();
  await shows('to restore2');
  await shows('to mark deleted1');
  await shows(
    'Not counted above: 1 unchanged folder marker · 2 keys absent both at this time and now. Nothing is written for these.',
  );
  await shows('Original versions are preserved in history.');
  // Reads the rows once, without waiting. The checks above have already waited for the plan to be
  // there.
  const rows = dialog.getByRole('row').elements();
  // The first row is the heading. The deletion comes before the restores and has a dash for its
  // size, and 2048 bytes read as 2.00 KB.
  expect(rows.slice(1).map(({ textContent }) => textContent)).toEqual([
    'Deletetrips/new.jpg—',
    'Restoretrips/a.jpg2.00 KB',
    'Restoretrips/b.jpg2.00 KB',
  ]);
  await expectAccessible(dialog.element());

  await confirm.click();
  // The total is known before the first report: two to restore and one to delete make 3.
  await shows('Restoring 0/3…');
  // A report for another bucket, which the run ignores; the next one is for its own.
  tellProgress({ bucketName: 'logs', done: 1, total: 1 });
  tellProgress({ bucketName: 'photos', done: 2, total: 3 });
  await shows('Restoring 2/3…');
  await expect.element(dialog.getByRole('progressbar')).toHaveAccessibleName('Restore progress: 2 of 3');
  await expect.element(button('Done')).toBeDisabled();
  await expectAccessible(dialog.element());

  run.resolve(done);
  await shows('Restore complete. Restored 2; marked deleted 1.');
  // The plan is named by its id alone, and its lists of keys are not sent back.
  expect(executeRestore).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    planId: 'plan-1',
    confirm: true,
  });
  await button('Done').click();
  expect(onLeave).toHaveBeenCalledOnce();
});

// Each row has the end of the test's name, the fields that differ from the test plan, the texts to
// expect, and whether the restore can be confirmed. In the row with more changes than are shown,
// 1,900 and 300 make 2,200, and the test plan still lists 3 keys, which leaves 2,197. A cut scan
// cannot be confirmed although it has changes.
test.each<[string, Partial<RestorePlan>, string[], boolean]>([
  [
    'that cannot be undone',
    { versioningStatus: 'Suspended' },
    ['Restore writes can permanently replace or delete the current null version.'],
    true,
  ],
  [
    'that leaves out what may have existed',
    { uncertain: { count: 4, sampleKeys: ['trips/old.jpg'] }, forgottenAfterDays: 30 },
    [
      '4 keys are left as they are',
      'removes old versions after 30 days, and',
      'trips/old.jpg',
      '… and 3 more',
    ],
    true,
  ],
  [
    'that finds what was replaced for good',
    { overwritten: { count: 1, sampleKeys: ['trips/old.jpg'] }, sameContentCount: 1 },
    [
      '1 key is left as it is',
      'Whatever was there before is gone.',
      '1 of the keys to restore has the same content already',
    ],
    true,
  ],
  [
    'that may bring back something older',
    { outdated: { count: 1, sampleKeys: ['trips/a.jpg'] } },
    ['1 key may get back older content than at this time'],
    true,
  ],
  [
    'that can change nothing',
    {
      restoreCount: 0,
      deleteCount: 0,
      overwritten: { count: 1, sampleKeys: ['trips/old.jpg'] },
      forgottenAfterDays: 1,
    },
    [
      '1 key is left as it is',
      'removes old versions after 1 day, and',
      'Nothing else is different, so there is nothing to restore.',
    ],
    false,
  ],
  [
    'whose deletions are in doubt',
    { rulesUnknown: 'Access Denied' },
    ['those of this bucket could not be read: Access Denied'],
    true,
  ],
  [
    'with more changes than are shown',
    { restoreCount: 1_900, deleteCount: 300, mfaDelete: 'Enabled' },
    ['+ 2,197 more changes not shown (full plan will still execute)', 'MFA Delete is enabled'],
    true,
  ],
  [
    'of a cut scan',
    { truncated: true, totalScanned: 200_000 },
    ['Plan covers the first 200,000 entries only.', 'restore one folder after the other'],
    false,
  ],
  [
    'that only deletes',
    { restoreCount: 0, toRestore: [], deleteCount: 300 },
    ['Nothing comes back, and 300 files go'],
    true,
  ],
  [
    'without changes',
    { restoreCount: 0, deleteCount: 0, toRestore: [], toDelete: [] },
    ['Live state already matches the snapshot — nothing to restore.'],
    false,
  ],
])('a plan %s says so', async (_, more, texts, canConfirm) => {
  answerPlan(more);
  await showRollBack();
  for (const text of texts) await shows(text);
  // Checked after the texts, when the plan has arrived, so that a button disabled only during
  // loading is not taken for the final state.
  if (canConfirm) await expect.element(confirm).toBeEnabled();
  else await expect.element(confirm).toBeDisabled();
  await expectAccessible(dialog.element());
});

test('a plan that could not be made says why, and can be made again', async () => {
  const error = 'Ann is not authorized to perform: s3:GetBucketVersioning.';
  // Answers the first request only. The retry gets the plan set in beforeEach, which is why
  // confirm is enabled at the end.
  planRestore.mockResolvedValueOnce({ success: false, code: 'AccessDenied', error });
  await showRollBack();
  await shows('Plan unavailable');
  await shows(error);
  await shows('This sign-in lacks the permission s3:GetBucketVersioning here.');
  await expect.element(confirm).toBeDisabled();
  await button('Try again').click();
  await expect.element(confirm).toBeEnabled();
});

test('a declined review leads back to the same plan, whatever has changed in the bucket meanwhile', async () => {
  // Marks the newest versions as stale while the review is open, then declines. A plan tied to
  // those queries would be fetched again here.
  review.mockImplementationOnce(async () => {
    for (const queryKey of newestVersionKeys(moment)) await queries.invalidateQueries({ queryKey });
    return false;
  });
  await showRollBack();
  await confirm.click();
  // Waits until the review's promise has settled, so that the checks below see the state after the
  // refusal and not the one before the click.
  await expect.poll(() => review.mock.settledResults[0]?.type).toBe('fulfilled');
  await expect.element(confirm).toBeEnabled();
  await shows('trips/new.jpg');
  // The one call is that of the first render: the user comes back to the plan they had seen.
  expect(planRestore).toHaveBeenCalledOnce();
  expect(executeRestore).not.toHaveBeenCalled();
});

test('another profile during the review sends nothing', async () => {
  // The review is accepted, but for a profile that is no longer the current one, so the restore
  // must not be sent.
  review.mockImplementationOnce(async () => {
    switchProfile();
    return true;
  });
  await showRollBack();
  await confirm.click();
  // Looked for on the whole page, as this message need not be inside the dialog.
  await expect.element(page.getByText('You have switched to another connection meanwhile.')).toBeVisible();
  expect(executeRestore).not.toHaveBeenCalled();
});

test('names what has failed, and plans the rest anew', async () => {
  // Not a success, yet an outcome with counts, so the run counts as finished and its failures are
  // listed. Only one of the 1,500 is named, hence "+ 1,499 more".
  executeRestore.mockResolvedValueOnce({
    success: false,
    restored: 1,
    deleted: 0,
    unchanged: 3,
    failedCount: 1_500,
    failed: [{ key: 'trips/b.jpg', action: 'copy', error: 'It is archived.', code: 'InvalidObjectState' }],
    lackingCount: 1,
    lacking: [{ key: 'trips/a.jpg', lacks: 'its tags, which could not be read (Access Denied)' }],
  });
  await showRollBack();
  await confirm.click();
  await shows('Restore finished with 1,500 error(s). Restored 1; marked deleted 0.');
  await shows('3 keys had nothing left to change.');
  await shows('trips/b.jpgIt is archived. (InvalidObjectState)+ 1,499 more');
  await shows('trips/a.jpgits tags, which could not be read (Access Denied)');
  await expectAccessible(dialog.element());
  // Must be set before the click, since going back to the plan step asks for a new plan at once.
  // It holds what is left: the second object and no deletion.
  answerPlan({ restoreCount: 1, toRestore: plan.toRestore.slice(1), deleteCount: 0, toDelete: [] });
  await button('Try again').click();
  await shows('to restore1');
  expect(planRestore).toHaveBeenCalledTimes(2);
  await expect.element(confirm).toBeEnabled();
});

test('a refused restore says why; one that broke off, also how far it came', async () => {
  // An answer with a code and no counts. It ends the run as stopped with nothing done, so the
  // title says that it could not run.
  executeRestore.mockResolvedValueOnce({
    success: false,
    code: 'ScanTruncated',
    error: 'Too many versions.',
  });
  await showRollBack();
  await confirm.click();
  await shows('Restore could not runToo many versions.Code: ScanTruncated');
  // Reports 2 of 3 and then throws. The last progress is kept with the error, which changes the
  // title and adds how far it came. A plain Error has no code to show.
  executeRestore.mockImplementationOnce(async () => {
    tellProgress({ bucketName: 'photos', done: 2, total: 3 });
    throw new Error('The main process has ended.');
  });
  await button('Try again').click();
  await confirm.click();
  await shows('Restore did not finishThe main process has ended.It had come to 2 of 3 keys.');
});

test('a drill tells which versions could not be copied', async () => {
  // The request itself succeeds, but the sample is not ready. This is the case with counts and a
  // table, unlike the refused request below.
  drill.mockResolvedValueOnce({
    success: true,
    ready: false,
    sampled: 2,
    restoreCount: 2,
    deleteCount: 1,
    reversibleWrites: false,
    failures: [{ key: 'trips/b.jpg', error: 'It is archived.', code: 'InvalidObjectState' }],
  });
  await showRollBack();
  await button('Run recovery drill').click();
  await shows('Recovery sample needs attention');
  await shows('2 historical version(s) checked · 2 restore action(s) · 1 delete-marker action(s).');
  await shows('new restore writes would not be fully reversible');
  await shows('trips/b.jpgIt is archived. (InvalidObjectState)');
  await expectAccessible(dialog.element());
  // The drill gets the whole moment and the size of the sample, not the id of the plan.
  expect(drill).toHaveBeenCalledExactlyOnceWith({ ...moment, sampleSize: 20 });

  // A refused request has the same title as a sample that is not ready, here followed directly by
  // its message.
  drill.mockResolvedValueOnce({ success: false, code: 'SlowDown', error: 'Slow down.' });
  await button('Run recovery drill').click();
  await shows('Recovery sample needs attentionSlow down.');
});

test('a read-only profile sees the plan, and is told why nothing can be restored', async () => {
  answerApi(readOnlyProfile);
  await showRollBack();
  await shows('Read-only profile: restoring is disabled.');
  await shows('trips/new.jpg');
  // The button is marked with aria-disabled, so it can still be hovered and can explain itself in
  // a tooltip.
  await expect.element(confirm).toHaveAttribute('aria-disabled', 'true');
  await confirm.hover();
  await expect
    .element(page.getByRole('tooltip'))
    .toHaveTextContent('Read-only profile: restoring is disabled.');
  // Calls the element's own click, which aria-disabled does not stop. The button's handler has to
  // refuse it, and no review may open.
  (confirm.element() as HTMLElement).click();
  expect(review).not.toHaveBeenCalled();
});
