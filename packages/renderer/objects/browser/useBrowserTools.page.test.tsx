/*
 * Tests the browser's tools in a real page, through a small component that lists a bucket from a
 * fake API and hands the hook's functions to module variables. A test sets the server's keys,
 * renders, waits until they are listed, then opens a tool and answers its dialog. The fake listing
 * and the default delete work on the same keys, so listing again shows what a delete has left.
 * Requests that must stay unanswered for a while are promises that the test resolves itself.
 */
import type { DeleteFolderResult, DeleteObjectsResult } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore, signInOrStay } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { inspectorStore, type ObjectListItem, type OpenTool } from '../../window/index.ts';
import { useDeletedKeys } from '../delete/useDeletion.ts';
import { useContinuousBucketObjects } from '../listing/continuousListing.ts';
import { itemOfKey, useBrowserTools } from './useBrowserTools.ts';

/**
 * Set on each render of the component below, so a test calls the function of the latest render. It
 * has no value before the first one.
 */
let openTool: OpenTool;
let deletedKeys: ReadonlySet<string>;
let goTo: (bucketName: string) => void;
/** What the server has. */
let keys: string[];

/** A browser that lists the keys of a bucket and lets the test do the rest. */
function Browser({ hidden = '' }: { hidden?: string }) {
  const [bucketName, setBucket] = useState('photos');
  goTo = setBucket;
  const [selected, select] = useState<ReadonlySet<string>>(new Set());
  const { data } = useContinuousBucketObjects(bucketName, '');
  const items = (data?.pages ?? []).flatMap(({ objects }) =>
    objects.map(
      ({ key, isFolder, size }): ObjectListItem => ({
        key,
        displayName: key,
        isFolder,
        size,
        lastModified: undefined,
        storageClass: undefined,
      }),
    ),
  );
  // Plays the part of the filter. All items are passed on as loaded but only these can be selected
  // items, and the tools work out from the difference how many are hidden.
  const shown = items.filter(({ key }) => !hidden || !key.startsWith(hidden));
  const tools = useBrowserTools({
    bucketName,
    currentPath: '',
    loaded: items,
    isListed: true,
    selection: {
      selected,
      selectedItems: shown.filter(({ key }) => selected.has(key)),
      clear: () => select(new Set()),
    },
  });
  openTool = tools.openTool;
  // Fixed to one bucket instead of the one on show, so that the keys being deleted there can still
  // be read after goTo has moved on.
  deletedKeys = useDeletedKeys('photos');
  return (
    <>
      <output aria-label="Listed">
        {items.length < 10 ? items.map(({ key }) => key).join() : items.length}
      </output>
      <output aria-label="Selected">{selected.size}</output>
      <button type="button" onClick={() => select(new Set(items.map(({ key }) => key)))}>
        Select all
      </button>
      {tools.dialog}
    </>
  );
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const question = page.getByRole('dialog');
const listed = page.getByLabelText('Listed');
const selection = page.getByLabelText('Selected');
/**
 * With an empty list the item is built from the key alone, so the object need not be listed.
 */
const remove = (key: string) => openTool('object-delete', { items: [itemOfKey(key, [])] });

const deleteObjects =
  vi.fn<(request: { bucketName: string; keys: string[] }) => Promise<DeleteObjectsResult>>();
const deleteFolder =
  vi.fn<(request: { bucketName: string; folderPrefix: string }) => Promise<DeleteFolderResult>>();

// The keys are not reset here, so each test has to set its own before it renders. Resetting the
// mocks drops the answers that an earlier test gave them.
beforeEach(() => {
  regionStore.getState().setRegion('eu-west-1');
  credentialsStore.setState({ profileName: 'work' });
  // Takes the keys off the fake server, so that the next listing lacks them.
  deleteObjects.mockReset().mockImplementation(async (request) => {
    keys = keys.filter((key) => !request.keys.includes(key));
    return { success: true, deleted: request.keys.length };
  });
  // Reports success but leaves the keys as they are, so a deleted folder would still be listed.
  deleteFolder.mockReset().mockResolvedValue({ success: true, deletedCount: 3 });
  answerApi({
    deleteObjects,
    deleteFolder,
    // Gives the same keys for whichever bucket is asked for, in a single page. That is why moving
    // to another bucket still lists the same two files.
    listObjectsForBucket: async () => ({
      success: true,
      isTruncated: false,
      objects: keys.map((key) => ({ key, isFolder: key.endsWith('/'), size: 1 })),
    }),
  });
});

/** Asks to delete the first of two objects. The answer to the request is the caller's. */
async function beginToDelete() {
  keys = ['a.txt', 'b.txt'];
  // Left unresolved, so the delete stays under way until the caller settles it. This answer
  // replaces the default one, so the key also stays on the server.
  const reply = Promise.withResolvers<DeleteObjectsResult>();
  deleteObjects.mockReturnValue(reply.promise);
  await render(inWindow(<Browser />));
  await expect.element(listed).toHaveTextContent('a.txt,b.txt');
  remove('a.txt');
  return reply;
}

test('a waiting delete keeps its bucket, is sent once and cannot be left while it runs', async () => {
  const reply = await beginToDelete();
  await expect.element(question).toHaveAccessibleName('Delete this file?');
  await expect.element(question).toHaveTextContent('photos/a.txt');
  await expectAccessible(question.element());
  // The browser moves on underneath.
  goTo('backups');
  // Looked up once as an element, because the button's name changes to "Deleting..." while the
  // request runs.
  const confirm = button('Delete').element() as HTMLElement;
  // Of a double click on the row's button, which may lie under this one.
  confirm.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  expect(deleteObjects).not.toHaveBeenCalled();
  // Both clicks come before the test awaits anything, so the second can arrive before the button
  // is drawn as disabled. Still only one request may go out.
  confirm.click();
  confirm.click();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Deleting...')).toBeDisabled();
  // The key counts as deleted while the request is still unanswered.
  expect([...deletedKeys]).toEqual(['a.txt']);

  reply.resolve({ success: true, deleted: 1 });
  await expect.element(question).not.toBeInTheDocument();
  // The bucket is the one for which the question was asked, although the browser has shown another
  // since.
  expect(deleteObjects).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', keys: ['a.txt'] });
  await expect.element(page.getByRole('status').filter({ hasText: 'Deleted' })).toHaveTextContent('a.txt');
});

test('what ends in one bucket leaves the selection in another alone', async () => {
  const reply = await beginToDelete();
  await button('Delete').click();
  // The request must be on its way before the browser moves on, otherwise this would test a
  // question that is still waiting.
  await expect.poll(() => deleteObjects.mock.calls.length).toBe(1);
  goTo('backups');
  await expect.element(listed).toHaveTextContent('a.txt,b.txt');
  // Clicked through the DOM, since the dialog is still open over the page.
  (page.getByText('Select all').element() as HTMLElement).click();
  // The same key is inspected in the other bucket, so the key alone cannot tell the two apart.
  // Only comparing the place keeps the Inspector and the selection as they are.
  inspectorStore.setState({ selectedObjectKey: 'a.txt' });
  reply.resolve({ success: true, deleted: 1 });
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(selection).toHaveTextContent('2');
  expect(inspectorStore.getState().selectedObjectKey).toBe('a.txt');
});

test('deletes a selection in groups, stops at the first that fails, and says what stayed', async () => {
  // The keys are the numbers from 0 to 2499 in order, so groups of 1,000 begin at "0", "1000" and
  // "2000".
  const files = Array.from({ length: 2_500 }, (_, index) => `${index}`);
  keys = ['drafts/', 'hidden-1', 'hidden-2', ...files];
  await render(inWindow(<Browser hidden="hidden" />));
  await expect.element(listed).toHaveTextContent('2503');
  // Selects the hidden items too: 2,503 keys are checked, of which 2,501 are shown, which leaves
  // the 2 that the dialog speaks of.
  await button('Select all').click();
  openTool('selection-delete');
  await expect.element(question).toHaveAccessibleName('Delete 2,500 files and 1 folder?');
  await expect
    .element(question)
    .toHaveTextContent('2 more selected items are hidden by the filter and left out.');
  await expectAccessible(question.element());
  // The first group gets the default answer, which is read here before the one-time answers are
  // queued. The second group loses all its keys but "1000".
  deleteObjects
    .mockImplementationOnce(deleteObjects.getMockImplementation()!)
    .mockImplementationOnce(async (request) => {
      keys = keys.filter((key) => key === '1000' || !request.keys.includes(key));
      const errors = [{ key: '1000', code: 'AccessDenied', message: 'Access Denied' }];
      return { success: false, deleted: 999, errors };
    });
  await button('Delete').click();

  await expect
    .element(page.getByRole('alert').filter({ hasText: 'Delete Failed' }))
    .toHaveTextContent("501 of 2,500 objects weren't deleted. 1000: Access Denied (AccessDenied).");
  await expect.element(page.getByText("The selected folder wasn't deleted")).toBeVisible();
  // The last group, of 500, is never sent. With 1,000 and 999 deleted, 501 of the 2,500 files
  // remain.
  expect(deleteObjects.mock.calls.map(([{ keys }]) => keys.length)).toEqual([1_000, 1_000]);
  expect(deleteFolder).not.toHaveBeenCalled();
  // The 501 files, the folder and the two hidden objects.
  await expect.element(listed).toHaveTextContent('504');
  // Still checked, so that the user sees what stayed.
  await expect.element(selection).toHaveTextContent('2503');
});

// Each row has the keys that are listed and selected, then the title and the text of the alert.
// With two folders the text counts both failures but names only the first folder.
test.each([
  [['a.txt'], 'Delete Failed', "Couldn't delete “a.txt”."],
  [['a.txt', 'b.txt'], 'Delete Failed', "Couldn't delete 2 objects from “photos”."],
  [['drafts/'], 'Folder Deletion Failed', "Couldn't delete “drafts/”."],
  [
    ['drafts/', 'old/'],
    'Some Folder Deletions Failed',
    "2 of 2 folder deletion(s) failed. Couldn't delete “drafts/”.",
  ],
])('says that it could not delete %j', async (selected, title, message) => {
  keys = selected;
  const failure = { success: false, error: 'The server is gone.' } as const;
  // Both requests fail alike, so one body serves files and folders, whichever the row selects.
  deleteObjects.mockResolvedValue(failure);
  deleteFolder.mockResolvedValue(failure);
  await render(inWindow(<Browser />));
  await expect.element(listed).toHaveTextContent(selected.join());
  await button('Select all').click();
  openTool('selection-delete');
  await button('Delete').click();
  await expect
    .element(page.getByRole('alert').filter({ hasText: title }))
    .toHaveTextContent(`${title}${message} The server is gone.`);
});

test('deletes files and then folders, and tells of it once', async () => {
  keys = ['a.txt', 'drafts/', 'old/'];
  await render(inWindow(<Browser />));
  await expect.element(listed).toHaveTextContent('a.txt,drafts/,old/');
  await button('Select all').click();
  openTool('selection-delete');
  await expect.element(question).toHaveTextContent('Folders are deleted with everything in them.');
  // The warning's own text is not what the user reads: the toast below puts it in other words.
  // This answer also leaves the keys alone.
  deleteObjects.mockResolvedValue({ success: true, deleted: 1, versioningWarning: 'It is versioned.' });
  await button('Delete').click();
  await expect
    .element(page.getByRole('status').filter({ hasText: 'Deleted' }))
    .toHaveTextContent('1 file and 2 folders. The bucket keeps earlier versions.');
  // Each folder takes a request of its own, in the order listed.
  expect(deleteFolder.mock.calls.map(([request]) => request)).toEqual([
    { bucketName: 'photos', folderPrefix: 'drafts/' },
    { bucketName: 'photos', folderPrefix: 'old/' },
  ]);
  await expect.element(selection).toHaveTextContent('0');
});

test('what the filter hides is left out of a download, and the user is told', async () => {
  keys = ['a.txt', 'hidden'];
  // One object, as the hidden one must not be part of what is asked for.
  const plan = { id: 'one', objectCount: 1, totalBytes: 1, sample: [] };
  answerApi({ multiDownloadPlan: async () => ({ success: true, plan }) });
  await render(inWindow(<Browser hidden="hidden" />));
  await expect.element(listed).toHaveTextContent('a.txt,hidden');
  await button('Select all').click();
  openTool('selection-download');
  await expect
    .element(question)
    .toHaveTextContent('1 more selected item is hidden by the filter and left out.');
});

test('waits for the end of a sign-in, and sends nothing to the connection that it leads to', async () => {
  // Makes two groups, 1,000 and 500, so that there is a second one to hold back.
  keys = Array.from({ length: 1_500 }, (_, index) => `${index}`);
  await render(inWindow(<Browser />));
  await expect.element(listed).toHaveTextContent('1500');
  await button('Select all').click();
  openTool('selection-delete');
  // Holds the sign-in open until the test has seen the first request.
  const signedIn = Promise.withResolvers<{ success: true }>();
  deleteObjects.mockImplementationOnce(async () => {
    // The main process acts for the new account at once, the window learns of it later.
    void signInOrStay(() => signedIn.promise).then(() => credentialsStore.setState({ profileName: 'other' }));
    return { success: true, deleted: 1_000 };
  });
  await button('Delete').click();
  await expect.poll(() => deleteObjects.mock.calls.length).toBe(1);
  // Ending the sign-in sets the other profile. The second group has to wait for this and then stay
  // unsent, which leaves 500 of the 1,500 objects.
  signedIn.resolve({ success: true });
  await expect
    .element(page.getByRole('alert').filter({ hasText: 'Delete Failed' }))
    .toHaveTextContent(
      "Couldn't delete 500 objects from “photos”. Stopped after 1,000 of 1,500 objects. You have switched to another connection",
    );
  expect(deleteObjects).toHaveBeenCalledOnce();
});

test('the Inspector goes with what is renamed, and leaves what is deleted', async () => {
  keys = ['a.txt'];
  // Confirms the new key without changing the server's keys, so "b.txt" is never listed. The
  // delete further down works all the same, as its item comes from the key.
  answerApi({ renameObject: async ({ destinationKey }) => ({ success: true, newKey: destinationKey }) });
  review.mockResolvedValue(true);
  const inspected = () => inspectorStore.getState().selectedObjectKey;
  inspectorStore.setState({ selectedObjectKey: 'a.txt' });
  await render(inWindow(<Browser />));
  await expect.element(listed).toHaveTextContent('a.txt');
  openTool('object-rename', { items: [itemOfKey('a.txt', [])] });
  await page.getByLabelText('New name').fill('b.txt');
  await userEvent.keyboard('{Enter}');
  // A rename hands over a new key, which the Inspector follows; the delete below has none, so the
  // Inspector ends up empty.
  await expect.poll(inspected).toBe('b.txt');
  await expect.element(question).not.toBeInTheDocument();

  remove('b.txt');
  await button('Delete').click();
  await expect.poll(inspected).toBe(undefined);
});

test('what was asked for on one connection is not done on another', async () => {
  keys = ['a.txt'];
  await render(inWindow(<Browser />));
  await expect.element(listed).toHaveTextContent('a.txt');
  remove('a.txt');
  await expect.element(question).toBeVisible();
  // Changes the connection while the question is still unanswered. The dialog has to close by
  // itself, without a request.
  credentialsStore.setState({ profileName: 'other' });
  await expect.element(question).not.toBeInTheDocument();
  expect(deleteObjects).not.toHaveBeenCalled();
});
