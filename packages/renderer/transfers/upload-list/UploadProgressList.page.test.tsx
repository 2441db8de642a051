/*
 * Drives a mounted `UploadProgressList` in a browser by pushing the events that the main process
 * sends, then reads the page, the store and the query cache. `beforeEach` puts a map of listeners
 * behind the `api` subscriptions, empties the shared `uploadRows` store and mounts the list anew.
 * The helpers `begin`, `progress`, `end` and `endRequest` push events with defaults for one bucket
 * and owner. Drawing lags behind the events, so checks on the page poll until they hold, and a
 * plain `expect` needs such a wait before it.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { countEnds } from '@corvane/bridge/transfers/uploadEnd.ts';
import type {
  StartUploadsRequest,
  UploadAddress,
  UploadOutcome,
  UploadProgress,
  UploadSessionOutcome,
} from '@corvane/bridge/transfers/uploads.ts';
import { QueryClient, QueryClientProvider, QueryObserver } from '@tanstack/react-query';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { UploadProgressList } from './UploadProgressList.tsx';
import { openUploadList, uploadListStore, uploadRows } from './uploadListStore.ts';
import type { NavigateToUpload } from './useUploadActions.tsx';

/**
 * Limits `push` to these subscriptions, and ties each name to the type of its payload.
 */
type Events = Pick<
  Api,
  | 'onUploadProcessingStarted'
  | 'onUploadProgress'
  | 'onUploadFileComplete'
  | 'onUploadsCanceled'
  | 'onUploadSessionComplete'
>;

/** Pushes an event as the main process does. */
let push: <Name extends keyof Events>(name: Name, value: Parameters<Parameters<Events[Name]>[0]>[0]) => void;
/**
 * Made anew for each test, so that listings cached or invalidated by one do not reach the next.
 */
let client: QueryClient;
const navigate = vi.fn<NavigateToUpload>();

beforeEach(async () => {
  // Holds one listener for each name; a second subscription to the same event would take the place
  // of the first.
  const listeners = new Map<string, (value: never) => void>();
  // The assertion lets a push without a subscriber throw, where it would otherwise go unnoticed.
  push = (name, value) => listeners.get(name)!(value as never);
  const subscribe = (name: keyof Events) => (listener: (value: never) => void) => {
    listeners.set(name, listener);
    return () => listeners.delete(name);
  };
  answerApi({
    onUploadProcessingStarted: subscribe('onUploadProcessingStarted'),
    onUploadProgress: subscribe('onUploadProgress'),
    onUploadFileComplete: subscribe('onUploadFileComplete'),
    onUploadsCanceled: subscribe('onUploadsCanceled'),
    onUploadSessionComplete: subscribe('onUploadSessionComplete'),
  });
  // The rows live in a module and outlast a test. Those still running are stopped first, since
  // clearing takes only what has finished, and the poll waits for the view to catch up.
  uploadRows.stopAll('');
  uploadRows.clearFinished();
  await expect.poll(() => uploadRows.view.getState()).toMatchObject({ current: [], earlier: [] });
  // Without this a list that one test has closed would stay closed in the next.
  uploadListStore.setState({ isOpen: false, isDismissed: false });
  navigate.mockReset().mockResolvedValue(true);
  client = new QueryClient();
  await render(
    <QueryClientProvider client={client}>
      <ToastProvider>
        <div className="flex h-dvh flex-col">
          <main className="flex-1">
            <input aria-label="Elsewhere" />
          </main>
          <UploadProgressList
            selectedBucketName="photos"
            currentS3Path="2026/"
            currentRegion="eu-west-1"
            onNavigateToUpload={navigate}
          />
        </div>
      </ToastProvider>
    </QueryClientProvider>,
  );
  // The last test may have left the pointer on the list, which then stays where it is.
  await page.getByLabelText('Elsewhere').hover();
});

const owner: Owner = { identity: 'ana', endpoint: 'aws', profileName: 'work' };
const target = { bucketName: 'photos', profileName: 'work', region: 'eu-west-1', owner };
const begin = () => push('onUploadProcessingStarted', { itemCount: 1, message: '' });
/**
 * `news` comes last and so overrides the defaults, such as the bucket or the owner. With the total
 * of 1000 bytes, 250 bytes read as 25%.
 */
