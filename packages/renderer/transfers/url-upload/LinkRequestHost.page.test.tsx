import { LINK_NEEDED, type StartUrlUploadRequest } from '@corvane/bridge/transfers/uploads.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { openTransfersPanel } from '../../window/index.ts';
import { TransfersPanel } from '../panel/TransfersPanel.tsx';
import { transfersPanelStore } from '../transfersPanelStore.ts';
import { UploadProgressList } from '../upload-list/UploadProgressList.tsx';
import { clearFinishedUploads, openUploadList, uploadRows } from '../upload-list/uploadListStore.ts';
import { LinkRequestHost } from './LinkRequestHost.tsx';
import { linkRequestStore } from './linkRequest.ts';

const dialog = page.getByRole('dialog', { name: 'Upload from URL' });
const upload = {
  bucketName: 'photos',
  s3Key: '2026/trip/a film.mov',
  filePath: 'https://example.com/film?…',
  owner: { identity: 'ana', endpoint: 'aws', profileName: 'work' },
};
const retryFileUpload = vi.fn(async () => ({
  success: false as const,
  code: LINK_NEEDED,
  error: 'The link has expired.',
}));
const startUrlUpload = vi.fn(async (_: StartUrlUploadRequest) => ({
  success: true as const,
  sessionId: '1',
}));

beforeEach(async () => {
  review.mockReset().mockResolvedValue(true);
  answerApi({ retryFileUpload, startUrlUpload });
  uploadRows.end({ ...upload, success: false, error: 'HTTP 403 Forbidden.' });
  openUploadList();
  await render(
    inWindow(
      <>
        <UploadProgressList
          selectedBucketName="photos"
          currentS3Path=""
          currentRegion="eu-west-1"
          onNavigateToUpload={async () => true}
        />
        <TransfersPanel />
        <LinkRequestHost />
      </>,
    ),
  );
});
afterEach(() => {
  transfersPanelStore.getState().setOpen(false);
  clearFinishedUploads();
  linkRequestStore.setState({ request: undefined });
});

test.each([
  ['the upload list', () => {}, 'Retry upload a film.mov'],
  ['the Transfers panel', openTransfersPanel, 'Retry Upload to s3://photos/2026/trip/a film.mov'],
])('a retry in %s asks for the link where it is needed again', async (_, open, name) => {
  open();
  const retry = page.getByRole('button', { name, exact: true });
  await retry.click();
  await expect.element(dialog).toHaveTextContent('is not fetched again');
  await expect.element(page.getByLabelText('Source URL')).toHaveFocus();
  expect(page.getByText(/^Retry failed$/i).elements()).toEqual([]);
  await expectAccessible(dialog.element());

  // The file keeps its name, whatever the new link calls it.
  await userEvent.keyboard('https://example.com/film?key=new{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(startUrlUpload).toHaveBeenLastCalledWith({
    bucketName: 'photos',
    s3Key: '2026/trip/a film.mov',
    url: 'https://example.com/film?key=new',
  });
});

test('the link is there already when all of it is known, as only a header may be missing', async () => {
  const s3Key = 'private.zip';
  const filePath = 'https://example.com/private.zip';
  uploadRows.end({ ...upload, s3Key, filePath, success: false, error: 'HTTP 401 Unauthorized.' });
  await page.getByRole('button', { name: 'Retry upload private.zip' }).click();
  await expect.element(page.getByLabelText('Source URL')).toHaveValue(filePath);
  // Another one takes its place at once.
  await userEvent.keyboard('https://example.com/new.zip{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  const url = 'https://example.com/new.zip';
  expect(startUrlUpload).toHaveBeenLastCalledWith({ bucketName: 'photos', s3Key, url });
});

test('the question ends with the connection, and comes again with the next retry', async () => {
  const retry = page.getByRole('button', { name: 'Retry upload a film.mov' });
  await retry.click();
  await expect.element(dialog).toBeVisible();
  credentialsStore.setState({ profileName: 'other' });
  await expect.element(dialog).not.toBeInTheDocument();
  await retry.click();
  await expect.element(dialog).toBeVisible();
});
