/*
 * Runs the two-pane dialog in a browser against a faked api and checks what the user sees as well
 * as the requests that go out. The fixtures describe one comparison of two buckets and one of a
 * local folder with a bucket, and the hook before each test gives fresh mocks that answer with
 * them. Tests open the dialog through open or openFolder, then override single answers. Promises
 * that a test resolves itself hold a request open, so that the state in between can be looked at
 * or the panes changed meanwhile.
 */
import type { ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import type { PrefixComparison, PrefixRow } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import type {
  FolderComparison,
  SyncAction,
  SyncProgress,
  SyncRow,
} from '@corvane/bridge/two-panes/localSync.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { savedAccountsStore } from '../connections/index.ts';
import { answerApi, choose, expectAccessible, inWindow, review, savedAccount } from '../testing/index.ts';
import { QuestionHost } from '../ui/index.ts';
import { subscribeWindowEvent } from '../window/index.ts';
import { TwoPaneCompareDialog } from './TwoPaneCompareDialog.tsx';

const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Exists only while a comparison, a running sync or its failures are shown, so its absence means
 * that nothing counts as found.
 */
const result = page.getByRole('region', { name: 'Comparison' });
const question = page.getByRole('alertdialog');

const object = (key: string, eTag?: string) => ({ key, size: 10, eTag });
/**
 * One row for each case that matters here: a folder marker, a new object, a changed one, an equal
 * one, and one that only the right side has. Choosing the changes from left to right must yield
 * just "docs/new" and "other".
 */
const bucketRows: PrefixRow[] = [
  { relativeKey: 'docs/', status: 'left-only', checksum: 'unavailable', left: object('docs/') },
  { relativeKey: 'docs/new', status: 'left-only', checksum: 'unavailable', left: object('docs/new', '"1"') },
  { relativeKey: 'other', status: 'different', checksum: 'different', left: object('other', '"2"') },
  { relativeKey: 'same', status: 'match', checksum: 'metadata-only', left: object('same', '"3"') },
  { relativeKey: 'there', status: 'right-only', checksum: 'unavailable', right: object('there', '"4"') },
];
// This ETag differs from the left one and must come back in the transfer job as the state that was
// reviewed at the destination.
bucketRows[2]!.right = object('other', '"5"');

/**
 * The counts stay empty, so the tests rely on the number of rows and not on the numbers by status.
 */
function bucketsWith(rows: PrefixRow[], safeToApply = true): { success: true } & PrefixComparison {
  const side = { count: 4, region: 'eu-west-1', pages: 1, truncated: !safeToApply };
  return { success: true, rows, counts: {}, left: side, right: side, safeToApply, comparedAt: '' };
}

const item = (relativePath: string) => ({ relativePath, realName: relativePath, size: 10 });
/**
 * The line break in the last path is deliberate: the question before a deletion has to make it
 * visible.
 */
const folderRows: SyncRow[] = [
  { relativePath: 'new', status: 'source-only', checksum: 'unavailable', source: item('new') },
  {
    relativePath: 'other',
    status: 'different',
    checksum: 'unavailable',
    source: item('other'),
    target: item('other'),
  },
  { relativePath: 'old/\n1', status: 'target-only', checksum: 'unavailable', target: item('old/\n1') },
];
/**
 * Pairs each type with the folder row at the same index, so there may be no more types than rows.
 * For "copy", "copy", "delete" the counts become 2 copies and 1 deletion.
 */
const planOf = (...types: SyncAction['type'][]) => ({
  actions: types.map((type, row) => ({ type, ...item(folderRows[row]!.relativePath), reason: '' })),
  counts: Object.fromEntries(types.map((type) => [type, types.filter((one) => one === type).length])),
});
/**
 * The 2048 bytes of the remote side are expected again later, as the limit for verifying
 * checksums.
 */
const folder: { success: true } & FolderComparison = {
  success: true,
  planId: 'plan',
  expiresAt: '',
  rows: folderRows,
  safeToApply: true,
  local: { count: 2, truncated: false, skippedSymlinks: 0, bytes: 20 },
  remote: { count: 2, truncated: false, pages: 1, region: 'eu-west-1', bytes: 2048 },
  update: planOf('copy', 'skip', 'skip'),
  mirror: planOf('copy', 'copy', 'delete'),
  checksumsVerified: false,
};

const compareBuckets = vi.fn<typeof api.tier4ComparePrefixes>();
const compareFolder = vi.fn<typeof api.tier4CompareLocalS3>();
const listObjects = vi.fn<typeof api.listObjectsForBucket>();

beforeEach(async () => {
  // The stored state is read back first, so that it cannot replace the account set on the next
  // line.
  await savedAccountsStore.persist.rehydrate();
  savedAccountsStore.setState({ accounts: [savedAccount('Work')], activeAccountId: 'Work' });
  // Approves each review by default; resetting also drops the calls and one-time answers of the
  // test before.
  review.mockReset().mockResolvedValue(true);
  compareBuckets.mockReset().mockResolvedValue(bucketsWith(bucketRows));
  compareFolder.mockReset().mockResolvedValue(folder);
  listObjects.mockReset().mockResolvedValue({
    success: true,
    objects: [{ key: 'docs/', isFolder: true, size: 0 }],
    isTruncated: false,
  });
  answerApi({
    tier4ListAllBuckets: async () => ({
      success: true,
      buckets: ['backup', 'photos'].map((name) => ({ name, creationDate: '' })),
    }),
    listObjectsForBucket: listObjects,
    // Switching a pane to a local folder gets this path without a real dialog, and later
    // assertions expect it.
    tier4ShowFolderDialog: async () => ({ success: true, canceled: false, folderPath: '/home' }),
    tier4ListLocalFolder: async ({ folderPath }) => ({ success: true, folderPath, objects: [] }),
    tier4ComparePrefixes: compareBuckets,
    tier4CompareLocalS3: compareFolder,
  });
});

async function open() {
  const screen = await render(
    inWindow(
      <>
        <TwoPaneCompareDialog open bucketName="photos" onOpenChange={() => {}} />
        <QuestionHost />
      </>,
    ),
  );
  // The left pane starts at "photos", so the two panes show different buckets from here on.
  await choose('Select bucket for right pane', 'backup');
  return screen;
}

async function openFolder() {
  await open();
  // The left pane becomes the local source and the right one stays at "backup". Waiting for the
  // empty listing makes sure the folder is in place before a test compares.
  await page.getByRole('group', { name: 'left pane location type' }).getByText('Local').click();
  await expect.element(page.getByText('Folder is empty')).toBeVisible();
}

test('reviewed changes are copied, but not over what has come since; folders go by themselves', async () => {
  // Keeps the calls, so that the test can compare the jobs as a whole and in their order.
  const start = vi.fn<typeof api.crossProfileTransferStart>(async () => ({ success: true }) as never);
  answerApi({ crossProfileTransferStart: start });
  await open();
  await button('Dry-run compare').click();
  await expect.element(result).toHaveTextContent('5 paths compared');
  await expectAccessible();
  await button('Select left → right changes').click();
  await expect.element(page.getByText('2 reviewed change(s) selected.')).toBeVisible();
  // The folder is added to the two files chosen by the comparison, which makes three items but two
  // jobs: one for the files and one for the folder.
  await page.getByRole('checkbox', { name: 'Select docs in left pane' }).click();
  await button('Copy what is selected to the right pane').click();
  await expect.element(page.getByText('Started 2 durable copy jobs in Transfer Center.')).toBeVisible();
  const job = {
    operation: 'copy',
    strategy: 'auto',
    source: { accountId: 'Work', bucket: 'photos', prefix: '' },
    destination: { accountId: 'Work', bucket: 'backup', prefix: '' },
    options: { conflictPolicy: 'overwrite', versionMode: 'current' },
  };
  // Null stands for a key that the destination did not have when it was compared, the ETag for the
  // object that was there. The folder's job carries nothing of this kind.
  const reviewedDestination = { bucket: 'backup', etags: { 'docs/new': null, other: '"5"' } };
  expect(start.mock.calls).toEqual([
    [{ ...job, keys: ['docs/new', 'other'], options: { ...job.options, reviewedDestination } }],
    [
      {
        ...job,
        source: { ...job.source, prefix: 'docs/' },
        destination: { ...job.destination, prefix: 'docs/' },
      },
    ],
  ]);

  // Starting all jobs has emptied the selection, so it must be made again for the move.
  await expect.element(button('Copy what is selected to the right pane')).toBeDisabled();
  await button('Select left → right changes').click();
  await page.getByRole('checkbox', { name: 'Select docs in left pane' }).click();
  // The job for the files is accepted and the one for the folder refused, so the notice has to
  // tell of 1 started job.
  start.mockResolvedValueOnce({ success: true } as never);
  start.mockResolvedValueOnce({ success: false, error: 'The disk is full' });
  await button('Move what is selected to the right pane').click();
  await expect.element(question).toHaveTextContent('Move 3 items from photos/ → backup/?');
  await question.getByRole('button', { name: 'Move items' }).click();
  await expect
    .element(page.getByText('Started 1 durable job, then stopped: The disk is full.'))
    .toBeVisible();

  // The partial failure has kept the selection, which is why the copy button can be pressed again
  // without choosing anew.
  savedAccountsStore.setState({ activeAccountId: null });
  await button('Copy what is selected to the right pane').click();
  await expect.element(page.getByText('Save the active AWS profile before a bucket transfer.')).toBeVisible();
  // Two jobs from the copy and two from the move; the attempt without an account must not add a
  // fifth.
  expect(start).toHaveBeenCalledTimes(4);
});

test('what was found counts only while its two places are shown, and only as a whole', async () => {
  // Holds the comparison open, so that a pane can be changed before its answer comes.
  const late = Promise.withResolvers<typeof folder>();
  compareFolder.mockReturnValueOnce(late.promise);
  await openFolder();
  await button('Dry-run compare').click();
  await expect.element(button('Comparing…')).toBeDisabled();
  // The answer now belongs to a place that is no longer shown: the button has to recover, but no
  // result may appear.
  await choose('Select bucket for right pane', 'photos');
  late.resolve(folder);
  await expect.element(button('Dry-run compare')).toBeEnabled();
  await expect.element(result).not.toBeInTheDocument();
  // Going back to the compared bucket brings the result up without another comparison.
  await choose('Select bucket for right pane', 'backup');
  await expect.element(button('Mirror target')).toBeEnabled();

  // A failed verification must leave the earlier result usable, as the button checked below shows.
  compareFolder.mockResolvedValueOnce({ success: false, error: 'The objects have grown' });
  await button('Verify content checksums').click();
  await expect.element(page.getByText('The objects have grown')).toBeVisible();
  expect(compareFolder).toHaveBeenLastCalledWith({
    localPath: '/home',
    bucket: 'backup',
    prefix: '',
    localIsSource: true,
    maxObjects: 10_000,
    verifyChecksums: true,
    maxChecksumBytes: 2048,
  });
  await expect.element(button('Mirror target')).toBeEnabled();

  // With a capped inventory the result is still shown, but nothing can be applied or verified from
  // it.
  compareFolder.mockResolvedValueOnce({ ...folder, safeToApply: false });
  await button('Dry-run compare').click();
  await expect.element(result).toHaveTextContent('Inventory capped — narrow the folder');
  for (const name of ['Verify content checksums', 'Apply update', 'Mirror target'])
    await expect.element(button(name)).toBeDisabled();
});

test('a mirror names what it deletes, can be stopped, and tells what it has not done', async () => {
  // The sync stays open until the test resolves this, which leaves time to look at its progress
  // and to stop it.
  const ended = Promise.withResolvers<Awaited<ReturnType<typeof api.tier4ExecuteLocalS3Sync>>>();
  const execute = vi.fn(() => ended.promise);
  const stop = vi.fn<typeof api.tier4StopLocalS3Sync>(async () => ({ success: true }));
  let tell: (progress: SyncProgress) => void;
  answerApi({
    tier4ExecuteLocalS3Sync: execute,
    tier4StopLocalS3Sync: stop,
    // Keeps the listener, so that the test can send progress at a moment of its choosing.
    onLocalS3SyncProgress(listener) {
      tell = listener;
      return () => {};
    },
  });
  await openFolder();
  await button('Dry-run compare').click();
  // One of the two mirror copies goes to a path that the bucket already has, so it also counts as
  // overwritten.
  await expect.element(result).toHaveTextContent('2 mirror copies1 overwritten1 mirror deletions');
  await expectAccessible();
  await button('Mirror target').click();
  // The line break in the path shows as a visible sign, so the name cannot pass for two lines.
  await expect.element(question).toHaveTextContent('To be deleted in s3://backup/old/␊1');
  expect(review).toHaveBeenLastCalledWith(
    expect.objectContaining({ permissions: ['s3:PutObject', 's3:DeleteObject', 's3:GetObject'] }),
  );
  // The review alone must not start a mirror; its own question has to be answered first.
  expect(execute).not.toHaveBeenCalled();
  await question.getByRole('button', { name: 'Mirror target' }).click();
  // The total is known before any progress arrives: 2 copies and 1 deletion make 3.
  await expect.element(result).toHaveTextContent('Syncing: 0 of 3');
  expect(execute).toHaveBeenCalledWith({ planId: 'plan', mode: 'mirror', confirm: true });
  // The plan id has to equal that of the running sync, otherwise the news would be ignored.
  tell!({ planId: 'plan', done: 2, total: 3 });
  await expect.element(result).toHaveTextContent('Syncing: 2 of 3');
  await button('Stop').click();
  await expect.element(button('Stopping…')).toBeDisabled();
  expect(stop).toHaveBeenCalledWith({ planId: 'plan' });

  // Counted before the sync ends, so that a listing made afterwards can be told from the earlier
  // ones.
  const lists = listObjects.mock.calls.length;
  // A refusal that carries failures replaces the comparison by them, and the notice shows the
  // error of the whole.
  ended.resolve({
    success: false,
    error: '1 operation(s) failed',
    ...{ copied: 1, deleted: 0, skipped: 0, failed: 1 },
    failures: [{ relativePath: 'other', error: 'It was changed after the review' }],
  });
  await expect.element(result).toHaveTextContent('other: It was changed after the review');
  await expect.element(page.getByText('1 operation(s) failed')).toBeVisible();
  await expect.poll(() => listObjects.mock.calls.length).toBeGreaterThan(lists);
  // The list of failures offers a new comparison, whose answer makes the mirror available again.
  await button('Compare again').click();
  await expect.element(button('Mirror target')).toBeEnabled();
});

test('a finished sync leads to the folder of this computer, or to that of the bucket from elsewhere', async () => {
  const done = { success: true as const, copied: 1, deleted: 0, skipped: 0, failed: 0, failures: [] };
  const execute = vi.fn<typeof api.tier4ExecuteLocalS3Sync>(async () => done);
  const openLocal = vi.fn<typeof api.tier4OpenLocalFolder>(async () => ({ success: true }));
  answerApi({ tier4ExecuteLocalS3Sync: execute, tier4OpenLocalFolder: openLocal });
  const screen = await open();
  // Here the local folder is the target, so the finished sync has to lead to its path.
  await page.getByRole('group', { name: 'right pane location type' }).getByText('Local').click();
  await expect.element(page.getByText('Folder is empty')).toBeVisible();
  await button('Dry-run compare').click();
  await button('Apply update').click();
  await expect.element(page.getByText('Sync complete: 1 copied, 0 deleted, 0 preserved.')).toBeVisible();
  await button('Open folder').click();
  expect(openLocal).toHaveBeenCalledExactlyOnceWith({ folderPath: '/home' });

  const ended = Promise.withResolvers<typeof done>();
  // From now on a sync stays open until the dialog has been replaced.
  execute.mockReturnValue(ended.promise);
  await page.getByRole('group', { name: 'right pane location type' }).getByText('S3').click();
  await choose('Select bucket for right pane', 'backup');
  await page.getByRole('group', { name: 'left pane location type' }).getByText('Local').click();
  await expect.element(page.getByText('Folder is empty')).toBeVisible();
  await button('Dry-run compare').click();
  await button('Apply update').click();
  // The request must have gone out before the dialog is taken away, or there would be no sync left
  // to finish.
  await expect.poll(() => execute.mock.calls.length).toBe(2);
  // Takes the dialog off the screen while its sync still runs; the notice has to appear all the
  // same.
  await screen.rerender(inWindow('Another tool'));
  ended.resolve(done);
  // Subscribed before the click, since the event would otherwise be missed.
  const shown = new Promise((resolve) => subscribeWindowEvent('mirelo:show-folder', resolve));
  await button('Open folder').click();
  expect(await shown).toMatchObject({ bucket: 'backup', prefix: '' });
});

test('what is selected is deleted in groups, and a failure does not hold up the others', async () => {
  // More than two full groups of 1000, and all on the left side only, so that each row counts as a
  // change to select.
  const rows = Array.from({ length: 2500 }, (_, number) => ({
    relativeKey: `${number}`,
    status: 'left-only' as const,
    checksum: 'unavailable' as const,
    left: object(`${number}`),
  }));
  compareBuckets.mockResolvedValue(bucketsWith(rows));
  // Key "1500" lies in the second group, so just that group of 1000 fails. The first and the last
  // still go through, which gives 1000 + 500 = 1,500 deleted.
  const deleteObjects = vi.fn<typeof api.deleteObjects>(async ({ keys }) =>
    keys.includes('1500') ? { success: false, error: 'Slow down' } : { success: true, deleted: keys.length },
  );
  answerApi({ deleteObjects });
  await open();
  await button('Dry-run compare').click();
  await button('Select left → right changes').click();
  await button('Delete selected items from left pane').click();
  await expect.element(question).toHaveTextContent('Delete 2500 files?');
  await question.getByRole('button', { name: 'Delete items' }).click();
  await expect
    .element(
      page.getByText(
        'Delete partially failed: 1,500 of 2,500 items deleted, 1,000 failed. First error: Slow down',
      ),
    )
    .toBeVisible();
  // The third group is sent although the second has failed.
  expect(deleteObjects.mock.calls.map(([{ keys }]) => keys.length)).toEqual([1000, 1000, 500]);
});

test('what is deleted lies in the bucket that is shown, though the one before is listed late', async () => {
  // The listing of the first bucket stays open until the pane already shows another one.
  const late = Promise.withResolvers<ObjectListing>();
  // Both buckets hold the same key and differ in size alone, so a mix-up could not be noticed by
  // the name.
  const listed = (size: number): ObjectListing => ({
    success: true,
    objects: [{ key: 'a.txt', isFolder: false, size }],
    isTruncated: false,
  });
  listObjects.mockImplementation(({ bucketName }) =>
    bucketName === 'photos' ? late.promise : Promise.resolve(listed(1)),
  );
  const deleted = Promise.withResolvers<Awaited<ReturnType<typeof api.deleteObjects>>>();
  const deleteObjects = vi.fn(() => deleted.promise);
  answerApi({ deleteObjects });
  const screen = await open();
  await choose('Select bucket for left pane', 'backup');
  await page.getByRole('checkbox', { name: 'Select a.txt in left pane' }).click();
  // The late listing arrives after the file was selected, and must change neither the bucket nor
  // the selection.
  late.resolve(listed(2));
  await button('Delete selected items from left pane').click();
  // The full address in the question shows which bucket the key is taken from.
  await expect.element(question).toHaveTextContent('s3://backup/a.txt');
  await question.getByRole('button', { name: 'Delete items' }).click();
  // Waits for the request itself, so that the dialog is replaced only once the deletion is under
  // way.
  await expect.poll(() => deleteObjects.mock.calls).toEqual([[{ bucketName: 'backup', keys: ['a.txt'] }]]);

  // Whoever opens another tool meanwhile hears of it, too.
  await screen.rerender(inWindow('Another tool'));
  deleted.resolve({ success: true, deleted: 1 });
  await expect.element(page.getByText('Deleted 1 item')).toBeVisible();
});