const progress = (s3Key: string, transferredBytes: number, news: Partial<UploadProgress> = {}) =>
  push('onUploadProgress', {
    s3Key,
    filePath: `/home/ana/${s3Key}`,
    transferredBytes,
    totalBytes: 1000,
    ...target,
    ...news,
  });
/**
 * Ends in success unless told otherwise, so a failing or paused end has to set `success` to false
 * itself.
 */
const end = (s3Key: string, outcome: Partial<UploadOutcome> = {}) =>
  push('onUploadFileComplete', {
    s3Key,
    filePath: `/home/ana/${s3Key}`,
    success: true,
    ...target,
    ...outcome,
  });
/**
 * The overall success and the counts are derived from `results`, so that the parts of the event
 * agree with each other.
 */
const endRequest = (results: UploadSessionOutcome['results'], isStopped = false) =>
  push('onUploadSessionComplete', {
    requestId: '1',
    results,
    overallSuccess: results.every(({ success }) => success),
    isStopped,
    counts: countEnds(results),
    ...target,
  });

const list = page.getByRole('region', { name: 'Upload Progress' });
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Matches any text within a line, so it finds lines by status or bucket as well as by file name.
 */
const row = (name: string) => list.getByRole('listitem').filter({ hasText: name });
/**
 * Gives the drawn uploads from top to bottom. The preparing line and the heading have no button
 * with a title, and so drop out.
 */
const names = () =>
  [...list.element().querySelectorAll('li button[title]')].map(({ textContent }) => textContent);

test('shows a request from its start to its end, and leaves the keyboard where it is', async () => {
  const listing = ['bucketObjects', 'photos', '2026/', 'eu-west-1'];
  // An entry for the folder on show, so that the finished upload has a listing to invalidate.
  client.setQueryData(listing, {});
  page.getByLabelText('Elsewhere').element().focus();
  begin();
  await expect.element(row('Preparing uploads...')).toBeVisible();
  // `ahead` tells of files that have no line yet: 1998 of them and the two shown make the 2,000
  // active.
  progress('2026/a.jpg', 0, {
    statusMessage: 'Queued for upload...',
    ahead: { requestId: '1', fileCount: 1998 },
  });
  progress('2026/b.jpg', 250);
  await expect.element(row('a.jpg')).toHaveTextContent('Queued for upload...Pending');
  await expect.element(row('b.jpg')).toHaveTextContent('250 Bytes of 1000 Bytes25%');
  await expect.element(list).toHaveTextContent('2,000 active');
  await expect.element(list).not.toHaveTextContent('Preparing uploads...');
  await expect.element(page.getByLabelText('Elsewhere')).toHaveFocus();

  end('2026/a.jpg', { checksumVerified: true, checksumCRC32: 'AAAA==' });
  end('2026/b.jpg', { success: false, error: 'Access denied.' });
  // Files that were there already are told of at the end only.
  endRequest([
    { s3Key: '2026/c.jpg', success: true, skipped: true },
    { s3Key: '2026/a.jpg', success: true },
    { s3Key: '2026/b.jpg', success: false, error: 'Access denied.' },
  ]);
  await expect.element(row('a.jpg').getByLabelText('Checksum verified')).toBeVisible();
  await expect.element(row('b.jpg')).toHaveTextContent('Access denied.Failed');
  await expect.element(row('c.jpg')).toHaveTextContent('Already there, not replaced');
  // The file that was kept, c.jpg, counts as neither failed nor done.
  await expect.element(list).toHaveTextContent('1 failed1 done');
  await expect.element(page.getByText('1 done, 1 failed. Send the rest from the upload list.')).toBeVisible();
  expect(client.getQueryState(listing)?.isInvalidated).toBe(true);
  await expectAccessible();
});

test('grows with its uploads though it has come up under the pointer, until that moves', async () => {
  progress('2026/a.jpg', 250);
  await expect.element(list).toBeVisible();
  const height = () => list.element().getBoundingClientRect().height;
  const before = height();
  // Only a `pointerover` is sent, with no move after it, as when the list comes up under a resting
  // pointer. The panel must not hold its height yet.
  list.element().dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));
  for (const name of ['b', 'c', 'd']) progress(`2026/${name}.jpg`, 250);
  await expect.poll(height).toBeGreaterThan(before);
});

