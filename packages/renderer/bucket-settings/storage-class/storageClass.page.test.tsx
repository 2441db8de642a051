/*
 * Runs the storage class dialog in a browser page against a faked API. One test checks that the
 * analysis waits for a click and shows its shares; the other follows a transition through closing
 * and reopening the dialog to its errors and the tag restore. The transition's promise and
 * progress listener are held in module variables, so a test decides when each step happens.
 * `beforeEach` renews the promise and resets the stores.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { StorageClassChange } from '@corvane/bridge/cost/storageClass.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { classChangesStore } from './classChangesStore.ts';
import { GatedStorageClassDialog } from './StorageClassDialog.tsx';

let run: PromiseWithResolvers<StorageClassChange>;
/**
 * Set only when the code under test subscribes, so a test may call it only after it has started a
 * transition.
 */
let tellProgress: Parameters<Api['onStorageClassUpdateProgress']>[0];
const getBucketStorageAnalysis = vi.fn<Api['getBucketStorageAnalysis']>();
const storageClassRestoreSavedTags = vi.fn<Api['storageClassRestoreSavedTags']>();
beforeEach(() => {
  // Accepts each review by default, so changes go ahead without a test having to answer.
  review.mockReset().mockResolvedValue(true);
  run = Promise.withResolvers();
  // The store lives at module level and outlasts a rendered dialog; without this reset a change
  // from one test would show up in the next.
  classChangesStore.setState(classChangesStore.getInitialState());
  answerApi({
    getBucketStorageAnalysis,
    storageClassRestoreSavedTags,
    updateBucketStorageClass: () => run.promise,
    onStorageClassUpdateProgress(listener) {
      tellProgress = listener;
      return () => {};
    },
  });
  credentialsStore.setState({ ...credentialsStore.getInitialState(), accessKeyId: 'AKIA1' });
});
/**
 * The key changes with `isOpen`, so closing and reopening mounts a new dialog and drops component
 * state. What is still shown afterwards must come from outside it.
 */
const dialog = (isOpen: boolean, tab: string) =>
  inWindow(
    <GatedStorageClassDialog
      key={`${isOpen}`}
      {...{ isOpen, tab, bucketName: 'photos', currentPath: '', items: [], objectKey: '', size: undefined }}
      requestedAt={0}
      onOpenChange={() => {}}
      openTool={() => {}}
      onGone={() => {}}
      clearSelection={() => {}}
    />,
  );
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('counts a bucket by storage class only when it is asked to', async () => {
  // The share is one of bytes, not of objects: Glacier has 100 of 300 bytes, hence 33.3%, though
  // it holds 1 of 4 objects.
  getBucketStorageAnalysis.mockResolvedValue({
    success: true,
    totalObjects: 4,
    totalSize: 300,
    truncated: true,
    scanLimit: 4,
    analyzedAt: '2027-01-02T00:00:00Z',
    storageClasses: [
      { storageClass: 'STANDARD', objectCount: 3, totalSize: 200 },
      { storageClass: 'GLACIER', objectCount: 1, totalSize: 100 },
    ],
  });
  await render(dialog(true, 'analyzer'));
  await expect.element(page.getByText('Ready to analyze')).toBeVisible();
  // Has to come before the click, as this is what proves that opening the tab alone starts no
  // scan.
  expect(getBucketStorageAnalysis).not.toHaveBeenCalled();
  await button('Run analysis').click();
  await expect.element(page.getByText('Partial results')).toBeVisible();
  await expect.element(page.getByRole('row', { name: 'Glacier Flexible 1 100 33.3%' })).toBeVisible();
  await expectAccessible();
});

test('a change goes on behind the closed dialog, which then tells what has stayed and what has lost its tags', async () => {
  const { rerender } = await render(dialog(true, 'transition'));
  await button('Apply Transition').click();
  await expect.element(button('Continue in background')).toBeVisible();
  // Sent before the dialog closes, so the "3 of 5 objects" seen after reopening was kept and not
  // just received.
  tellProgress({ bucketName: 'photos', done: 3, total: 5 });
  await rerender(dialog(false, 'transition'));
  await rerender(dialog(true, 'transition'));
  await expect.element(page.getByText('3 of 5 objects')).toBeVisible();

  // Although `success` is false, the reply has an `updatedCount`, so the hook treats it as an
  // outcome with details and not as a plain failure.
  run.resolve({
    success: false,
    updatedCount: 3,
    errors: ['a', 'b'].map((key) => ({ key, code: 'AccessDenied', error: `${key} is locked` })),
    tagMismatchCount: 1,
    tagMismatches: [{ key: 'c', savedTagCount: 1, currentTagCount: 0, reason: 'Tags were dropped' }],
    tagRestoreRunId: 'run',
    tagRestoreAvailable: 1,
    tagsUnverified: 0,
    warning: '',
  });
  for (const text of ['a is locked', 'b is locked', 'Tags were dropped (1 saved, 0 now)'])
    await expect.element(page.getByText(text)).toBeVisible();

  // The object counts as skipped and nothing remains: the case in which the panel must list the
  // reason without a success toast.
  storageClassRestoreSavedTags.mockResolvedValue({
    success: true,
    restored: 0,
    failed: [],
    skipped: [{ key: 'c', reason: 'It was replaced' }],
    remaining: 0,
  });
  await button('Re-apply saved tags (1)').click();
  await button('Re-apply tags').click();
  await expect.element(page.getByText('It was replaced')).toBeVisible();
  // Nothing was put back, so nothing says so.
  await expect.element(page.getByText('Tags re-applied')).not.toBeInTheDocument();
});
