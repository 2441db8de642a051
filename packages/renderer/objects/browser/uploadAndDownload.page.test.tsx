/*
 * Runs the object browser in a real page against a faked API to test uploads and downloads from
 * start to message. Uploads come from the chooser, the keyboard and dropped files; downloads from
 * the row, the Inspector and a requested tool. Promises that a test resolves itself hold an
 * operation open, so its pending state can be looked at. The fakes and stores are shared by the
 * tests and set anew before each one.
 */
import type { DownloadProgress, DownloadReply } from '@corvane/bridge/transfers/downloads.ts';
import type { ChosenPaths, StartUploadsRequest } from '@corvane/bridge/transfers/uploads.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { regionStore } from '../../connections/index.ts';
import { answerApi, inWindow, review } from '../../testing/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { listingOf } from './fakeBucket.ts';
import { ObjectBrowser } from './ObjectBrowser.tsx';

const startFileUploads = vi.fn<(request: StartUploadsRequest) => Promise<{ success: true }>>();
/**
 * `exact` also respects case, which tells "Upload", "Upload files" and "Upload Files" apart: three
 * different buttons.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const alert = (title: string) => page.getByRole('alert').filter({ hasText: title });

/**
 * Lists the given keys and renders the browser at a path. With a tool, the request is there from
 * the first render on.
 */
const show = (currentPath: string, keys: string[], tool?: string) => {
  answerApi({ listObjectsForBucket: listingOf(() => keys) });
  return render(
    inWindow(
      <div className="h-150">
        <ObjectBrowser
          bucketName="photos"
          currentPath={currentPath}
          onCurrentPathChange={() => {}}
          requestedTool={tool === undefined ? undefined : { tool, nonce: 1 }}
          onToolOpened={() => {}}
        />
      </div>,
    ),
  );
};

beforeEach(() => {
  regionStore.setState({ region: 'eu-west-1' });
  // The store outlives a test, so an Inspector left open or a selected key would otherwise carry
  // over to the next.
  inspectorStore.setState({ open: false, selectedObjectKey: undefined });
  // Reviews are approved unless a test says otherwise.
  review.mockReset().mockResolvedValue(true);
  startFileUploads.mockReset().mockResolvedValue({ success: true });
  answerApi({
    startFileUploads,
    getObjectMetadata: async () => ({ success: true, metadata: { userMetadata: {} } }),
    getObjectTagging: async () => ({ success: true, tags: [] }),
    // Mimics files that have no path on disk: names that begin with "memory" give an empty path,
    // the others one in a home folder.
    getPathsForFiles: (files) =>
      files.map(({ name }) => (name.startsWith('memory') ? '' : `/home/ana/${name}`)),
  });
});

test('files and folders are chosen from the menu, an empty folder and the tools', async () => {
  const asked: unknown[] = [];
  answerApi({
    showUploadDialog: async (selection) => {
      asked.push(selection);
      return { canceled: false, filePaths: [`/home/ana/${selection}`], fileNames: [`${selection}`] };
    },
  });
  // No keys are listed, so the empty folder with its own "Upload Files" button is on screen. The
  // requested tool makes the first upload.
  await show('', [], 'upload-folders');
  // Each step waits for its upload to start before the next, because uploads are refused while one
  // is pending.
  await expect.poll(() => startFileUploads.mock.calls.length).toBe(1);
  await button('Upload Files').click();
  await expect.poll(() => startFileUploads.mock.calls.length).toBe(2);
  await button('Upload').click();
  await page.getByRole('menuitem', { name: 'Folders from file system' }).click();
  await expect.poll(() => startFileUploads.mock.calls.length).toBe(3);
  // One entry for each way in, in order: the tool, the empty folder's button and the menu.
  expect(asked).toEqual(['folders', 'files', 'folders']);
  expect(startFileUploads).toHaveBeenLastCalledWith({
    bucketName: 'photos',
    s3BasePrefix: '',
    items: [{ path: '/home/ana/folders', name: 'folders' }],
  });

  // Who closes the chooser knows that nothing is uploaded.
  answerApi({ showUploadDialog: async () => ({ canceled: true, filePaths: [], fileNames: [] }) });
  await button('Upload Files').click();
  await expect.element(button('Upload Files')).toBeEnabled();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  // The expected text is the one kept for a DialogError in `describeUploadFailure`, not the
  // "closed" of this rejection.
  answerApi({ showUploadDialog: () => Promise.reject(new Error('closed')) });
  await button('Upload Files').click();
  await expect
    .element(alert('Upload Error'))
    .toHaveTextContent("Couldn't open file selector. Please try again.");
});

