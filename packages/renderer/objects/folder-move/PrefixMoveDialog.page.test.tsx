/*
 * Drives the folder move dialog in a browser against a faked `api`, from the typed path through
 * the plan to the started move. Before each test the region and the mocks are set back to an
 * ordinary plan and successful answers; a test then replaces single answers before the step that
 * needs them. Progress is sent by hand through `tellProgress`, which is set when the page
 * subscribes. The last test needs no dialog and asks the tool itself.
 */
import type { JobReply } from '@corvane/bridge/failure.ts';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { PrefixMovePlan, PrefixMovePlanRequest } from '@corvane/bridge/objects/folderMovePlan.ts';
import type { PrefixMovePlanProgress, StartPrefixMoveRequest } from '@corvane/bridge/objects/folderMoves.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../testing/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { folderMove } from './folderMove.tool.ts';
import { PrefixMoveDialog } from './PrefixMoveDialog.tsx';

/**
 * The figures agree with one another: 1000 + 200 objects make 1200, and 1500 + 36 bytes make 1536,
 * shown as 1.50 KB. A test that overrides one of them gets the others unchanged.
 */
const planOf = (changes: Partial<PrefixMovePlan> = {}): PrefixMovePlan => ({
  id: 'first',
  bucketName: 'photos',
  sourcePrefix: 'trips/Norway/',
  destinationPrefix: 'trips/Oslo/',
  objectCount: 1200,
  totalBytes: 1536,
  exact: true,
  storageClasses: [
    { storageClass: 'STANDARD', objects: 1000, bytes: 1500 },
    { storageClass: 'GLACIER', objects: 200, bytes: 36 },
  ],
  largeObjects: 0,
  versioning: 'Off',
  requests: { putClassRequests: 2000, getClassRequests: 5000, deleteRequests: 1200 },
  warnings: [],
  sample: [{ from: 'trips/Norway/1.jpg', to: 'trips/Oslo/1.jpg' }],
  ...changes,
});
type PlanReply = Awaited<ReturnType<typeof api.prefixMovePlan>>;
const planned = (changes?: Partial<PrefixMovePlan>): PlanReply => ({ success: true, plan: planOf(changes) });

const plan = vi.fn<(request: PrefixMovePlanRequest) => Promise<PlanReply>>();
const start = vi.fn<(request: StartPrefixMoveRequest) => Promise<JobReply<PrefixMoveJob>>>();
const onOpenChange = vi.fn();
/**
 * Holds the listener last registered, so a test has to wait until the dialog is counting before it
 * calls this.
 */
let tellProgress: (progress: PrefixMovePlanProgress) => void;

/**
 * Locators search the page when they are used, so they can be declared before anything is
 * rendered.
 */
const dialog = page.getByRole('dialog');
const field = page.getByLabelText('New folder path');
/**
 * Matches the beginning of the label, which goes on with or without the request cost.
 */
const tick = page.getByRole('checkbox', { name: /^I reviewed the object count/ });
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Retries until the text is there. A string may match a part, and the texts of neighbouring
 * elements run together without blanks, as in "Objects1,200Data1.50 KB".
 */
const shows = (text: string | RegExp) => expect.element(dialog).toHaveTextContent(text);

async function show(currentPath = 'trips/Norway/') {
  const props = { isOpen: true, onOpenChange, bucketName: 'photos', currentPath };
  await render(inWindow(<PrefixMoveDialog {...props} />));
  // Keys typed before the field has focus would be lost. With the focus comes the selection of the
  // path's last part, which typing then replaces.
  await expect.element(field).toHaveFocus();
}

beforeEach(() => {
  regionStore.setState({ region: 'us-east-1' });
  review.mockReset().mockResolvedValue(true);
  plan.mockReset().mockResolvedValue(planned());
  // The dialog waits for this answer but does not read the job, so an empty one will do.
  start.mockReset().mockResolvedValue({ success: true, job: {} as PrefixMoveJob });
  onOpenChange.mockReset();
  answerApi({
    prefixMovePlan: plan,
    prefixMoveStart: start,
    onPrefixMovePlanProgress(listener) {
      tellProgress = listener;
      return () => {};
    },
  });
});

