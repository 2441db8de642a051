/*
 * Drives the support dialog in a browser page, with answerApi supplying the replies of the bridge.
 * The first test records the texts handed to the clipboard and to the save call and compares them
 * with the preview; the second makes calls fail or hang to check the messages, the locking and the
 * focus. The locators at the top look their element up anew on each use, so they serve across
 * redraws.
 */
import type { SavedDiagnostics } from '@corvane/bridge/app/diagnostics.ts';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { ContactSupportDialog } from './ContactSupportDialog.tsx';

const button = (name: string) => page.getByRole('button', { name });
const preview = page.getByRole('textbox', { name: 'Diagnostics preview' });
const status = page.getByRole('status');

it('hands on exactly the text that was read', async () => {
  const given: unknown[] = [];
  let saved: SavedDiagnostics = { success: false, canceled: true };
  answerApi({
    // The number is the count of texts handed on so far, so it betrays when a bundle was built.
    // The preview gets 'report 0'; a later copy or save that built its own would record a higher
    // number.
    diagnosticsBundle: async () => ({ success: true, bundle: `report ${given.length}` }),
    writeClipboardText: async (text) => void given.push(text),
    diagnosticsExportBundle: async (input) => {
      given.push(input?.bundle);
      return saved;
    },
  });
  const screen = await render(<ContactSupportDialog open onOpenChange={() => {}} />);
  expect(button('Copy diagnostics').query()).toBeNull();
  await button('Preview diagnostics').click();
  await expect.element(preview).toHaveValue('report 0');

  await button('Save diagnostics').click();
  await expect.poll(() => given).toEqual(['report 0']);
  // A cancelled save is no failure and leaves no message.
  expect(status.query()).toBeNull();
  saved = { success: true, filePath: '/home/maria/report.txt', bytes: 8 };
  await button('Save diagnostics').click();
  await expect
    .element(status)
    .toHaveTextContent('Saved to /home/maria/report.txt. Attach the file to your email to support.');
  await button('Copy diagnostics').click();
  await expect.element(status).toHaveTextContent('Diagnostics copied.');
  expect(given).toEqual(['report 0', 'report 0', 'report 0']);

  await expectAccessible();

  // Closing has to drop the preview, so that reopening starts with the Preview button alone.
  await screen.rerender(<ContactSupportDialog open={false} onOpenChange={() => {}} />);
  await expect.element(preview).not.toBeInTheDocument();
  await screen.rerender(<ContactSupportDialog open onOpenChange={() => {}} />);
  await expect.element(button('Preview diagnostics')).toBeVisible();
  expect(preview.query()).toBeNull();
});

it('says what went wrong and keeps the text; nothing else can begin meanwhile', async () => {
  // The first build succeeds and the second hangs until fail() is called. A third would find the
  // queue empty and throw.
  const build = [
    async () => ({ success: true as const, bundle: 'report' }),
    () =>
      new Promise<never>((_, reject) => {
        fail = () => reject(new Error(''));
      }),
  ];
  let fail = () => {};
  answerApi({
    diagnosticsBundle: () => build.shift()!(),
    writeClipboardText: () => Promise.reject(new Error('Invalid clipboard text')),
  });
  await render(<ContactSupportDialog open onOpenChange={() => {}} />);
  await button('Preview diagnostics').click();
  await button('Copy diagnostics').click();
  await expect.element(status).toHaveTextContent('Invalid clipboard text');
  await button('Refresh preview').click();
  await expect.element(button('Copy diagnostics')).toHaveAttribute('aria-disabled', 'true');
  // With force the click does not wait for an enabled button, so it reaches run, which has to drop
  // it while busy.
  await button('Copy diagnostics').click({ force: true });
  await button('Refresh preview').click({ force: true });
  fail();
  await expect.element(status).toHaveTextContent("Couldn't build diagnostics.");
  await expect.element(preview).toHaveValue('report');
  await expect.element(button('Refresh preview')).toHaveFocus();
});
