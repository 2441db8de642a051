/*
 * Tests the function that `useStartUploads` returns, from the choice of files through the review
 * to the handover to the main process. The dialog and the handover are answered by a faked `api`,
 * and the review by the shared `review` mock. `beforeEach` sets up a run that succeeds, and each
 * test changes just the step it is about.
 */
import type { ChosenPaths, StartUploadsRequest } from '@corvane/bridge/transfers/uploads.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, inWindow, review } from '../../testing/index.ts';
import { type UploadRequest, useStartUploads } from './useStartUploads.ts';

const startFileUploads = vi.fn<(request: StartUploadsRequest) => Promise<{ success: true }>>();
const place = { bucketName: 'photos', s3BasePrefix: '2026/' };
/**
 * There is one name for two paths, so the second name has to be taken from the path, `b.jpg`,
 * although its separators are those of Windows.
 */
const chosen: ChosenPaths = {
  canceled: false,
  filePaths: ['/home/ana/a.jpg', 'C:\\Pictures\\b.jpg'],
  fileNames: ['a.jpg'],
  selectedBytes: 300,
  selectedFileCount: 2,
};
const items = [
  { path: '/home/ana/a.jpg', name: 'a.jpg' },
  { path: 'C:\\Pictures\\b.jpg', name: 'b.jpg' },
];

beforeEach(() => {
  // The mocks outlive a test, so their calls are cleared here; otherwise the checks for exactly
  // one call would count those of earlier tests.
  review.mockReset().mockResolvedValue(true);
  startFileUploads.mockReset().mockResolvedValue({ success: true });
  answerApi({ showUploadDialog: async () => chosen, startFileUploads });
});

/**
 * Renders the hook anew for each call. What its function rejects with is passed on, so tests can
 * use `rejects` on the result.
 */
async function startUploads(request: UploadRequest): Promise<void> {
  const { result } = await renderHook(useStartUploads, { wrapper: ({ children }) => inWindow(children) });
  await result.current(request);
}

test('what the user chooses is reviewed and handed over', async () => {
  await startUploads(place);
  expect(review).toHaveBeenCalledExactlyOnceWith({
    operation: 's3-upload',
    resource: 's3://photos/2026/',
    usage: { bytes: 300, objectCount: 2 },
    details: ['2 selected item(s)', '2 file(s) selected'],
  });
  expect(startFileUploads).toHaveBeenCalledExactlyOnceWith({ ...place, items });
});

test.each<[string, Partial<ChosenPaths>, usage: object, detail: string]>([
  [
    'a folder',
    { containsDirectory: true },
    {},
    'Folder contents are resolved after approval; request and storage totals are usage-dependent.',
  ],
  [
    'a file of unknown size',
    { selectedBytes: undefined, selectedFileCount: undefined },
    {},
    '2 file(s) selected',
  ],
])('%s is reviewed without numbers', async (_, changes, usage, detail) => {
  const showUploadDialog = vi.fn(async () => ({ ...chosen, ...changes }));
  // Only the dialog is replaced; the test relies on `startFileUploads` still being answered as set
  // in `beforeEach`.
  answerApi({ showUploadDialog });
  await startUploads({ ...place, selection: 'folders' });
  expect(showUploadDialog).toHaveBeenCalledExactlyOnceWith('folders');
  const [request] = review.mock.calls[0]!;
  // `toEqual` takes a property that is undefined for a missing one, so `{}` also matches a usage
  // whose `bytes` and `objectCount` are undefined.
  expect([request.usage, request.details?.[1]]).toEqual([usage, detail]);
});

test('a dropped folder is not taken for a file', async () => {
  await startUploads({ ...place, items, containsDirectory: true });
  const [request] = review.mock.calls[0]!;
  // The detail is what tells a folder from files here: given items come without sizes, so an empty
  // usage alone would prove little.
  expect([request.usage, request.details?.[1]]).toEqual([
    {},
    'Folder contents are resolved after approval; request and storage totals are usage-dependent.',
  ]);
});

/**
 * A function, so that the rejection arises only when it is called. A rejected promise made with
 * the table would be reported as unhandled.
 */
const fail = () => Promise.reject(new Error('The pipe is closed.'));

test.each<[name: string, message: string, Parameters<typeof answerApi>[0], details?: string]>([
  [
    'DialogError',
    'Failed to open file/folder selection dialog.',
    { showUploadDialog: fail },
    'The pipe is closed.',
  ],
  [
    'UploadCanceledError',
    'Upload canceled by user or no files selected.',
    { showUploadDialog: async () => ({ canceled: true, filePaths: [], fileNames: [] }) },
  ],
  [
    'UploadInitiationError',
    'It is read-only.',
    { startFileUploads: async () => ({ success: false, error: 'It is read-only.' }) },
  ],
  [
    'IPCCommunicationError',
    'Failed to communicate with the main process to start uploads.',
    { startFileUploads: fail },
    'The pipe is closed.',
  ],
])('%s: %s', async (name, message, members, details) => {
  answerApi(members);
  // Rows without `details` expect undefined, so they also check that no cause is reported where
  // the message already says it all.
  await expect(startUploads(place)).rejects.toMatchObject({ name, message, details });
});

test('nothing is sent after a refusal, nor to the connection that the user has switched to meanwhile', async () => {
  // Holds for one review only; later ones are approved again by the default of `beforeEach`.
  review.mockResolvedValueOnce(false);
  await expect(startUploads({ ...place, items })).rejects.toMatchObject({
    name: 'UploadCanceledError',
    message: 'Upload canceled during cost and permission review.',
  });
  // Switches the profile while the review is open and then approves, so the connection differs
  // from the one at the start and the approval must not count for it.
  review.mockImplementationOnce(async () => {
    credentialsStore.setState({ profileName: 'other' });
    return true;
  });
  await expect(startUploads({ ...place, items })).rejects.toThrow('another connection');
  // Checked once at the end, so it covers both the refusal and the switch.
  expect(startFileUploads).not.toHaveBeenCalled();
});