test('a folder is renamed from the keyboard alone, once its plan was looked over', async () => {
  await show();
  await shows('Choose a different path.');
  await expect.element(button('Review move')).toBeDisabled();
  // Replaces the selected "Norway", which makes the path trips/Oslo, and submits the form.
  await userEvent.keyboard('Oslo{Enter}');
  await expect.element(tick).toHaveFocus();
  expect(plan).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    sourcePrefix: 'trips/Norway/',
    destinationPrefix: 'trips/Oslo/',
  });
  // 2,000 PUT-class requests at $0.01 and 5,000 GET-class requests at $0.0020 come to $0.012,
  // shown as $0.01.
  await shows('Objects1,200Data1.50 KBOver 5 GB0Est. request cost$0.01');
  await shows('(PUT-class)2,000$0.01HEAD verification and tag reads (GET-class)5,000$0.0020DELETE1,200Free');
  await shows('Priced for us-east-1');
  await shows('Storage classes: STANDARD 1,000, GLACIER 200.');
  // The plan carries one sample out of 1,200 objects, which leaves 1,199.
  await shows('trips/Norway/1.jpgtrips/Oslo/1.jpg+1,199 more');
  await expectAccessible(dialog.element());

  await shows('Permissions: s3:ListBucket, s3:GetObject, s3:PutObject, s3:DeleteObject, ');

  // Without the tick Enter does nothing: a plan is on display, so no review is due, and the move
  // may not start yet. The blank in the next keys sets the tick.
  await userEvent.keyboard('{Enter}');
  expect(start).not.toHaveBeenCalled();
  await userEvent.keyboard(' {Enter}');
  await expect.element(page.getByText('Folder move started')).toBeVisible();
  expect(start).toHaveBeenCalledExactlyOnceWith({
    planId: 'first',
    confirm: true,
    // The audit log names the bucket.
    bucketName: 'photos',
  });
  // `onOpenChange` is a mock and `isOpen` stays true, so the dialog is asked to close but remains
  // on the page.
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
  // The plan was the review.
  expect(review).not.toHaveBeenCalled();

  const opened = vi.fn();
  // Subscribes at once; what the call returns is run when the test ends.
  onTestFinished(subscribeWindowEvent('mirelo:open-transfers', opened));
  await button('Open Transfers').click();
  expect(opened).toHaveBeenCalledOnce();
});

// An outcome with a full stop at its end is the refusal shown; any other is the destination prefix
// that the plan is asked for. "a/bc" passes because it begins with "a/b" but not with "a/b/", and
// an empty path asks for the bucket root.
test.each<[typed: string, currentPath: string, outcome: string]>([
  ['a/b', 'a/b/', 'Choose a different path.'],
  ['/a/b/', 'a/b/', 'Choose a different path.'],
  ['a/b/c', 'a/b/', 'A folder cannot be moved inside itself.'],
  ['a/bc', 'a/b/', 'a/bc/'],
  ['a', 'a/b/', 'a/'],
  [' c ', 'a/b/', 'c/'],
  // Another folder than the one without the blank.
  [' a/c', ' a/b/', ' a/c/'],
  ['', 'a/b/', ''],
])('“%s” in place of %s: %s', async (typed, currentPath, outcome) => {
  await show(currentPath);
  await field.fill(typed);
  const isRefused = outcome.endsWith('.');
  if (isRefused) {
    await shows(outcome);
    await expect.element(button('Review move')).toBeDisabled();
  }
  // Pressed for a refused path too: the empty list of calls below shows that no plan was asked
  // for.
  await userEvent.keyboard('{Enter}');
  if (!isRefused) await expect.element(tick).toBeVisible();
  expect(plan.mock.calls.map(([{ destinationPrefix }]) => destinationPrefix)).toEqual(
    isRefused ? [] : [outcome],
  );
});

test('a review tells how far it is, and its late answer is dropped once another path is typed', async () => {
  // Holds the first review open until the plan of the second one has been ticked.
  const slow = Promise.withResolvers<PlanReply>();
  plan.mockReturnValueOnce(slow.promise);
  await show();
  await userEvent.keyboard('Oslo{Enter}');
  await shows('Counting objects…');
  const place = { bucketName: 'photos', sourcePrefix: 'trips/Norway/' };
  tellProgress({ ...place, scannedObjects: 43_000, scannedBytes: 1024 });
  // Progress names its folder. This message is about another one, so the count has to stay at
  // 43,000.
  tellProgress({ ...place, sourcePrefix: 'other/', scannedObjects: 50_000, scannedBytes: 1024 });
  await shows('Counting objects… 43,000 found (1.00 KB)');

  // Typing drops the running review, and its count goes with it.
  await field.fill('trips/Bergen');
  await expect.element(dialog).not.toHaveTextContent('Counting objects…');
  plan.mockResolvedValueOnce(planned({ id: 'second' }));
  await userEvent.keyboard('{Enter}');
  await tick.click();
  // The first plan arrives last. Were it still accepted, the move would start with the id "first".
  slow.resolve(planned());
  await button('Start move').click();
  await expect.poll(() => start.mock.calls).toEqual([[expect.objectContaining({ planId: 'second' })]]);
});

