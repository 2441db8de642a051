import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi } from '../testing/index.ts';
import { ProfileAuthenticateHost } from './ProfileAuthenticateHost.tsx';
import { requestProfileAuthentication } from './signInRequests.ts';
import { savedAccountsStore } from './stores/savedAccountsStore.ts';

const show = () =>
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ProfileAuthenticateHost />
    </QueryClientProvider>,
  );

test('each request for access keys opens an empty dialog', async () => {
  await show();
  const field = page.getByLabelText('AWS Secret Access Key');
  requestProfileAuthentication('accessKey');
  await field.fill('secret');
  requestProfileAuthentication('accessKey');
  await expect.element(field).toHaveValue('');
});

test('keeps when the session of the active account ends, and of no other', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const account = { authMethod: 'cli' as const, region: 'eu-west-1', createdAt: '', expiresAt: 1 };
  savedAccountsStore.setState({
    accounts: ['a', 'b'].map((id) => ({ ...account, id, label: id, profileName: id })),
    activeAccountId: 'a',
  });
  let session: AwsSessionStatus = { authMethod: 'cli', profileName: 'b', expiresAt: 3 };
  const status = vi.fn(async () => ({ success: true as const, session }));
  answerApi({ getAwsSessionStatus: status });
  const expiries = () => savedAccountsStore.getState().accounts.map(({ expiresAt }) => expiresAt);
  await show();
  await expect.poll(() => status).toHaveBeenCalledOnce();
  expect(expiries()).toEqual([1, 1]);
  session = { authMethod: 'cli', profileName: 'a', expiresAt: 2 };
  window.dispatchEvent(new Event('focus'));
  await expect.poll(expiries).toEqual([2, 1]);
  vi.restoreAllMocks();
});