test('stays where it is under the pointer, however many files come', async () => {
  progress('2026/a.jpg', 250);
  const cancel = button('Cancel a.jpg');
  // Hovering moves the pointer over the panel, which then holds its height.
  await cancel.hover();
  const top = () => cancel.element().getBoundingClientRect().top;
  const before = top();
  for (const name of ['b', 'c', 'd']) progress(`2026/${name}.jpg`, 250);
  // The new line has to be there first, or the next check would pass before anything had changed.
  await expect.element(row('b.jpg')).toBeInTheDocument();
  expect(top()).toBe(before);
  await page.getByLabelText('Elsewhere').hover();
  // Once the pointer has left, the panel grows upwards again, so its first line moves to a smaller
  // top.
  await expect.poll(top).toBeLessThan(before);
});

test('claims no share of a file whose size is not known yet', async () => {
  progress('2026/a.zip', 500, { totalBytes: 0, statusMessage: 'Downloading source URL…' });
  // The pattern is anchored at both ends, so a percentage drawn after the message would fail it.
  await expect.element(row('a.zip')).toHaveTextContent(/^a.zip500 Bytes.*Downloading source URL…$/);
});

test('pauses, goes on, and cancels, also what is paused', async () => {
  const asked: [string, UploadAddress][] = [];
  // Resolved by hand further down, so that the waiting state can be seen before the answer comes.
  const retried = Promise.withResolvers<{ s3Key: string; success: false; error: string }>();
  const answer = (what: string) => async (upload: UploadAddress) => {
    asked.push([what, upload]);
    return { success: true as const };
  };
  answerApi({
    pauseUpload: answer('pause'),
    cancelUpload: answer('cancel'),
    retryFileUpload: () => retried.promise,
  });
  progress('a.bin', 500);
  await button('Pause a.bin').click();
  await expect.element(row('a.bin')).toHaveTextContent('Upload paused — resume when ready');
  // The focus shows that the pause button has become the retry button without being replaced; the
  // Enter key relies on it.
  await expect.element(button('Retry upload a.bin')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(row('a.bin')).toHaveTextContent('Waiting in queue…');
  // A failed answer shows in two places: its error on the line, and an alert.
  retried.resolve({ s3Key: 'a.bin', success: false, error: 'The file is gone.' });
  await expect.element(row('a.bin')).toHaveTextContent('The file is gone.');
  await expect.element(page.getByRole('alert').filter({ hasText: 'Retry Failed' })).toBeVisible();

  progress('b.bin', 500);
  // This upload is paused by an event and not by a click, and must be just as open to cancelling.
  end('b.bin', { success: false, paused: true, error: 'Upload paused by user' });
  await expect.element(list).toHaveTextContent('1 paused');
  await button('Cancel b.bin').click();
  const question = page.getByRole('alertdialog', { name: 'Cancel Upload?' });
  await expectAccessible(question.element());
  await button('Cancel Upload').click();
  // The line says so once the request has been answered, before the event of its end is pushed.
  await expect.element(row('b.bin')).toHaveTextContent('Upload canceled');
  end('b.bin', { success: false, manuallyCanceled: true, error: 'Upload canceled by user' });
  await expect.element(button('Retry upload b.bin')).toBeVisible();
  // The retry of a.bin is missing here, as its mock does not record the call.
  expect(asked).toEqual([
    ['pause', { bucketName: 'photos', s3Key: 'a.bin', owner }],
    ['cancel', { bucketName: 'photos', s3Key: 'b.bin', owner }],
  ]);
});

test('stays where it is while a file is cancelled, and says of none that it was which had been sent by then', async () => {
  answerApi({ cancelUpload: async () => ({ success: true }) });
  // Forty lines of 28 pixels are more than the panel can show, so the list has to scroll.
  for (let file = 10; file < 50; file++) progress(`${file}.jpg`, 0);
  const cancel = button('Cancel 13.jpg');
  await cancel.hover();
  const top = () => row('13.jpg').element().getBoundingClientRect().top;
  const before = top();
  await cancel.click();
  // Ten files, 13.jpg among them, finish while the question is still open.
  for (let file = 10; file < 20; file++) end(`${file}.jpg`);
  // Waits on the store and not on the page, so that the answer is given only after all ten ends
  // have been taken in.
  await expect.poll(() => uploadRows.view.getState().counts.completed).toBe(10);
  await button('Cancel Upload').click();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  // Its end came before the user's answer, so the line must stay complete and no message may claim
  // a cancellation.
  await expect.element(row('13.jpg')).toHaveTextContent('Upload complete');
  expect(top()).toBe(before);
  await expect.element(page.getByText('Upload Cancelled')).not.toBeInTheDocument();
});

test('cancels everything, and says when that is refused', async () => {
  const cancelAllUploads = vi.fn<Api['cancelAllUploads']>();
  answerApi({ cancelAllUploads });
  progress('a.bin', 500);
  progress('b.bin', 0);
  // Known by its end alone. As a paused upload it still counts among the 3 that the question
  // names.
  end('c.bin', { success: false, paused: true });
  cancelAllUploads.mockResolvedValueOnce({ success: false, error: 'A part could not be removed.' });
  // The first round is refused and the second accepted. Both questions name 3 uploads, so a
  // refusal must not have ended any of them.
  for (const outcome of ['A part could not be removed.', 'All uploads stopped: 3 cancelled.']) {
    await button('Cancel all').click();
    await expect
      .element(page.getByRole('alertdialog'))
      .toHaveTextContent('This will cancel 3 active upload(s).');
    await button('Cancel All Uploads').click();
    await expect.element(page.getByText(outcome)).toBeVisible();
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
    // Takes effect in the second round, as the first answer was set for one call only.
    cancelAllUploads.mockResolvedValue({ success: true });
  }
  await expect.element(list).toHaveTextContent('3 cancelled');
});

test('what was cancelled stays, also what had not had its turn, and is sent again together', async () => {
  const theirs = { ...owner, identity: 'bob', profileName: 'play' };
  // Compares by reference, so the owner has to come through the list as the very object that was
  // pushed.
  const startFileUploads = vi.fn(async ({ owner }: StartUploadsRequest) =>
    owner === theirs
      ? { success: false as const, error: 'This belongs to “play”.' }
      : { success: true as const },
  );
  answerApi({ startFileUploads, cancelAllUploads: async () => ({ success: true }) });
  const all = Array.from({ length: 300 }, (_, file) => `2026/${file}.jpg`);
  begin();
  for (const key of all.slice(0, 37)) {
    progress(key, 1);
    end(key);
  }
  // Of the 300 files 37 are done and this one is on its way, which leaves 262 waiting.
  progress(all[37]!, 500, { ahead: { requestId: '1', fileCount: 262 } });
  await button('Cancel all').click();
  const waiting = all.slice(38).map((s3Key) => ({ s3Key, filePath: `/home/ana/${s3Key}` }));
  // The waiting files had no lines of their own; this event names them, so that they can be shown
  // as cancelled and sent again.
  push('onUploadsCanceled', { requestId: '1', files: waiting, ...target });
  await button('Cancel All Uploads').click();
  // The one on its way and the 262 that waited make 263.
  await expect.element(page.getByText('All uploads stopped: 37 done, 263 cancelled.')).toBeVisible();
  // Marked as stopped, so although only one file is in the results, no message about an incomplete
  // upload may come up.
  endRequest([{ s3Key: all[0]!, success: true }], true);
  await expect.element(list).toHaveTextContent('37 done263 cancelled');
  await expect.element(page.getByText('Upload Incomplete')).not.toBeInTheDocument();
  await expectAccessible(list.element());

  // Same bucket but another owner, which has to lead to a request of its own.
  progress('b.jpg', 1, { owner: theirs });
  end('b.jpg', { success: false, manuallyCanceled: true, owner: theirs });
  await button('Retry cancelled').click();
  await expect.element(page.getByText('This belongs to “play”.')).toBeVisible();
  const items = all.slice(37).map((name) => ({ name, path: `/home/ana/${name}` }));
  // One request for each owner, the first with all 263 files, and a refusal of the second does not
  // hold back the first.
  expect(startFileUploads.mock.calls).toEqual([
    [{ bucketName: 'photos', s3BasePrefix: '', items, owner }],
    [{ bucketName: 'photos', s3BasePrefix: '', items: [expect.anything()], owner: theirs }],
  ]);
  begin();
  progress(all[37]!, 0, { statusMessage: 'Queued', ahead: { requestId: '2', fileCount: 262 } });
  // The new request takes up all 263 files again. The 37 done and b.jpg, whose retry was refused,
  // make the 38 finished.
  await expect.element(list).toHaveTextContent(/263 active.*38 finished/);
  // When asked whether to replace what has come meanwhile, the user decides against it.
  push('onUploadSessionComplete', {
    requestId: '2',
    overallSuccess: false,
    results: [],
    counts: countEnds([]),
  });
  // The end without results turns the 262 waiting files back to cancelled, while the one with a
  // line of its own stays active.
  await expect.element(list).toHaveTextContent('1 active262 cancelled');
});

test('listings learn of new files while others are on their way, and long ones in the end', async () => {
  const read = vi.fn(async () => ({ pages: [{}, {}] }));
  const queryKey = ['bucketObjects', 'photos', '2026/', 'eu-west-1'];
  // The infinite `staleTime` stops the query from reading again by itself, so a second read has to
  // come from an invalidation. Its two pages make it the long listing of this test.
  const stop = new QueryObserver(client, { queryKey, queryFn: read, staleTime: Infinity }).subscribe(
    () => {},
  );
  const elsewhere = ['bucketObjects', 'photos', 'old/', 'eu-west-1'];
  client.setQueryData(elsewhere, {});
  progress('2026/a.jpg', 1);
  progress('2026/b.jpg', 1);
  end('2026/a.jpg');
  await expect.poll(() => client.getQueryState(elsewhere)?.isInvalidated).toBe(true);
  // The short listing has been invalidated while b.jpg is still on its way, but the long one has
  // had just its first read.
  expect(read).toHaveBeenCalledOnce();
  // Nothing is drawn any more once the window is hidden.
  const frames: FrameRequestCallback[] = [];
  // Frames are collected and not run, so the listing has to learn of the last end without any
  // drawing.
  const hidden = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((draw) => frames.push(draw));
  // The real function is restored first, and the frames held back are then handed to it, so that
  // no later test waits for a drawing that never comes.
  onTestFinished(() => {
    hidden.mockRestore();
    frames.forEach(requestAnimationFrame);
  });
  end('2026/b.jpg');
  await expect.poll(() => read.mock.calls.length).toBe(2);
  stop();
});

test('a closed list stays closed for new files, until some fail', async () => {
  progress('a.jpg', 1);
  await button('Close upload progress sheet').click();
  await expect.element(list).not.toBeInTheDocument();
  progress('b.jpg', 1);
  // Both files are counted on the button, though the list itself stays closed.
  await expect.element(button('Open upload progress')).toHaveTextContent('Uploads2');
  expect(uploadListStore.getState().isOpen).toBe(false);
  // A failure opens the list even after the user has closed it.
  endRequest([{ s3Key: 'a.jpg', success: false, error: 'Access denied.' }]);
  await expect.element(row('a.jpg')).toHaveTextContent('Access denied.');

  // Minimizing is weaker than closing: the next new file brings the list back.
  await button('Minimize upload progress sheet').click();
  progress('c.jpg', 1);
  await expect.element(row('c.jpg')).toBeVisible();
});

test('in a small window it leaves the room to the files, and every upload can be reached', async () => {
  // A quarter of 600 pixels is 150, which is less than the panel's other limit of 20rem and is the
  // height checked below.
  await page.viewport(900, 600);
  onTestFinished(() => page.viewport(1200, 800));
  openUploadList();
  await expect.element(page.getByText('Files you upload will appear here.')).toBeInViewport({ ratio: 1 });
  const files = Array.from({ length: 8 }, (_, file) => `${file}.bin`);
  for (const file of files) progress(file, 500);
  await expect.element(button('Cancel 3.bin')).toBeVisible();
  expect(list.element().getBoundingClientRect().height).toBeLessThanOrEqual(150);

  button('Pause 0.bin').element().focus();
  for (const file of files) {
    await userEvent.keyboard('{Tab}');
    const cancel = button(`Cancel ${file}`);
    await expect.element(cancel).toHaveFocus();
    // The panel is too low for eight lines, so the list has to scroll along with the focus, and
    // the button must be wholly in view.
    await expect.element(cancel).toBeInViewport({ ratio: 1 });
    // The next one's name and its first button.
    await userEvent.keyboard('{Tab}{Tab}');
  }

  await button('Minimize upload progress sheet').click();
  await expect.element(button('Open upload progress')).toHaveTextContent('Uploads8 active');
  // Eight uploads with 500 of 1000 bytes each make 50 percent.
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '50');
});

