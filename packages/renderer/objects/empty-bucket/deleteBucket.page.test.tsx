/*
 * Drives the deletion of a bucket from the sidebar menu in a real browser, with the bridge's
 * answers mocked. Each test opens the dialog for “photos” through the same helper and then checks
 * the dialog, the stored bucket list or the query cache. Answers that are held back as promises
 * let a test look at the state between a request and its answer, which is where most of the rules
 * lie.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { isOpenedUnlisted, openUnlisted } from '../bucket-list/unlistedBuckets.ts';
import { TestSidebar } from '../sidebar/TestSidebar.tsx';

const deleteBucket = vi.fn<Api['deleteBucket']>();
const refreshBuckets = vi.fn<Api['refreshBuckets']>();
const listObjectVersions = vi.fn<Api['listObjectVersions']>();

/**
 * Builds a version listing in which only the lengths matter, so its entries are empty objects.
 * isTruncated stands for a bucket with more than one listing returns.
 */
const holding = (versions: number, deleteMarkers: number, isTruncated = false) =>
  ({
    success: true,
    versions: Array(versions).fill({}),
    deleteMarkers: Array(deleteMarkers).fill({}),
    isTruncated,
  }) as const;
/**
 * Reads the store anew on each call, so that it can be polled.
 */
const buckets = () => credentialsStore.getState().buckets;
const dialog = page.getByRole('dialog');
/**
 * Needs the exact name, as a button whose name merely contains “Delete” would match otherwise.
 */
const confirm = page.getByRole('button', { name: 'Delete', exact: true });

// By default the bucket is empty, its deletion succeeds, and the refreshed list no longer has it.
// Spreading the initial state undoes what an earlier test changed in the connection, such as its
// profile name.
beforeEach(() => {
  deleteBucket.mockReset().mockResolvedValue({ success: true });
  refreshBuckets.mockReset().mockResolvedValue({ success: true, buckets: ['logs'] });
  listObjectVersions.mockReset().mockResolvedValue(holding(0, 0));
  answerApi({ deleteBucket, refreshBuckets, listObjectVersions });
  credentialsStore.setState({
    ...credentialsStore.getInitialState(),
    accessKeyId: 'AKIA1',
    buckets: ['logs', 'photos'],
  });
});

/**
 * Takes a query client so that a test can fill its cache beforehand; otherwise each call gets a
 * fresh one.
 */
async function ask(queryClient = new QueryClient()) {
  await render(
    inWindow(
      <QueryClientProvider client={queryClient}>
        <TestSidebar />
      </QueryClientProvider>,
    ),
  );
  await page.getByRole('button', { name: 'Actions for bucket photos' }).click();
  await page.getByRole('menuitem', { name: 'Delete Bucket' }).click();
  await expect.element(dialog).toHaveAccessibleName('Delete "photos"?');
}

// The last column says whether Delete is enabled after the look. It is true for the denied
// listing, since not knowing the contents doesn't prevent the attempt.
test.each([
  ['nothing', holding(0, 0), 'This will permanently remove the bucket.', true],
  ['one version', holding(1, 0), 'it still holds 1 stored object version.', false],
  ['both', holding(3, 1), 'it still holds 3 stored object versions and 1 delete marker.', false],
  [
    'more than is counted',
    holding(900, 100, true),
    'it still holds more than 1,000 stored object versions and delete markers.',
    false,
  ],
  [
    'what nobody may see',
    { success: false, error: 'Access Denied', code: 'AccessDenied' } as const,
    "Corvane couldn't check whether this bucket is empty.",
    true,
  ],
])('a bucket that holds %s', async (_, contents, text, canBeDeleted) => {
  // Held back so that the state during the look can be checked before any result arrives.
  const look = Promise.withResolvers<typeof contents>();
  listObjectVersions.mockReturnValue(look.promise);
  await ask();
  await expect.element(dialog).toHaveTextContent('Checking whether the bucket is empty…');
  await expect.element(confirm).toBeDisabled();
  look.resolve(contents);
  await expect.element(dialog).toHaveTextContent(text);
  // Read straight from the element, because the text awaited above shows that the result has been
  // rendered.
  expect((confirm.element() as HTMLButtonElement).disabled).toBe(!canBeDeleted);
  await expectAccessible(dialog.element());
});