test('each path has to be reviewed', async () => {
  await show();
  await userEvent.keyboard('Oslo{Enter}');
  await tick.click();
  await field.fill('trips/Bergen');
  await expect.element(tick).not.toBeInTheDocument();
  // The tick belongs to a plan's id, so the new plan needs another one; with "first" again it
  // would appear ticked.
  plan.mockResolvedValueOnce(planned({ id: 'second' }));
  await userEvent.keyboard('{Enter}');
  await expect.element(tick).not.toBeChecked();
});

test('what was not counted to its end is told so', async () => {
  // An inexact plan gives lower bounds, which the "+" after both figures tells.
  plan.mockResolvedValueOnce(planned({ exact: false }));
  await show();
  await userEvent.keyboard('Oslo{Enter}');
  await shows('Objects1,200+Data1.50 KB+');
});

test('what could not be reviewed or started is told, and can be reviewed again', async () => {
  plan.mockResolvedValueOnce({ success: false, error: 'Access Denied', code: 'AccessDenied' });
  await show();
  await userEvent.keyboard('Oslo{Enter}');
  // The alert names the permission that a review needs and ends with the message that was
  // received.
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(/s3:ListBucket .+\(Access Denied\)$/);
  await button('Review move').click();
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();

  // A refused start drops the plan, so the tick goes away and the same path can be reviewed again
  // without typing.
  start.mockResolvedValueOnce({
    success: false,
    error: 'The move review expired. Review the folder again.',
  });
  await tick.click();
  await button('Start move').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('The move review expired.');
  await expect.element(tick).not.toBeInTheDocument();
  plan.mockResolvedValueOnce(planned({ id: 'second' }));
  await button('Review move').click();
  await expect.element(tick).not.toBeChecked();
  expect(dialog.getByRole('alert').elements()).toEqual([]);
  expect(onOpenChange).not.toHaveBeenCalled();
});

test.each<[what: string, arrange: () => void, reason: string]>([
  [
    'an empty folder',
    () => {
      // `as const` keeps `severity` the literal 'blocking', which is the value the dialog looks
      // for.
      const warnings = [{ id: 'empty', severity: 'blocking', message: 'No objects were found.' } as const];
      plan.mockResolvedValue(planned({ objectCount: 0, sample: [], warnings }));
    },
    'No objects were found.',
  ],
  ['a read-only profile', () => answerApi(readOnlyProfile), 'Read-only profile: moving folders is disabled.'],
])('%s can be reviewed, but not moved', async (_, arrange, reason) => {
  arrange();
  await show();
  // Both cases get as far as a plan. What bars the start is a blocking warning in one and the
  // profile in the other.
  await userEvent.keyboard('Oslo{Enter}');
  await shows(reason);
  await expect.element(tick).toBeDisabled();
  await expect.element(button('Start move')).toBeDisabled();
  await expectAccessible(dialog.element());
});

test('a Region without rates says so', async () => {
  // Without rates neither the PUT-class nor the GET-class price is known, and so there is no total
  // either.
  regionStore.setState({ region: 'xx-moon-1' });
  await show();
  await userEvent.keyboard('Oslo{Enter}');
  await shows('Est. request costRate unavailable');
  await shows('(PUT-class)2,000—');
  await shows('No public request rates are bundled for xx-moon-1.');
});

test('where AWS bills nothing there is not a word about costs', async () => {
  // `beforeEach` does not reset the credentials, so this test puts them back itself, even when it
  // fails.
  const before = credentialsStore.getState();
  onTestFinished(() => void credentialsStore.setState(before, true));
  // With such an endpoint the priced region is empty, which takes the costs out of the
  // description, the table and the label of the tick.
  credentialsStore.setState({ endpointUrl: 'https://storage.test' });
  await show();
  await userEvent.keyboard('Oslo{Enter}');
  await shows('I reviewed the object count and warnings.');
  await expect.element(dialog.getByRole('table')).not.toHaveTextContent(/Estimate|Free/);
  await expect.element(dialog).not.toHaveTextContent(/cost|price/i);
});

test('the root has no name to change, and a folder that begins with "/" would be taken for another', () => {
  // `refusal` is optional on a tool, hence the `?.`. An `undefined` among the results means that
  // nothing speaks against opening the dialog.
  const refusalOf = (currentPath: string) =>
    folderMove.refusal?.({ bucketName: 'photos', currentPath, items: [] })?.title;
  expect(['', '/a/', 'a/'].map(refusalOf)).toEqual([
    'Open a folder first',
    "Can't move this folder",
    undefined,
  ]);
});