test('long names and errors are shortened to one line, and stand whole in its tooltip', async () => {
  const name = `${'A day at the lake '.repeat(20)}.mov`;
  const error = 'The signature does not match. '.repeat(20);
  progress(`2026/${name}`, 500);
  end(`2026/${name}`, { success: false, error });
  const failed = row('Failed');
  await expect.element(failed.getByRole('button', { name: 'Retry upload' })).toBeInViewport({ ratio: 1 });
  // The same 28 pixels that UploadItems reckons with; a text that wrapped would make the line
  // higher.
  expect(failed.element().getBoundingClientRect().height).toBe(28);
  expect(failed.element().scrollWidth).toBe(failed.element().clientWidth);
  // The first button of a line is the file's name, and its title joins key, target and error with
  // line breaks.
  const { title } = failed.getByRole('button').first().element() as HTMLButtonElement;
  expect(title).toBe(`2026/${name}\nBucket: photos | Profile: work | Region: eu-west-1\n${error}`);
});

test('what has ended moves below the next request, and can be cleared', async () => {
  progress('a.jpg', 1);
  end('a.jpg');
  progress('b.jpg', 1);
  // A new request moves a.jpg below the heading, as it has ended, while b.jpg still runs and stays
  // among the current uploads.
  begin();
  progress('c.jpg', 1);
  await expect.element(list).toHaveTextContent('Earlier uploads (1)');
  expect(names()).toEqual(['b.jpg', 'c.jpg', 'a.jpg']);
  await expect.element(list).toHaveTextContent('2 active');
  await button('Clear finished').click();
  await expect.poll(names).toEqual(['b.jpg', 'c.jpg']);
  end('b.jpg');
  end('c.jpg');
  await button('Clear finished').click();
  // With no uploads left, the list goes, and so does the button that would open it.
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(button('Open upload progress')).not.toBeInTheDocument();
});