test('a deleted bucket leaves the list at once, and stays away while S3 still lists it', async () => {
  const answer = Promise.withResolvers<Awaited<ReturnType<Api['refreshBuckets']>>>();
  // The refresh stays unanswered at first, so that the next check on the list can pass only if the
  // bucket is removed without waiting for it.
  refreshBuckets.mockReturnValue(answer.promise);
  inspectorStore.setState({
    recentObjects: ['logs', 'photos'].map((bucket) => ({ bucket, key: 'a', at: 1 })),
  });
  await ask();
  // A double click, to prove together with the call count below that only one deletion is sent.
  await confirm.dblClick();
  await expect.poll(buckets).toEqual(['logs']);
  // The late answer still lists “photos” and adds “new”. Only the former may be filtered out,
  // which leaves “logs” and “new”.
  answer.resolve({ success: true, buckets: ['logs', 'new', 'photos'] });
  await expect.element(dialog).not.toBeInTheDocument();
  expect(buckets()).toEqual(['logs', 'new']);
  // The deleted bucket's button is gone, so its neighbour has the keyboard.
  await expect.element(page.getByRole('button', { name: 'Select bucket: logs' })).toHaveFocus();
  expect(deleteBucket).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos' });
  expect(inspectorStore.getState().recentObjects.map(({ bucket }) => bucket)).toEqual(['logs']);
});

test('nothing that was read of it is shown of another bucket with its name', async () => {
  // With an infinite stale time the seeded regions count as fresh, so an entry missing at the end
  // was removed by the deletion.
  const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  // “logs” is seeded as well, to show that the other bucket's entry survives.
  for (const bucket of ['photos', 'logs']) queryClient.setQueryData(['bucketRegion', bucket], 'eu-west-1');
  openUnlisted('photos');
  await ask(queryClient);
  await confirm.click();
  await expect.element(dialog).not.toBeInTheDocument();
  const known = queryClient.getQueryCache().findAll({ queryKey: ['bucketRegion'] });
  expect(known.map(({ queryKey }) => queryKey[1])).toEqual(['logs']);
  expect(isOpenedUnlisted('photos')).toBe(false);
});

test('an answer that comes after a switch leaves the buckets of the new connection alone', async () => {
  const answer = Promise.withResolvers<{ success: true }>();
  deleteBucket.mockReturnValue(answer.promise);
  await ask();
  await confirm.click();
  // Waits until the request is out, so that the switch falls between it and its answer.
  await expect.poll(() => deleteBucket.mock.calls).toHaveLength(1);
  // The new connection has a “photos” of its own, which must not be taken for the one just
  // deleted.
  credentialsStore.setState({ profileName: 'other', buckets: ['photos', 'theirs'] });
  answer.resolve({ success: true });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(buckets()).toEqual(['photos', 'theirs']);
});

test('one that others have filled meanwhile is refused, and leads to its emptying with the keyboard', async () => {
  await ask();
  // The first look has to end before the answers change. Otherwise it could already find the 2
  // versions, and Delete would be disabled instead of refused.
  await expect.element(dialog).toHaveTextContent('This will permanently remove the bucket.');
  listObjectVersions.mockResolvedValue(holding(2, 0));
  deleteBucket.mockResolvedValue({ success: false, code: 'BucketNotEmpty', error: 'Not empty' });
  await confirm.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Bucket Not Empty');
  await expect.element(dialog).toHaveTextContent('it still holds 2 stored object versions.');
  // A refused deletion must leave the bucket in the list.
  expect(buckets()).toContain('photos');

  // Pressed by key and not by mouse, to check that the focus moves into the dialog that follows,
  // where it lands on Cancel.
  (page.getByRole('button', { name: 'Empty first…' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).toHaveAccessibleName('Empty "photos"?');
  await expect.element(page.getByRole('button', { name: 'Cancel' })).toHaveFocus();
});

test('nothing can be deleted on a read-only profile', async () => {
  // Must come before the dialog is rendered, so that the profile is read-only from the start. The
  // bucket is empty here, so the profile alone keeps Delete disabled after the look.
  answerApi(readOnlyProfile);
  await ask();
  await expect.element(dialog).toHaveTextContent('Read-only profile: deleting buckets is disabled.');
  await expect.element(confirm).toBeDisabled();
});
