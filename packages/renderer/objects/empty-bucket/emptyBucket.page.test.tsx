/*
 * Drives the emptying of a bucket through the sidebar and the object list in a browser, against
 * faked answers. Shared variables steer the fakes: `keys` is what the bucket lists, `run` is the
 * pending request, and `tellProgress` is the listener that the code under test hands over.
 * `beforeEach` renews `keys`, `run` and the stores. A typical test renders the window, opens a
 * dialog by a window event and settles `run` when the emptying should end, so whatever the page is
 * to list afterwards must be in `keys` before that.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { Emptying } from '@corvane/bridge/objects/emptyBucket.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { connectionKey, credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { listingOf } from '../browser/fakeBucket.ts';
import { BucketObjectsList } from '../index.ts';
import { TestSidebar } from '../sidebar/TestSidebar.tsx';
import { emptyingBucketsStore, placeOf } from './emptyingBucketsStore.ts';

let keys: string[];
/**
 * Stays pending until a test resolves it, which holds an emptying in its running state for as long
 * as the test needs.
 */
let run: PromiseWithResolvers<Emptying>;
let tellProgress: Parameters<Api['onEmptyBucketProgress']>[0];
const emptyBucket = vi.fn<Api['emptyBucket']>();

const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });
const row = (name: string) => page.getByRole('row', { name: `Open object ${name}` });
const being = page.getByRole('region', { name: 'Emptying bucket photos' });
const open = (action = 'empty-bucket') =>
  sendWindowEvent('mirelo:sidebar-action', { action, bucket: 'photos' });

beforeEach(() => {
  keys = ['a.jpg', 'b.jpg'];
  run = Promise.withResolvers();
  // Reads `run` at each call, so a test can assign a fresh promise before a second attempt. One
  // fixed promise would end the retry at once.
  emptyBucket.mockReset().mockImplementation(() => run.promise);
  answerApi({
    emptyBucket,
    listObjectsForBucket: listingOf(() => keys),
    // Keeps the listener so that a test can report progress by hand. Unsubscribing does nothing
    // here.
    onEmptyBucketProgress(listener) {
      tellProgress = listener;
      return () => {};
    },
  });
  credentialsStore.setState({
    ...credentialsStore.getInitialState(),
    accessKeyId: 'AKIA1',
    region: 'eu-west-1',
    buckets: ['logs', 'photos'],
  });
  // The store belongs to the module and outlasts a rendered page. An entry left running would make
  // the next emptying of the same bucket return early.
  emptyingBucketsStore.setState(emptyingBucketsStore.getInitialState());
});

const showWindow = () =>
  render(
    inWindow(
      <div style={{ height: 600, display: 'flex' }}>
        <TestSidebar selectedBucket="photos" />
        <div style={{ flex: 1, minWidth: 0 }}>
          <BucketObjectsList
            selectedBucket="photos"
            currentPath=""
            requestedTool={undefined}
            onToolOpened={() => {}}
            onCurrentPathChange={() => {}}
          />
        </div>
      </div>,
    ),
  );

// A row holds the versioning status, the number of uploads, whether both listings are cut short,
// and the expected texts. Two versions in a full listing give "2 versions and 0 delete markers".
// In a truncated one the count is not known, so the text says all versions, and 1,000 uploads
// become "1,000+".
test.each([
  ['Disabled', 0, false, ['Any stored object versions and delete markers are permanently deleted too.']],
  [
    'Enabled',
    1,
    false,
    [
      'Versioning is enabled on this bucket. Every stored object version and delete marker will also be permanently deleted (2 versions and 0 delete markers), so previous versions cannot be restored afterwards.',
      '1 incomplete multipart upload will be aborted too, and their uploaded parts deleted.',
    ],
  ],
  [
    'Suspended',
    1_000,
    true,
    [
      'Versioning is suspended on this bucket. Every stored object version and delete marker will also be permanently deleted (all versions, not only the current objects), so previous versions cannot be restored afterwards.',
      '1,000+ incomplete multipart uploads will be aborted too, and their uploaded parts deleted.',
    ],
  ],
] as const)(
  'says what goes with versioning %s and %i uploads',
  async (status, uploads, isTruncated, texts) => {
    const listObjectVersions = vi.fn<Api['listObjectVersions']>();
    answerApi({
      getBucketVersioning: async () => ({ success: true, status, mfaDelete: 'Disabled' }),
      listObjectVersions: listObjectVersions.mockResolvedValue({
        success: true,
        versions: [{}, {}],
        deleteMarkers: [],
        isTruncated,
      }),
      countFiles: async () => ({ success: true, count: 1_200, isComplete: true }),
      listMultipartUploads: async () => ({ success: true, uploads: Array(uploads).fill({}), isTruncated }),
    });
    await showWindow();
    open();
    await expect.element(dialog).toHaveTextContent('It holds 1,200 files.');
    for (const text of texts) await expect.element(dialog).toHaveTextContent(text);
    // At 0 uploads the sentence about them has to be missing, which the expected texts alone would
    // not prove.
    await expect.poll(() => dialog.element().textContent?.includes('multipart')).toBe(uploads > 0);
    // `useBucketContents` counts versions once versioning is known and not Disabled, so the first
    // row expects no call.
    expect(listObjectVersions).toHaveBeenCalledTimes(status === 'Disabled' ? 0 : 1);
    await expectAccessible(dialog.element());
  },
);

