/*
 * Drives the link dialog through the page as a user would, with the `api` calls answered by mocks.
 * One test follows a link from a refused duration to copying it and forgetting its record, one
 * checks what is said about a session's end, and one holds the reply back to look at the dialog
 * while it waits. Mocks and stores are shared by the whole module, so they are set anew before
 * each test.
 */
import type { ShareRecord } from '@corvane/bridge/delivery/shares.ts';
import type { PresignedUrlReply } from '@corvane/bridge/objects/browsing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { GatedPresignedUrlDialog } from './PresignedUrlDialog.tsx';

const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The id comes from the label, so “Acme” and the unlabelled share get different ids. They need to,
 * because the history drops a listed record whose id it already shows.
 */
const share = (label: string | undefined, expiresAt: number): ShareRecord => ({
  id: `${label}`,
  bucketName: 'photos',
  key: 'a b.txt',
  label,
  createdAt: new Date(0).toISOString(),
  expiresAt: new Date(expiresAt).toISOString(),
  accountIdentifier: 'account',
});

const url = 'https://photos.example.test/a%20b.txt?X-Amz-Signature=1';
const generatePresignedUrl = vi.fn<(request: object) => Promise<PresignedUrlReply>>();
const writeClipboardText = vi.fn<(text: string) => Promise<void>>();
const onOpenChange = vi.fn();
const show = () =>
  render(
    inWindow(
      <GatedPresignedUrlDialog isOpen onOpenChange={onOpenChange} bucketName="photos" objectKey="a b.txt" />,
    ),
  );

// Without the resets, calls from an earlier test would count in the “exactly once” checks, and a
// signed-in account would change how a link's end is worded.
beforeEach(() => {
  onOpenChange.mockReset();
  writeClipboardText.mockReset();
  const made = share('Acme', Date.now() + 3_600_000);
  generatePresignedUrl.mockReset().mockResolvedValue({ success: true, url, share: made });
  credentialsStore.getState().resetCredentials();
  savedAccountsStore.setState({ accounts: [], activeAccountId: null });
  answerApi({
    generatePresignedUrl,
    writeClipboardText,
    // An expiry of 0 is the start of 1970, so this share shows as expired whenever the test runs.
    sharesList: async () => ({ success: true, shares: [share(undefined, 0)] }),
    sharesForget: async () => ({ success: true, forgotten: true }),
  });
});

test('makes a link, says until when it works, and copies it with one press', async () => {
  await show();
  await expect.element(dialog).toHaveTextContent('Unlabelled shareExpired');
  // One minute above the limit. The form has to stop it, and the “exactly once” check below
  // confirms that this attempt never reached the api.
  await page.getByLabelText('Duration (minutes)').fill('10081');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).toHaveTextContent('Duration cannot exceed 7 days (10080 minutes).');
  await page.getByLabelText('Duration (minutes)').fill('10080');
  // The spaces around the name are trimmed by the form's schema, so the request carries plain
  // “Acme”.
  await page.getByLabelText('Recipient or purpose').fill(' Acme ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Generated presigned URL')).toHaveValue(url);
  // 10,080 minutes times 60 are 604,800 seconds.
  expect(generatePresignedUrl).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    key: 'a b.txt',
    expiresInSeconds: 604_800,
    label: 'Acme',
  });
  const end = page.getByText('Works until').element().querySelector('time')!;
  // Seven days are 604,800,000 ms, which leaves 100 seconds for the steps since the link was made.
  expect(Date.parse(end.dateTime) - Date.now()).toBeGreaterThan(604_700_000);
  await expectAccessible(dialog.element());
  // Enter copies without a click because the copy button takes the focus as soon as the link
  // appears.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('URL Copied!')).toBeVisible();
  expect(writeClipboardText).toHaveBeenCalledExactlyOnceWith(url);

  // The new share stands first.
  await expect.element(page.getByRole('listitem').first()).toHaveTextContent('Acme');
  await button('Forget metadata').first().click();
  await expect.element(page.getByText('Removed from local history')).toBeVisible();
  // The locator has no `first()` here, so it expects a single item to be left.
  await expect.element(page.getByRole('listitem')).toHaveTextContent('Unlabelled share');
});

test('a link ends with the session that signed it', async () => {
  // One minute is shorter than the form's default of 60, so the session's end is the one that
  // counts.
  const expiresAt = Date.now() + 60_000;
  savedAccountsStore.setState({
    activeAccountId: 'sso',
    accounts: [
      { id: 'sso', label: 'Work', authMethod: 'sso', region: 'eu-west-1', createdAt: '', expiresAt },
    ],
  });
  await show();
  await button('Generate URL').click();
  await expect.element(page.getByText('when the session that signed it ends')).toBeVisible();

  savedAccountsStore.setState({ accounts: [], activeAccountId: null });
  // With no active account the session's end is unknown, and only the token in the URL tells that
  // there is one.
  generatePresignedUrl.mockResolvedValue({ success: true, url: `${url}&X-Amz-Security-Token=1` });
  await button('Generate URL').click();
  await expect.element(page.getByText('unless the session that signed it ends earlier')).toBeVisible();
});

test('cannot be left while the link is made, and says why there is none', async () => {
  // As long as this promise is open, the dialog stays pending.
  const reply = Promise.withResolvers<PresignedUrlReply>();
  generatePresignedUrl.mockReturnValue(reply.promise);
  await show();
  await button('Generate URL').click();
  // Escape asks the dialog to close, and the dialog must not pass that on while it is pending.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Cancel')).toBeDisabled();
  expect(onOpenChange).not.toHaveBeenCalled();
  reply.resolve({ success: false, error: 'S3 client not initialised. Please login first.' });
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent("Couldn't share “a b.txt”. S3 client not initialised. Please login first.");
  await expect.element(button('Cancel')).toBeEnabled();
  // The field was disabled during the request, so the focus has to be put back for another try.
  await expect.element(page.getByLabelText('Duration (minutes)')).toHaveFocus();
});
