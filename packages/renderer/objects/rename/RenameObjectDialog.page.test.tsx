/*
 * Drives the rename dialog in a browser page, largely from the keyboard, against a mocked
 * renameObject. Before each test the mocks are reset so that the review agrees and the rename
 * succeeds with the key it was asked for; a test then overrides only the answer it is about. What
 * counts is which requests were sent, whether the dialog stayed open and what the user is told.
 */
import type { CopyProgress, CopyRequest, RenameResult } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { RenameObjectDialog } from './RenameObjectDialog.tsx';

const dialog = page.getByRole('dialog');
const field = page.getByLabelText('New name');
const button = (name: string) => page.getByRole('button', { name, exact: true });

const renameObject = vi.fn<(request: CopyRequest) => Promise<RenameResult>>();
const onOpenChange = vi.fn();

function Opened({ objectKey, size }: { objectKey: string; size?: number | undefined }) {
  const [isOpen, setOpen] = useState(true);
  // The mock closes the dialog as well as recording the call, so a test can check that it really
  // leaves the page.
  onOpenChange.mockImplementation(setOpen);
  return <RenameObjectDialog {...{ isOpen, onOpenChange, bucketName: 'photos', objectKey, size }} />;
}
const show = (objectKey: string, size?: number) =>
  render(inWindow(<Opened objectKey={objectKey} size={size} />));

beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  onOpenChange.mockReset();
  renameObject.mockReset().mockImplementation(async ({ destinationKey }) => ({
    success: true,
    newKey: destinationKey,
  }));
  answerApi({ renameObject });
});

test('renames from the keyboard alone, once, and keeps the extension', async () => {
  await show('docs/report.pdf');
  await expect.element(button('Rename')).toBeDisabled();
  // The basename is selected on opening, so the typing replaces "report" and leaves ".pdf". The
  // second Enter must not lead to a second request.
  await userEvent.keyboard('summary{Enter}{Enter}');
  await expect.element(page.getByText('Renamed to "summary.pdf"')).toBeVisible();
  expect(renameObject).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    sourceKey: 'docs/report.pdf',
    destinationKey: 'docs/summary.pdf',
  });
  await expect.element(dialog).not.toBeInTheDocument();
});

test('asks before the extension changes', async () => {
  await show('report.pdf');
  await field.fill('report.txt');
  await expect.element(page.getByText('You\'re changing the extension from ".pdf" to ".txt".')).toBeVisible();
  await expectAccessible(dialog.element());
  // Enter must send nothing while the warning stands; the check for that follows below, before
  // "Rename anyway" is clicked.
  await userEvent.keyboard('{Enter}');
  await button('Keep ".pdf"').click();
  await expect.element(field).toHaveValue('report.pdf');
  await expect.element(field).toHaveFocus();

  await field.fill('report.txt');
  expect(renameObject).not.toHaveBeenCalled();
  await button('Rename anyway').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(renameObject).toHaveBeenCalledOnce();
});

test('tells under the field that the name is taken, and takes another', async () => {
  renameObject.mockResolvedValueOnce({ success: false, code: 'DestinationExists', error: '' });
  await show('a.txt');
  await userEvent.keyboard('b{Enter}');
  await expect.element(dialog).toHaveTextContent('An object with that name already exists.');
  await expect.element(field).toHaveFocus();
  // No click is needed first: the basename is selected again once the request has ended, so "c"
  // replaces "b" and the extension stays.
  await userEvent.keyboard('c');
  await expect.element(field).toHaveValue('c.txt');
  await expect.element(dialog).not.toHaveTextContent('An object with that name already exists.');
  expect(onOpenChange).not.toHaveBeenCalled();
});

test('stays open and shows how far it is while it runs', async () => {
  // Held open by hand, so that the dialog stays pending until the reply is resolved below.
  const reply = Promise.withResolvers<RenameResult>();
  renameObject.mockReturnValue(reply.promise);
  let tell: (event: CopyProgress) => void = () => {};
  answerApi({
    onCopyProgress: (listener) => {
      tell = listener;
      return () => {};
    },
  });
  await show('film.mkv', 6 * 1024 ** 3);
  await userEvent.keyboard('holiday{Enter}');
  await expect.element(dialog).toHaveTextContent('Starting multipart rename...');
  const progress = { progressPercent: 1.6, copiedParts: 1, totalParts: 62 };
  // This event has the same source but another destination, and 9 parts to tell it apart. The next
  // one matches both keys, and its 1.6 percent is shown as 2%.
  tell({ sourceKey: 'film.mkv', destinationKey: 'other.mkv', ...progress, copiedParts: 9 });
  tell({ sourceKey: 'film.mkv', destinationKey: 'holiday.mkv', ...progress });
  await expect.element(dialog).toHaveTextContent('Renaming... 2% (part 1/62)');
  // A running rename cannot be left: Escape is ignored just as Cancel is disabled.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Cancel')).toBeDisabled();
  expect(onOpenChange).not.toHaveBeenCalled();

  // A warning comes with a success, so the dialog still closes, and does so once.
  reply.resolve({ success: true, newKey: 'holiday.mkv', warning: 'The original could not be deleted.' });
  await expect.element(page.getByText('The original could not be deleted.')).toBeVisible();
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});

test('a declined review leaves the dialog as it is, without a word', async () => {
  review.mockResolvedValueOnce(false);
  await show('a.txt');
  await userEvent.keyboard('b{Enter}');
  // Waits until the review has been asked for. Before that the field is enabled anyway, and the
  // checks that follow would prove nothing.
  await expect.poll(() => review.mock.calls).toHaveLength(1);
  await expect.element(field).toBeEnabled();
  expect(renameObject).not.toHaveBeenCalled();
  // The refusal held for one call only, so this second attempt is agreed to.
  await button('Rename').click();
  await expect.element(page.getByText('Renamed to "b.txt"')).toBeVisible();
  expect(page.getByText('Rename Failed').elements()).toEqual([]);
});

test('a rename that fails leaves the dialog as it is, and nothing is sent again', async () => {
  renameObject.mockRejectedValue(new Error('The reply was lost.'));
  // Left untouched, the name keeps its blanks and counts as unchanged. Trimmed at once, it would
  // open with a rename ready to be sent.
  await show(' a blank at each end ');
  await expect.element(button('Rename')).toBeDisabled();
  await field.fill(' b ');
  await userEvent.keyboard('{Enter}');
  await expect
    .element(page.getByRole('alert').filter({ hasText: 'Rename Failed' }))
    .toHaveTextContent("Couldn't rename “ a blank at each end ”. The reply was lost.");
  await expect.element(field).toBeEnabled();
  expect(renameObject).toHaveBeenCalledOnce();
  expect(onOpenChange).not.toHaveBeenCalled();
});