test('a run goes on without its dialog, shows how far it is, and is sent once', async () => {
  await showWindow();
  await expect.element(row('a.jpg')).toBeVisible();
  open();
  // The second click must not send another request; the last assertion of this test counts them.
  await button('Empty bucket').dblClick();
  await expect.element(dialog).toHaveAccessibleName('Emptying "photos"');
  // `useEmptyBucket` compares the bucket's name and drops this report, then takes the next one.
  tellProgress({ bucketName: 'logs', deleted: 7, abortedUploads: 0 });
  tellProgress({ bucketName: 'photos', deleted: 1_000, abortedUploads: 1 });
  await expect.element(dialog).toHaveTextContent('1,000 objects deleted, 1 incomplete upload aborted');
  await expectAccessible(dialog.element());
  await userEvent.keyboard('{Escape}');
  await expect.element(being).toHaveTextContent('1,000 objects deleted, 1 incomplete upload aborted so far.');
  await expectAccessible(being.element());

  open('delete-bucket');
  await expect.element(page.getByText('It can be deleted as soon as that is done.')).toBeVisible();
  open();
  await expect.element(dialog).toHaveTextContent('1,000 objects deleted');
  await expect.element(button('Continue in background')).toHaveFocus();

  // Cleared before the run ends, because the end leads to a new listing, and that has to find
  // nothing.
  keys = [];
  run.resolve({ success: true, deleted: 1_500, abortedUploads: 2, uploadsNote: 'All is well.' });
  await expect
    .element(
      page.getByText(
        'Deleted 1,500 objects from "photos". Aborted 2 incomplete multipart uploads. All is well.',
      ),
    )
    .toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(page.getByText('This bucket is empty')).toBeVisible();
  expect(emptyBucket).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', abortMultipartUploads: true });
});

/**
 * Carries `failed`, so `describeRemains` passes the error on as it is, without a count in front.
 */
const locked = {
  success: false,
  deleted: 1,
  failed: 1,
  code: 'AccessDenied',
  error: '1 object(s) were deleted but 1 could not be; the bucket is not empty. First error: b.jpg.',
} as const;

test('what remains is told in the open dialog, or else by a toast and when it is opened again', async () => {
  await showWindow();
  open();
  await button('Empty bucket').click();
  run.resolve(locked);
  const notice = dialog.getByRole('alert');
  await expect.element(notice).toHaveTextContent(`Failed to empty bucket${locked.error}`);
  // The open dialog tells the failure itself, so a toast must not add a second alert.
  expect(page.getByRole('alert').elements()).toHaveLength(1);
  await expect.element(button('Cancel')).toBeEnabled();

  // The first promise is already settled, so the retry needs a new one before the click.
  run = Promise.withResolvers();
  await button('Empty bucket').click();
  await expect.element(notice).not.toBeInTheDocument();
  await button('Continue in background').click();
  await expect.element(being).toBeVisible();
  keys = ['b.jpg'];
  // Without `failed`, the count of 2,000 is put in front of the error, as `reason` below spells
  // out.
  run.resolve({ success: false, deleted: 2_000, error: 'You have signed out.' });
  const reason = '2,000 object(s) were deleted. You have signed out.';
  await expect.element(page.getByRole('alert')).toHaveTextContent(`Failed to empty bucketphotos: ${reason}`);
  await expect.element(row('b.jpg')).toBeVisible();
  expect(row('a.jpg').query()).toBeNull();
  open();
  await expect.element(notice).toHaveTextContent(reason);
  await button('Cancel').click();
  // `forgetEmptying` waits 500 ms before it removes an entry, hence the polling.
  await expect.poll(() => emptyingBucketsStore.getState().emptyingBuckets.size).toBe(0);
});

test('a tool that is asked for meanwhile does not open later', async () => {
  const onToolOpened = vi.fn();
  // Puts the bucket into the running state directly, with neither a dialog nor a request.
  emptyingBucketsStore.getState().setEmptyingBucket(placeOf(connectionKey(), 'photos'), {
    state: 'running',
    deleted: 0,
    abortedUploads: 0,
  });
  await render(
    inWindow(
      <BucketObjectsList
        selectedBucket="photos"
        currentPath=""
        requestedTool={{ tool: 'create-folder', nonce: 1 }}
        onToolOpened={onToolOpened}
        onCurrentPathChange={() => {}}
      />,
    ),
  );
  await expect.element(page.getByText('You can work in it as soon as that is done.')).toBeVisible();
  // The tool counts as opened although it was refused. That uses the request up, so it cannot come
  // back when the emptying ends.
  expect(onToolOpened).toHaveBeenCalled();
});

test('a bucket of the same name on another connection is not taken for the one that is being emptied', async () => {
  await showWindow();
  open();
  await button('Empty bucket').click();
  await expect.element(being).toBeInTheDocument();
  // Another profile name makes another connection key, so the same bucket name now leads to a
  // different place in the store.
  credentialsStore.setState({ profileName: 'other' });
  await expect.element(being).not.toBeInTheDocument();
  open();
  await expect.element(dialog).toHaveAccessibleName('Empty "photos"?');
  // Back on the first connection, the entry is found again: switching neither ended the run nor
  // removed it.
  credentialsStore.setState({ profileName: '' });
  await expect.element(being).toBeVisible();
});

test('nothing can be emptied on a read-only profile', async () => {
  answerApi(readOnlyProfile);
  await showWindow();
  open();
  await expect.element(dialog).toHaveTextContent('Read-only profile: emptying buckets is disabled.');
  await expect.element(button('Empty bucket')).toBeDisabled();
});