test('one key in two buckets is two uploads, and each leads to its folder', async () => {
  progress('2026/a.jpg', 100);
  progress('2026/a.jpg', 700, { bucketName: 'backups' });
  end('2026/a.jpg', { bucketName: 'backups' });
  await expect.poll(names).toEqual(['a.jpg', 'a.jpg']);
  // Shows 100 of 1000 bytes, so the 700 of the other bucket have not overwritten it.
  await expect.element(row('photos • work • eu-west-1')).toHaveTextContent('10%');
  await row('photos').getByText('a.jpg').click();
  await expect.element(page.getByText("You're already viewing s3://photos/2026/.")).toBeVisible();
  await row('backups').getByText('a.jpg').click();
  await button('Switch to Bucket').click();
  await expect.element(page.getByText('Now viewing backups in eu-west-1.')).toBeVisible();
  // The click on the photos line led to the folder already on show, so only the one for backups
  // navigates.
  expect(navigate).toHaveBeenCalledExactlyOnceWith('backups', 'work', 'eu-west-1', '2026/');
});

test('a bucket of the same name on another server has uploads of its own', async () => {
  progress('a.jpg', 100);
  end('a.jpg', { success: false, error: 'Access denied.' });
  // Only the endpoint differs here. If it did not set uploads apart, this progress would land on
  // the failed line and leave no failure to count.
  progress('a.jpg', 700, { owner: { ...owner, endpoint: 'https://storage.test' } });
  await expect.poll(names).toEqual(['a.jpg', 'a.jpg']);
  await expect.element(list).toHaveTextContent('1 active1 failed');
});

test('of a hundred thousand uploads only those in sight are drawn, and the ones that run stay in sight', async () => {
  for (let file = 0; file < 100_000; file++) {
    progress(`${file}.jpg`, 0);
    // All but the last ten end, and file 5000 fails, which gives 10 active, 1 failed and 99,989
    // done.
    if (file < 99_990) end(`${file}.jpg`, { success: file !== 5000 });
  }
  await expect.element(list).toHaveTextContent('10 active1 failed99,989 done');
  await expect.element(row('99990.jpg')).toBeInViewport();
  expect(names().length).toBeLessThan(30);
  for (let file = 99_990; file < 100_000; file++) end(`${file}.jpg`);
  // With nothing running any more, the list goes to the upload that failed, far above the last
  // ones.
  await expect.element(row('5000.jpg').filter({ hasText: 'Failed' })).toBeInViewport();

  begin();
  progress('new.jpg', 1);
  await expect.element(row('new.jpg')).toBeInViewport();
});
