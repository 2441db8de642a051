/*
 * Walks through the IAM policy tab as a user would: typing, choosing a template, setting a prefix,
 * viewing, copying and formatting. It is one long test whose steps build on the text that the
 * earlier ones left, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { IamPolicyTab } from './IamPolicyTab.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const json = page.getByRole('textbox', { name: 'IAM Policy JSON' });
const choose = async (name: string) => {
  const picker = page.getByRole('combobox', { name: 'Select template...' });
  await picker.click();
  await page.getByRole('option', { name, exact: true }).click();
  // The list gives it back as it closes.
  await expect.element(picker).toHaveFocus();
};

test('makes a policy for a bucket and a prefix, which can be edited and copied', async () => {
  const writeClipboardText = vi.fn(async (_text: string) => {});
  answerApi({ writeClipboardText });
  const dialog = { openTool: () => {}, onClose: () => {}, showTab: () => {} };
  await render(inWindow(<IamPolicyTab bucketName="photos" {...dialog} />));
  await expect.element(button('Copy policy')).toBeDisabled();
  await json.click();
  await userEvent.keyboard('mine');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Invalid JSON');
  await expect.element(button('Format JSON')).toBeDisabled();
  await expectAccessible();

  await choose('Prefix (Folder) Access');
  // The prefix is still empty, which this template refuses, so the text is emptied and the fault
  // shown instead of a policy.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Enter the prefix to grant access to');
  await json.click();
  // Text set by a template can be undone like typing, so a template chosen by mistake does not
  // cost the user what they wrote.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(json).toHaveTextContent('mine');

  const prefix = page.getByRole('textbox', { name: 'Object prefix' });
  await prefix.fill('docs/*');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Prefix must be literal');
  await prefix.fill('docs/');
  await expect.element(json).toHaveTextContent('"arn:aws:s3:::photos/docs/*"');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  await button('View').click();
  await expect.element(page.getByText('IAM Policy JSON (Read-only)')).toBeVisible();
  await expectAccessible();
  // Only the next call is rejected; the click after it meets the working mock again.
  writeClipboardText.mockRejectedValueOnce(new Error('The clipboard is busy'));
  await button('Copy policy').click();
  await expect.element(page.getByText('Could not copy policy to clipboard.')).toBeVisible();
  await button('Copy policy').click();
  await expect.element(page.getByText('The policy is on the clipboard.')).toBeVisible();
  const [copied = ''] = writeClipboardText.mock.lastCall!;
  expect(JSON.parse(copied).Statement).toHaveLength(2);

  await button('Edit').click();
  // Puts the same policy in on a single line, so formatting has to restore exactly the text the
  // template made. Three calls are expected because the rejected one was recorded too.
  await json.fill(JSON.stringify(JSON.parse(copied)));
  await button('Format JSON').click();
  await button('Copy policy').click();
  await expect.poll(() => writeClipboardText.mock.calls).toEqual([[copied], [copied], [copied]]);
});