// The toolbar's "Upload" takes two presses of Enter, one to open the menu and one for its first
// item. The other two buttons open the chooser directly.
test.each([
  ['Upload', ['{Enter}', '{Enter}']],
  ['Upload files', ['{Enter}']],
  ['Upload Files', ['{Enter}']],
])('the keyboard is on "%s" again after it, and it starts nothing twice', async (name, keys) => {
  // Left unresolved for now, which keeps the chooser open and the upload pending while the keys
  // are pressed again.
  const chooser = Promise.withResolvers<ChosenPaths>();
  const showUploadDialog = vi.fn(() => chooser.promise);
  answerApi({ showUploadDialog });
  await show('', []);
  await expect.element(button(name)).toBeVisible();
  (button(name).element() as HTMLElement).focus();
  for (const key of keys) await userEvent.keyboard(key);
  await expect.poll(() => showUploadDialog.mock.calls.length).toBe(1);
  // The focus must still be here during the pending time; a truly disabled button would lose it.
  await expect.element(button(name)).toHaveFocus();
  // The same keys once more while the chooser is open. The count at the end shows that they had no
  // effect.
  for (const key of keys) await userEvent.keyboard(key);
  chooser.resolve({ canceled: true, filePaths: [], fileNames: [] });
  await expect.element(button(name)).not.toHaveAttribute('aria-disabled', 'true');
  await expect.element(button(name)).toHaveFocus();
  expect(showUploadDialog).toHaveBeenCalledOnce();
});

/** Holds files over an element, or lets them go there. */
function drag(type: string, over: Element, names: string[], relatedTarget: Element | null = null): DragEvent {
  // The browser fills no DataTransfer for a synthetic event, so one is built with an empty file
  // for each name.
  const dataTransfer = new DataTransfer();
  for (const name of names) dataTransfer.items.add(new File([], name));
  const event = new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, relatedTarget });
  over.dispatchEvent(event);
  // Returned so that a test can see whether the handler prevented the default, which marks the
  // element as accepting the drop.
  return event;
}

test('dropped files go to the shown folder', async () => {
  await show('2026/', ['2026/a.jpg']);
  const list = await page.getByRole('table').findElement();
  const overlay = page.getByText('Files will be added to 2026/');
  expect(drag('dragenter', list, ['b.jpg']).defaultPrevented).toBe(true);
  await expect.element(overlay).toBeVisible();
  // A row inside the list: a `dragleave` towards it only moves between elements within the area,
  // so the overlay has to stay.
  const row = list.querySelector('tr')!;
  drag('dragleave', list, ['b.jpg'], row);
  // Gives a wrong removal a frame to show; without the wait the next check could pass on the old
  // picture.
  await new Promise(requestAnimationFrame);
  await expect.element(overlay).toBeVisible();
  // No related target this time, as when the pointer leaves the window, so the overlay goes.
  drag('dragleave', row, ['b.jpg']);
  await expect.element(overlay).not.toBeInTheDocument();

  // Only "b.jpg" has a path and is uploaded. The other four are skipped, and the message names
  // three of them and counts the last as "+1 more".
  drag('drop', list, ['b.jpg', 'memory 1', 'memory 2', 'memory 3', 'memory 4']);
  await expect.poll(() => startFileUploads.mock.calls).toHaveLength(1);
  expect(startFileUploads.mock.calls[0]![0]).toMatchObject({
    s3BasePrefix: '2026/',
    items: [{ path: '/home/ana/b.jpg', name: 'b.jpg' }],
  });
  await expect
    .element(page.getByText('Skipped 4 items: memory 1, memory 2, memory 3 (+1 more).'))
    .toBeVisible();
  // Nothing here has a path, so there is an error and no further upload; the count of one is still
  // from the drop before.
  drag('drop', list, ['memory']);
  await expect.element(alert('Upload Error')).toHaveTextContent("Couldn't read the dropped files.");
  expect(startFileUploads).toHaveBeenCalledOnce();
});

