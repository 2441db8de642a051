/*
 * Drives the tool for editing in place through a real button in the browser, with the bridge calls
 * and the review replaced by mocks. A small component calls the tool's two hooks the way a menu
 * would, so a click runs through the block reasons, the review and the start request, and the
 * outcome is read from toasts and from the button's text. The session store and the mocks are
 * shared by the tests, so they are reset before each one.
 */
import { sampleEditSession } from '@corvane/bridge/edit-in-place/sampleEditSession.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useBucketVersioning } from '../../bucket-settings/index.ts';
import { answerApi, inWindow, listedFile, review } from '../../testing/index.ts';
import { type ObjectListItem, subscribeWindowEvent } from '../../window/index.ts';
import { editInPlaceStore } from '../editInPlaceStore.ts';
import { editInPlace } from './editInPlace.tool.ts';

/**
 * Stands in for the request that opens an object. Tests override its answer to hold it back, let
 * it fail or report a stop.
 */
const start = vi.fn<typeof api.editInPlaceStart>();
const session = sampleEditSession();

/** The tool as a menu and the command palette have it. */
function Place({ item }: { item: ObjectListItem }) {
  const subject = { bucketName: 'photos', currentPath: 'trip/', items: [item] };
  const offer = editInPlace.useOffer!(subject);
  const act = editInPlace.useAction!('photos');
  // The action reads the versioning status without requesting it, so this call has to load it. The
  // button stays disabled until then; an earlier click would pass on an undefined status, and the
  // review would lack 'Versioning is on'.
  const versioning = useBucketVersioning('photos');
  return (
    <button type="button" disabled={versioning.isPending} onClick={() => act(subject)}>
      Edit {offer?.obstacle}
    </button>
  );
}
const show = (item = listedFile('trip/notes.md')) => render(inWindow(<Place item={item} />));
const button = page.getByRole('button', { name: /^Edit/ });
const toast = (title: string) => page.getByRole('status').filter({ hasText: title });

// The store lives at module level and outlasts a rendered component, so a session left by one test
// would make the next skip the review.
beforeEach(() => {
  editInPlaceStore.setState({ sessions: [] });
  review.mockReset().mockResolvedValue(true);
  start.mockReset().mockResolvedValue({ success: true, session });
  answerApi({
    editInPlaceStart: start,
    getBucketVersioning: async () => ({ success: true, status: 'Enabled', mfaDelete: 'Disabled' }),
  });
});

test('an object opens once, after the review, however long that takes', async () => {
  // Held open by hand, so that the object stays in the state of being opened while the second
  // click is tested.
  const reply = Promise.withResolvers<Awaited<ReturnType<typeof start>>>();
  start.mockReturnValue(reply.promise);
  await show();
  await button.click();
  await expect.element(toast('Opening notes.md…')).toBeVisible();
  const details = expect.arrayContaining([expect.stringContaining('Versioning is on')]);
  expect(review.mock.calls).toMatchObject([
    [{ resource: 's3://photos/trip/notes.md', usage: { bytes: 1536 }, details }],
  ]);
  await expect.element(button).toHaveTextContent('Opening for editing…');
  const opened = vi.fn();
  // The second click must open the transfers panel and start nothing. The listener is added after
  // the first click and removed by end(), so it counts just that one event.
  const end = subscribeWindowEvent('mirelo:open-transfers', opened);
  await button.click();
  await expect.element(toast('Already opening notes.md')).toBeVisible();
  end();
  expect(opened).toHaveBeenCalledOnce();
  expect(start).toHaveBeenCalledExactlyOnceWith({ bucket: 'photos', key: 'trip/notes.md' });

  // A failure must also take the object off the list of those being opened, or the button would
  // keep its obstacle and the object could not be tried again.
  reply.resolve({ success: false, code: 'DOWNLOAD_FAILED', error: 'The disk is full.' });
  await expect.element(page.getByRole('alert')).toHaveTextContent("Can't edit in placeThe disk is full.");
  await expect.element(button).toHaveTextContent(/^Edit$/);
});

test('one that is open already is only shown again', async () => {
  // The sample session has to match the bucket, the key and a status that counts as open. The
  // request then goes through the change that has no review, yet still calls start.
  editInPlaceStore.setState({ sessions: [session] });
  await show();
  await button.click();
  await expect.poll(() => start.mock.calls.length).toBe(1);
  expect(review).not.toHaveBeenCalled();
});

test.each<[string, () => unknown]>([
  ['the review is declined', () => review.mockResolvedValue(false)],
  [
    'the user stops the download',
    () => start.mockResolvedValue({ success: false, code: 'STOPPED', error: 'Stopped.' }),
  ],
])('nothing has failed when %s', async (_, happens) => {
  happens();
  await show();
  await button.click();
  // Waits until the review was asked for, since a missing alert would prove nothing before the
  // click has taken effect.
  await expect.poll(() => review.mock.calls.length).toBe(1);
  await expect.element(button).toHaveTextContent(/^Edit$/);
  expect(page.getByRole('alert').query()).toBeNull();
});

test('what cannot be edited says why, and asks nothing of the bucket', async () => {
  // Two obstacles at once: the button's text looks at the storage class alone, while the click
  // tests the file type before the archive, so the toast speaks of .exe files.
  await show(listedFile('trip/setup.exe', { storageClass: 'GLACIER' }));
  await expect.element(button).toHaveTextContent('Restore the object from Glacier first');
  await button.click();
  await expect.element(toast("Can't edit in place")).toHaveTextContent('.exe files');
  expect(review).not.toHaveBeenCalled();
});
