/*
 * Checks that a read-only profile stops tools that would write, before a file chooser, a dialog or
 * a review appears. The browser is first rendered without a request, and the tool is asked for in
 * a second render once the profile's guard is known.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, inWindow, review } from '../../testing/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { listingOf } from './fakeBucket.ts';
import { ObjectBrowser } from './ObjectBrowser.tsx';
import type { BrowserToolRequest } from './useToolRequest.ts';

test.each([
  'upload-files',
  'upload-from-url',
  'create-folder',
  'object-rename',
  'object-delete',
  'object-edit-in-place',
])('a read-only profile refuses %s before anything is asked', async (tool) => {
  // The object tools need a selected object, or they would end at the hint to select one and never
  // reach the refusal.
  inspectorStore.setState({ open: false, selectedObjectKey: 'a.txt' });
  const showUploadDialog = vi.fn(async () => ({ canceled: true, filePaths: [], fileNames: [] }));
  answerApi({
    listObjectsForBucket: listingOf(() => ['a.txt']),
    zavuGuardGet: async () => ({ success: true, profile: 'shop', guard: { readOnly: true } }),
    showUploadDialog,
  });
  const browser = (requestedTool?: BrowserToolRequest) =>
    inWindow(
      <ObjectBrowser
        bucketName="photos"
        currentPath=""
        onCurrentPathChange={() => {}}
        requestedTool={requestedTool}
        onToolOpened={() => {}}
      />,
    );
  const { rerender } = await render(browser());
  // The guard's answer arrives asynchronously. Waiting for the notice makes sure that the tool
  // meets a known read-only profile.
  await expect.element(page.getByRole('region', { name: 'Read-only profile' })).toBeVisible();
  await rerender(browser({ tool, nonce: 1 }));
  await expect.element(page.getByText('This profile is read-only', { exact: true })).toBeVisible();
  expect(document.querySelector('[role=dialog], [role=alertdialog]')).toBeNull();
  // Joins the calls of both mocks, so that a failure prints which of them was called and with
  // what.
  expect([...showUploadDialog.mock.calls, ...review.mock.calls]).toEqual([]);
});