test('an object is downloaded once at a time, and its row and the Inspector show how far it is', async () => {
  const photo = { bucketName: 'photos', key: 'a.jpg' };
  // Keeps the download running until the test resolves it, so the progress can be checked in
  // between.
  const reply = Promise.withResolvers<DownloadReply>();
  const downloadObject = vi.fn(() => reply.promise);
  let tell: (progress: DownloadProgress) => void = () => {};
  answerApi({
    downloadObject,
    onDownloadProgress(listener) {
      // Keeps the listener, so that the test can send progress itself.
      tell = listener;
      return () => {};
    },
  });
  await show('', ['a.jpg', 'b.jpg']);
  await page.getByRole('row', { name: 'Open object a.jpg' }).hover();
  await button('Download a.jpg').click();
  await expect.element(page.getByRole('status', { name: 'Downloading a.jpg' })).toBeVisible();
  // Opening the object during its download must work and must not start a second one, which the
  // list of calls below confirms.
  await page.getByRole('row', { name: 'Open object a.jpg' }).getByText('a.jpg').click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');

  inspectorStore.setState({ open: true, selectedObjectKey: 'a.jpg' });
  await expect.poll(() => downloadObject.mock.calls).toEqual([[photo]]);
  // Progress of another object comes first and would read 90% if it were taken for this one's.
  tell({ ...photo, key: 'b.jpg', downloadedBytes: 900, totalBytes: 1000 });
  // 456 of 1000 bytes is 45.6%, and the label below expects it rounded down to 45%.
  tell({ ...photo, downloadedBytes: 456, totalBytes: 1000 });
  await expect.element(button('Downloading 45%')).toBeDisabled();
  await page.getByRole('status', { name: 'Downloading a.jpg' }).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Downloading 45%');
  reply.resolve({ success: true, filePath: '/home/ana/a.jpg', resumed: false });
  await expect.element(page.getByText('a.jpg saved successfully.')).toBeVisible();
  await expect.element(button('Download')).toBeEnabled();
});

// An empty message means that no alert may appear: declining the review or closing the save dialog
// is the user's choice, not a failure. An error with an empty text falls back to its code.
test.each<[DownloadReply | 'a declined review', message: string]>([
  ['a declined review', ''],
  [{ success: false, error: 'User cancelled save dialog.' }, ''],
  [{ success: false, error: 'The disk is full.' }, "Couldn't download a.jpg. The disk is full."],
  [{ success: false, error: '', code: 'SlowDown' }, "Couldn't download a.jpg. SlowDown"],
])('a download that ends with %j says "%s"', async (reply, message) => {
  // Held open so that the button can be seen as "Downloading" while the review has not been
  // answered.
  const approval = Promise.withResolvers<boolean>();
  review.mockReturnValue(approval.promise);
  answerApi({ downloadObject: async () => reply as DownloadReply });
  inspectorStore.setState({ open: true, selectedObjectKey: 'a.jpg' });
  await show('', ['a.jpg'], 'object-download');
  await expect.element(button('Downloading')).toBeDisabled();
  // Only the row for a declined review answers false; in the others the download goes ahead and
  // gives the reply.
  approval.resolve(reply !== 'a declined review');
  await expect.element(button('Download')).toBeEnabled();
  // Rows with a message end here. The others need proof that something did not appear, which takes
  // a second download.
  if (message) {
    await expect.element(alert('Download Failed')).toHaveTextContent(message);
    return;
  }
  // By the time the next download has its message, this one would have had one.
  review.mockResolvedValue(true);
  answerApi({ downloadObject: async () => ({ success: true, filePath: '/home/ana/a.jpg', resumed: false }) });
  await button('Download').click();
  await expect.element(page.getByText('a.jpg saved successfully.')).toBeVisible();
  expect(alert('Download Failed').elements()).toEqual([]);
});
