/*
 * Tests the profile menu and the log-out that starts from it, with the stores, a query client,
 * toasts and the question host around it. The log-outs are begun by a changed logOutRequest rather
 * than through the menu item. The stores and the client are shared by the tests, so what one test
 * changes has to be put back or set anew.
 */
import type { LogoutResult } from '@corvane/bridge/connections/signIn.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { textEditsStore } from '../../objects/index.ts';
import { answerApi, editPolicy, expectAccessible, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost, ToastProvider } from '../../ui/index.ts';
import { ProfileMenu, type ProfileMenuProps } from './ProfileMenu.tsx';

// The spaces check that the name is trimmed. endpointUrl is named because setState merges:
// otherwise the endpoint of an earlier test would remain.
beforeEach(() => credentialsStore.setState({ profileName: ' team.photo-archive ', endpointUrl: undefined }));

/**
 * Made once, outside menu, so that a rerender keeps the same client and a test can look into its
 * cache.
 */
const queries = new QueryClient();
const menu = (props: Partial<ProfileMenuProps> = {}) => (
  <QueryClientProvider client={queries}>
    <ToastProvider>
      <ProfileMenu viewMode="docs" onViewModeChange={() => {}} onOpenSupport={() => {}} {...props} />
      <QuestionHost />
    </ToastProvider>
  </QueryClientProvider>
);
const item = (name: string) => page.getByRole('menuitem', { name });

it('names the profile and leads on, by keyboard as well', async () => {
  answerApi({ getAppVersion: async () => ' 2.6.0\n' });
  // Collects the calls of both callbacks in the order in which they come.
  const asked: string[] = [];
  await render(
    menu({ onOpenSupport: () => asked.push('support'), onViewModeChange: (mode) => asked.push(mode) }),
  );
  const trigger = page.getByRole('button', { name: 'Open profile menu for team.photo-archive' });
  await expect.element(trigger).toHaveTextContent('TA');
  await trigger.click();
  await expect.element(page.getByTestId('app-version')).toHaveTextContent('Corvane v2.6.0');
  await expect.element(item('Documentation')).toHaveAttribute('aria-current', 'page');
  await expectAccessible(page.getByRole('menu').element());

  await item('Contact support').click();
  // Choosing an item closes the menu and gives the focus back, which the next Enter relies on to
  // open it again.
  await expect.element(trigger).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(item('Contact support')).toHaveFocus();
  // Typing ahead: the letters move the focus to the item that begins with them.
  await userEvent.keyboard('le');
  await expect.element(item('Legal')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(asked).toEqual(['support', 'legal']);
});

it('has a name for those without one', async () => {
  credentialsStore.setState({ profileName: '' });
  await render(menu());
  await page.getByRole('button', { name: 'Open profile menu for Corvane user' }).click();
  expect(page.getByText('AWS profile').query()).toBeNull();
});

it.each([
  ['AWS profile', undefined],
  ['S3-compatible connection', 'https://nas.test'],
])('says "%s" while connected to %s', async (kind, endpointUrl) => {
  credentialsStore.setState({ endpointUrl });
  await render(menu());
  await page.getByRole('button', { name: /^Open profile menu/ }).click();
  await expect.element(page.getByRole('menu').getByText('team.photo-archive')).toBeVisible();
  await expect.element(page.getByRole('menu').getByText(kind)).toBeVisible();
});

/**
 * The cases below vary this reply. With success false but signedOut still true, the log-out itself
 * worked and only the cleanup did not.
 */
const done: LogoutResult = { success: true, signedOut: true, mode: 'account' };

it.each([
  ['done', async () => done, 'Logged Out', 'You are signed out.'],
  [
    'refused',
    async () => ({ ...done, success: false, signedOut: false, error: 'Still syncing.' }),
    'Logout Failed',
    'Still syncing.',
  ],
  [
    'done in part',
    async () => ({ ...done, success: false, error: 'Keyring locked.' }),
    'Logout cleanup incomplete',
    'Keyring locked.',
  ],
  ['broken', () => Promise.reject(new Error('No answer.')), 'Logout Error', 'No answer.'],
])('logs out once and says how it went: %s', async (_name, logout, title, message) => {
  let count = 0;
  // Holds the reply back until the running state has been checked.
  const answered = Promise.withResolvers<void>();
  answerApi({
    logoutSession: async () => {
      count += 1;
      await answered.promise;
      return logout();
    },
    secureStoreClearCredentials: async () => ({ success: true }),
  });
  // Something in the cache, to see below whether the log-out cleared it.
  queries.setQueryData(['bucketObjects'], ['beach.jpg']);
  const screen = await render(menu({ logOutRequest: 1 }));
  await screen.rerender(menu({ logOutRequest: 2 }));
  const dialog = page.getByRole('alertdialog', { name: 'Log out of this machine?' });
  await dialog.getByRole('button', { name: 'Yes, log out' }).click();
  await expect.element(dialog.getByRole('button', { name: 'Logging out…' })).toBeDisabled();
  // Must not close the dialog while the log-out runs.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).toBeVisible();
  answered.resolve();

  await expect.element(page.getByText(title, { exact: true })).toBeVisible();
  await expect.element(page.getByText(message)).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(count).toBe(1);
  // The cache is expected to be gone only where the user was signed out: after 'Logged Out' and
  // 'Logout cleanup incomplete', but not after 'Logout Failed' or 'Logout Error', which match
  // neither condition.
  expect(queries.getQueryData(['bucketObjects']) === undefined).toBe(
    title.startsWith('Logged') || title.includes('incomplete'),
  );
});

const allEdits = () => [...unsavedEdits(), ...textEditsStore.getState().edits];

/**
 * Puts a text edit into the store and removes it after the test, as the store outlives it. The
 * question names only the last part of the key: docs/a.txt becomes a.txt.
 */
function editText() {
  const opened = { text: '', contentType: 'text/plain', eTag: '"1"' };
  const edit = { bucketName: 'photos', key: 'docs/a.txt', connection: '', opened, text: 'edited' };
  textEditsStore.setState({ edits: [edit] });
  onTestFinished(() => textEditsStore.setState({ edits: [] }));
}

it.each([
  ['permissions', () => editPolicy(), 'You have unsaved bucket policy changes.'],
  ['a text', () => editText(), 'What you have changed in “a.txt” is not saved.'],
])('asks before a log-out loses unsaved edits of %s', async (_, edit, text) => {
  edit();
  // Taken before the log-out, as cancelling must leave the same edits behind.
  const edits = allEdits();
  const screen = await render(menu({ logOutRequest: 1 }));
  await screen.rerender(menu({ logOutRequest: 2 }));
  await page.getByRole('button', { name: 'Yes, log out' }).click();
  await expect.element(page.getByText(text)).toBeVisible();
  await page
    .getByRole('alertdialog', { name: 'Discard changes?' })
    .getByRole('button', { name: 'Cancel' })
    .click();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(allEdits()).toEqual(edits);
  // Declining to discard ends the log-out without an error message.
  expect(page.getByText('Logout Error').query()).toBeNull();
});
