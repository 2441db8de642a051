/*
 * Runs the dialog in a real browser page against a mocked api, from the typed name to the request
 * and the toast. One test holds the reply back to look at the dialog while it waits; the other
 * lets the request fail.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { CreateFolderDialog } from './CreateFolderDialog.tsx';

const dialog = page.getByRole('dialog');
const field = page.getByLabelText('Folder Name');
const onOpenChange = vi.fn();
type Reply = { success: true } | { success: false; error: string };
/**
 * Typed by hand so that a test can answer with a refusal as well as with success.
 */
const createFolder = vi.fn<(request: { bucketName: string; folderKey: string }) => Promise<Reply>>();

// The mocks are shared by the tests, so their calls are cleared first. The path starts with a
// space to show that only the typed name is trimmed.
beforeEach(async () => {
  review.mockReset().mockResolvedValue(true);
  onOpenChange.mockReset();
  createFolder.mockReset();
  answerApi({ createFolder });
  await render(
    inWindow(
      <CreateFolderDialog isOpen onOpenChange={onOpenChange} bucketName="photos" currentPath=" 2024/" />,
    ),
  );
});

test('makes a folder once, in the folder that it was asked for', async () => {
  // The reply stays open until the test resolves it, which keeps the dialog in its waiting state.
  const reply = Promise.withResolvers<Reply>();
  createFolder.mockReturnValue(reply.promise);
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('a/b{Enter}');
  await expect.element(dialog).toHaveTextContent("Folder name cannot contain '/' characters.");
  await expectAccessible(dialog.element());
  await field.fill(' trip ');
  // The second Enter comes while the first request may be under way, and must not send another.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Creating...' })).toBeDisabled();
  // Escape must not close a dialog that still waits for its reply.
  await userEvent.keyboard('{Escape}');
  expect(onOpenChange).not.toHaveBeenCalled();

  reply.resolve({ success: true });
  await expect.element(page.getByText('Folder created')).toBeVisible();
  // " trip " is trimmed to "trip", while the path keeps its leading space: " 2024/" + "trip" +
  // "/".
  expect(createFolder).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', folderKey: ' 2024/trip/' });
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});

test('keeps the name when it could not be made', async () => {
  createFolder.mockResolvedValue({ success: false, error: 'Access Denied' });
  await userEvent.keyboard('trip{Enter}');
  // The title and the message are separate elements of the toast, so their texts run together
  // without a space.
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent("Create FailedCouldn't create “trip”. Access Denied");
  // The field was disabled during the request, so having the focus again shows that the dialog
  // gave it back.
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue('trip');
  expect(createFolder).toHaveBeenCalledOnce();
  expect(onOpenChange).not.toHaveBeenCalled();
});
