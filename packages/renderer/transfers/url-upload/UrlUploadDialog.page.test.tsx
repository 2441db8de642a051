import type { StartUrlUploadReply, StartUrlUploadRequest } from '@corvane/bridge/transfers/uploads.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { UrlUploadDialog } from './UrlUploadDialog.tsx';

const dialog = page.getByRole('dialog');
const url = page.getByLabelText('Source URL');
const fileName = page.getByLabelText('Save as');
const headers = page.getByLabelText('Request headers');
const button = (name: string) => page.getByRole('button', { name, exact: true });
const headerSection = button('Advanced — custom request headers');

const startUrlUpload = vi.fn<(request: StartUrlUploadRequest) => Promise<StartUrlUploadReply>>();
const onOpenChange = vi.fn();

function Opener() {
  const [isOpen, setOpen] = useState(false);
  onOpenChange.mockImplementation(setOpen);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      <UrlUploadDialog {...{ isOpen, onOpenChange }} bucketName="photos" currentPath="2026//trip/" />
    </>
  );
}

beforeEach(async () => {
  review.mockReset().mockResolvedValue(true);
  onOpenChange.mockReset();
  startUrlUpload.mockReset().mockResolvedValue({ success: true, sessionId: '1' });
  answerApi({ startUrlUpload });
  await render(inWindow(<Opener />));
  await button('Open').click();
});

test('a pasted link is uploaded from the keyboard alone, once, under the name that it suggests', async () => {
  const reply = Promise.withResolvers<StartUrlUploadReply>();
  startUrlUpload.mockReturnValue(reply.promise);
  await expect.element(url).toHaveFocus();
  await expect.element(dialog).toHaveTextContent('Stored as /2026//trip/<filename>');
  await url.fill('https://ana:secret@example.com/a%20film.mov?key=secret');
  await expect.element(dialog).toHaveTextContent('Stored as /2026//trip/a film.mov');
  await expectAccessible(dialog.element());
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(button('Starting…')).toBeDisabled();
  await expect.element(url).toBeDisabled();
  await expect.element(button('Cancel')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  expect(onOpenChange).not.toHaveBeenCalled();

  reply.resolve({ success: true, sessionId: '1' });
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(button('Open')).toHaveFocus();
  expect(startUrlUpload).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    s3Key: '2026//trip/a film.mov',
    url: 'https://ana:secret@example.com/a%20film.mov?key=secret',
  });
  expect(review).toHaveBeenCalledExactlyOnceWith({
    operation: 's3-upload',
    resource: 's3://photos/2026//trip/a film.mov',
    usage: { objectCount: 1 },
    details: [
      'Source: https://…@example.com/a%20film.mov?…',
      "The remote server's final Content-Length is not known before the main process follows redirects, so storage is usage-dependent.",
      'The source server can also impose its own transfer charges outside AWS.',
    ],
  });
});

test('a name that was typed stays, and nothing that was typed outlasts the dialog', async () => {
  await url.fill('https://example.com/a.zip');
  await fileName.fill('b.zip');
  await url.fill('https://example.com/c.zip');
  await expect.element(fileName).toHaveValue('b.zip');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();

  await button('Open').click();
  await expect.element(url).toHaveValue('');
  await expect.element(fileName).toHaveValue('');
  await url.fill('https://example.com/c.zip');
  await expect.element(fileName).toHaveValue('c.zip');
});

test('headers go along, and a line that is none is told of under them, also when they are folded', async () => {
  await url.fill('https://example.com/a.zip');
  await headerSection.click();
  await headers.fill('Authorization Bearer x');
  await headerSection.click();
  await button('Start Upload').click();
  await expect
    .element(headers)
    .toHaveAccessibleDescription(expect.stringContaining('Invalid header line "Authorization Bearer x".'));
  await expect.element(headers).toHaveFocus();
  await expectAccessible(dialog.element());
  expect(review).not.toHaveBeenCalled();

  await headers.fill('Authorization: Bearer x');
  await button('Start Upload').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(startUrlUpload.mock.lastCall![0].headers).toEqual({ Authorization: 'Bearer x' });
});

test('what is missing is told of under the fields', async () => {
  await button('Start Upload').click();
  await expect.element(url).toHaveAccessibleDescription(expect.stringContaining('URL is required.'));
  await expect
    .element(fileName)
    .toHaveAccessibleDescription(expect.stringContaining('Filename is required.'));
  await expect.element(url).toHaveFocus();
  await url.fill('https://example.com/a.zip');
  await expect.element(dialog).not.toHaveTextContent('required.');
});

const declined = 'URL upload canceled during cost and permission review.';
test.each<[string, () => void]>([
  [declined, () => review.mockResolvedValueOnce(false)],
  [
    'Unlock the system keychain.',
    () => startUrlUpload.mockResolvedValueOnce({ success: false, error: 'Unlock the system keychain.' }),
  ],
  ['The pipe is closed.', () => startUrlUpload.mockRejectedValueOnce(new Error('The pipe is closed.'))],
])('after "%s" the dialog keeps what was typed, for one more try', async (message, fail) => {
  fail();
  await url.fill('https://example.com/a.zip');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(message);
  await expect.element(url).toHaveFocus();
  await expect.element(url).toHaveValue('https://example.com/a.zip');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('when the user keeps the object that is there, he can type another name at once', async () => {
  startUrlUpload.mockResolvedValueOnce({ success: false, code: 'KEPT', error: '' });
  await url.fill('https://example.com/a.zip');
  await button('Start Upload').click();
  await expect.element(fileName).toHaveFocus();
  expect(dialog.getByRole('alert').elements()).toEqual([]);
  await userEvent.keyboard('b.zip{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(startUrlUpload.mock.lastCall![0].s3Key).toBe('2026//trip/b.zip');
});
