/*
 * Runs the private search dialog in a browser against a faked api, from listing a folder through
 * indexing to finding a file. Before each test, the fakes are set to an index of 14 files, a plan
 * of 15 and a user who accepts every review; a test then replaces just the answers it is about.
 * The number of indexed files is a shared variable that the faked stats read at each call, so a
 * fake build can change what the dialog sees next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { PrivateSearchDialog } from './PrivateSearchDialog.tsx';

/**
 * Typed as the literal true, so that objects made from it keep matching the successful kind of
 * reply instead of widening to boolean.
 */
const success = true as const;
const found = { bucket: 'papers', key: 'notes/a.txt', size: 1536, indexedAt: 0, matchedTerms: 2 };
/**
 * The counts return in the expected texts: 15 files, 2048 bytes as 2.00 KB, and 1 file too large.
 * The 3 files skipped for their type are not told to the user.
 */
const plan = {
  id: 'p1',
  objectCount: 15,
  totalBytes: 2048,
  pages: 1,
  skippedLarge: 1,
  skippedType: 3,
  complete: true,
  expiresAt: '',
};
const dialog = page.getByRole('dialog');
/**
 * Matches the whole name. By default a part of it would do, and "Search" could then find more than
 * one button.
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
let objectCount: number;

beforeEach(() => {
  // The reset also drops answers queued with mockResolvedValueOnce, so a refusal left over from
  // one test cannot reach the next.
  review.mockReset().mockResolvedValue(true);
  objectCount = 14;
  answerApi({
    onBulkProgress: () => () => {},
    privateSearchStats: async () => ({ success, objectCount, sourceBytes: 2048, lastIndexedAt: 1 }),
    privateSearchPlan: async () => ({ success, plan }),
  });
});

/**
 * Opens the dialog on the folder notes/ and hands back unmount, with which a test can leave it in
 * the middle of a build.
 */
const open = async () => {
  const openTool = vi.fn();
  const { unmount } = await render(
    inWindow(
      <PrivateSearchDialog
        isOpen
        onOpenChange={() => {}}
        bucketName="papers"
        currentPath="notes/"
        openTool={openTool}
      />,
    ),
  );
  return { openTool, unmount };
};

test('indexes the folder that is shown in two steps, and names what it could not read', async () => {
  objectCount = 0;
  const failures = [{ key: 'notes/b.txt', error: 'AccessDenied: No' }];
  const outcome = { partial: true, indexed: 14, failed: 1, failures };
  const build = vi.fn<typeof api.privateSearchBuild>(async () => {
    // From here on the stats tell of 14 files. The search field at the end can only appear if the
    // index is read again after a build that has failed in part.
    objectCount = 14;
    return { success: false, error: '1 object(s) could not be indexed', ...outcome };
  });
  answerApi({ privateSearchBuild: build });
  await open();
  await expect.element(dialog).toHaveTextContent('Nothing is indexed yet');
  await expectAccessible(dialog.element());
  await button('Look for text files').click();
  await expect.element(dialog).toHaveTextContent('15 text files, 2.00 KB. 1 file left out as too large.');
  await button('Index 15 files').click();
  await expect.element(dialog).toHaveTextContent('notes/b.txtAccessDenied: No');
  await expect.element(dialog.getByRole('searchbox')).toBeVisible();
  const asked = { planId: 'p1', confirm: true, runId: expect.any(String) };
  expect(build).toHaveBeenCalledExactlyOnceWith(asked);
  // Each step asks for its own review: the listing with its number of requests, the build with the
  // files and bytes of the plan.
  expect(review.mock.calls.map(([{ operation, usage }]) => [operation, usage])).toEqual([
    ['s3-private-index', { requestCount: 100, bytes: 0 }],
    ['s3-private-index', { objectCount: 15, bytes: 2048 }],
  ]);
});

test('shows how far an indexing is, also to who comes back to it, and keeps a plan that was not accepted', async () => {
  // Keeps the build open until the test resolves it, so the progress can be looked at for as long
  // as needed.
  const ended = Promise.withResolvers<void>();
  const build = vi.fn<typeof api.privateSearchBuild>(async () => {
    await ended.promise;
    return { success, partial: false, indexed: 15, failed: 0, failures: [] };
  });
  answerApi({ privateSearchBuild: build });
  const first = await open();
  await button('Look for text files').click();
  review.mockResolvedValueOnce(false);
  await button('Index 15 files').click();
  // The listing asked once and the refused build a second time. Waiting for both makes sure that
  // the next click is a new attempt.
  await expect.poll(() => review).toHaveBeenCalledTimes(2);
  await button('Index 15 files').click();
  await expect.element(dialog).toHaveTextContent('0 of 15 files');
  // Leaves while the build is still pending. The second dialog starts with empty state, so the
  // progress it shows must come from outside the component.
  await first.unmount();
  await open();
  await expect.element(dialog).toHaveTextContent('0 of 15 files');
  await expect.element(button('Clear index')).toBeDisabled();
  ended.resolve();
  // The count is gone and the second dialog never had a plan, which brings back the first step.
  await expect.element(button('Look for text files')).toBeVisible();
  // The button was clicked twice, but the refused click must not have reached the api.
  expect(build).toHaveBeenCalledOnce();
});

test('offers no index of a folder that it could not list to its end', async () => {
  answerApi({ privateSearchPlan: async () => ({ success, plan: { ...plan, complete: false } }) });
  await open();
  await button('Look for text files').click();
  await expect.element(dialog).toHaveTextContent('Open a smaller folder');
  await expect.element(button('Index 15 files')).not.toBeInTheDocument();
});

test('finds files by whole words and leads to them', async () => {
  const search = vi.fn<typeof api.privateSearchSearch>(async () => ({
    success,
    results: [found],
    terms: 2,
    unsearchable: 0,
  }));
  answerApi({ privateSearchSearch: search });
  const { openTool } = await open();
  await dialog.getByRole('searchbox').fill('heron pike');
  // Typing alone must not search, as the words may be unfinished.
  expect(search).not.toHaveBeenCalled();
  await button('Search').click();
  await expect.element(dialog.getByText('1 file', { exact: true })).toBeVisible();
  await expectAccessible(dialog.element());
  await dialog.getByRole('button', { name: 'a.txt' }).click();
  expect(openTool).toHaveBeenCalledWith('object-preview', expect.objectContaining({ currentPath: 'notes/' }));
});

// The second reply leaves out terms, which counts as 0 searchable words. The third has files that
// cannot be searched, and the last is a failed request whose own message is shown.
test.each([
  [{ success, results: [], terms: 2, unsearchable: 0 }, 'No indexed file has all of these words.'],
  [{ success, results: [] }, 'A word has at least two letters or digits.'],
  [{ success, results: [], terms: 2, unsearchable: 14 }, '14 files of this bucket cannot be searched'],
  [{ success: false as const, error: 'The OS keychain is unavailable' }, 'The OS keychain is unavailable'],
])('tells why nothing was found: %j', async (reply, told) => {
  answerApi({ privateSearchSearch: async () => reply });
  await open();
  await dialog.getByRole('searchbox').fill('heron pike');
  await button('Search').click();
  await expect.element(dialog).toHaveTextContent(told);
  // With 14 files left out of the search, saying that no indexed file has the words would claim
  // too much.
  if (told.includes('cannot')) await expect.element(dialog).not.toHaveTextContent('No indexed file');
});
