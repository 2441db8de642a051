/*
 * Renders `ProfileAuthenticateHost` in a browser and drives it by sign-in requests, key presses, a
 * focus event and changes to the stores. The tests cover which request may replace an open dialog,
 * and two things that the host does in the background: reading failed queries again after a
 * sign-in, and keeping the time when a session ends. The stores belong to their modules and not to
 * a render, so the last test sets the accounts that it counts on.
 */
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi } from '../testing/index.ts';
import { ToastProvider } from '../ui/index.ts';
import { ProfileAuthenticateHost } from './ProfileAuthenticateHost.tsx';
import { requestProfileAuthentication } from './signInRequests.ts';
import { credentialsStore } from './stores/credentialsStore.ts';
import { savedAccountsStore } from './stores/savedAccountsStore.ts';

/**
 * A new `QueryClient` for each call keeps the cached results of one test out of the next. `beside`
 * shares the providers with the host, so the host can reach its queries.
 */
const show = (beside?: ReactNode) =>
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ToastProvider>
        <ProfileAuthenticateHost />
        {beside}
      </ToastProvider>
    </QueryClientProvider>,
  );

test('each request for access keys opens an empty dialog', async () => {
  await show();
  const field = page.getByLabelText('AWS Secret Access Key');
  requestProfileAuthentication('accessKey');
  await field.fill('secret');
  // Names no account, so it takes over although a dialog is open. Its new token is the dialog's
  // key, which mounts the form again without the typed secret.
  requestProfileAuthentication('accessKey');
  await expect.element(field).toHaveValue('');
});

test('a session that is refused in the background does not take the place of a sign-in', async () => {
  const account = { id: 'a', label: 'Work', region: 'eu-west-1', createdAt: '' };
  await show();
  requestProfileAuthentication('sso');
  await page.getByLabelText('AWS Identity Center Start URL').fill('https://portal');
  // A request with an account is dropped while a dialog is open, so what was typed above must
  // still stand.
  requestProfileAuthentication('cli', { ...account, authMethod: 'cli' });
  await expect.element(page.getByLabelText('AWS Identity Center Start URL')).toHaveValue('https://portal');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  answerApi({ checkCLIVersion: async () => ({ success: true, version: '2.32.6' }) });
  // The dialog is closed by now, so the same request is let through. The account has no profile
  // name, and the form offers its label, 'Work'.
  requestProfileAuthentication('cli', { ...account, authMethod: 'cli' });
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect.element(page.getByLabelText('Profile name')).toHaveValue('Work');
  await userEvent.keyboard('{Escape}');
  // Sent right after Escape: a dialog that is closing no longer counts as open, even if it is
  // still fading.
  requestProfileAuthentication('sso', { ...account, authMethod: 'sso' });
  await expect.element(page.getByRole('dialog', { name: 'Reauthenticate Work' })).toBeVisible();
});

function Listing({ read }: { read: () => Promise<string> }) {
  // Without retries of the query's own, the first failure shows at once.
  const { data, error } = useQuery({ queryKey: ['listing'], queryFn: read, retry: false });
  return data ?? error?.message;
}

test('what an expired session could not read is read again after the next sign-in', async () => {
  // Fails on the first call and gives 'sunset.jpg' on later ones.
  const read = vi.fn(async () => 'sunset.jpg').mockRejectedValueOnce(new Error('Expired'));
  await show(<Listing read={read} />);
  await expect.element(page.getByText('Expired')).toBeVisible();
  // A new list of buckets stands for the sign-in.
  credentialsStore.getState().setBuckets(['photos']);
  await expect.element(page.getByText('sunset.jpg')).toBeVisible();
});

test('keeps when the session of the active account ends, and of no other', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const account = { authMethod: 'cli' as const, region: 'eu-west-1', createdAt: '', expiresAt: 1 };
  savedAccountsStore.setState({
    accounts: ['a', 'b'].map((id) => ({ ...account, id, label: id, profileName: id })),
    activeAccountId: 'a',
  });
  // The mock reads this variable at each call, so a new value is what the next check gets.
  let session: AwsSessionStatus = { authMethod: 'cli', profileName: 'b', expiresAt: 3 };
  const status = vi.fn(async () => ({ success: true as const, session }));
  answerApi({ getAwsSessionStatus: status });
  const expiries = () => savedAccountsStore.getState().accounts.map(({ expiresAt }) => expiresAt);
  await show();
  await expect.poll(() => status).toHaveBeenCalledOnce();
  // The session is that of 'b' while 'a' is active, so its 3 is written to neither account.
  expect(expiries()).toEqual([1, 1]);
  session = { authMethod: 'cli', profileName: 'a', expiresAt: 2 };
  // Focus makes the host ask again. The session is now that of the active account, whose expiry
  // goes from 1 to 2 while the other keeps its 1.
  window.dispatchEvent(new Event('focus'));
  await expect.poll(expiries).toEqual([2, 1]);
  vi.restoreAllMocks();
});
