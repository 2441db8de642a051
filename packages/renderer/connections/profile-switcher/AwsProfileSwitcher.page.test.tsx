/*
 * Plays a user at the profile menu in a browser, with the real stores behind it and a faked bridge
 * API in place of the main process. The variables `session` and `profiles` are that fake's memory:
 * its answers read and rewrite them, and a test may change them before it renders. Before each
 * test the stores are set to agree with them, signed in with the access key profile `work`. The
 * tests then check the menu, the messages and the stores together, because a switch or a deletion
 * has to leave them consistent.
 */
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  answerApi,
  answerNoSignIn,
  editPolicy,
  expectAccessible,
  unsavedEdits,
} from '../../testing/index.ts';
import { QuestionHost, ToastProvider } from '../../ui/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { AccountSwitchOverlay } from '../session/AccountSwitchOverlay.tsx';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { ssoProfilesStore } from '../stores/ssoProfilesStore.ts';
import { AwsProfileSwitcher } from './AwsProfileSwitcher.tsx';

const trigger = page.getByRole('button', { name: 'AWS profile switcher' });
/**
 * The name matches as a part of the whole: `AWS profile work` finds the row called `AWS profile
 * work, No region. Press Delete to remove.`
 */
const item = (name: string) => page.getByRole('menuitem', { name });
const button = (name: string) => page.getByRole('button', { name });
const portal = {
  startUrl: 'https://portal',
  ssoRegion: 'us-east-1',
  accountId: '123456789012',
  roleName: 'Admin',
};

/**
 * The fake looks this up at each call, so an assignment inside a test counts from the next
 * question about the session.
 */
let session: AwsSessionStatus;
let profiles: string[];

beforeEach(async () => {
  session = { authMethod: 'accessKey', profileName: 'work' };
  profiles = ['work', 'play'];
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  const account = { region: 'eu-west-1', createdAt: '', hasSecret: true, requiresReauthentication: false };
  // `expiresAt: 1` lies at the very start of 1970, so the badge of Research reads `Session
  // expired.` whenever the test runs. Work has no expiry, as its badge is left out for access
  // keys.
  const accounts = [
    { ...account, id: 'work', label: 'Work', authMethod: 'accessKey' as const, profileName: 'work' },
    { ...account, id: 'cli', label: 'Research', authMethod: 'cli' as const, expiresAt: 1 },
  ];
  // Has to be in place before the accounts are loaded below, since they come from
  // `secureStoreGetAccounts`.
  answerApi({
    secureStoreGetAccounts: async () => ({ success: true, accounts }),
    secureStoreSaveAccounts: async () => ({
      success: true,
      storage: { available: true, persistence: 'os-protected', backend: 'test' },
    }),
    getAwsSessionStatus: async () => ({ success: true, session }),
    fetchAwsProfiles: async () => ({
      success: true,
      profiles: profiles.map((profileName) => ({ profileName, hasCredentials: true })),
    }),
    // `play` is the profile whose sign-in is refused, and the refusal leaves `session` untouched.
    // Any other name becomes the session.
    async loginWithAwsProfile({ profileName }) {
      if (profileName === 'play') return { success: false, error: 'The key does not exist.' };
      session = { authMethod: 'accessKey', profileName };
      return { success: true, buckets: [] };
    },
    // Deleting `work` while it is the session answers `deactivated: true`, empties the session and
    // leaves `['play']`. Deleting `play` then would only shorten the list.
    async deleteAwsProfile({ profileName }) {
      const deactivated = session.profileName === profileName;
      if (deactivated) session = { authMethod: null, profileName: null };
      profiles = profiles.filter((name) => name !== profileName);
      return { success: true, deactivated };
    },
    async logoutSession() {
      session = { authMethod: null, profileName: null };
      return { success: true, signedOut: true, mode: 'account' };
    },
  });
  await savedAccountsStore.persist.rehydrate();
  savedAccountsStore.getState().setActiveAccount('work');
  // The stores outlive a test, so without this the Staging profiles of earlier tests would pile up
  // and `item` would find several rows.
  ssoProfilesStore.getState().clearAllProfiles();
  ssoProfilesStore
    .getState()
    .addProfile({ ...portal, name: 'Staging', defaultRegion: 'eu-west-1', expiresAt: 1 });
  credentialsStore.getState().setManagedSession({ credentialType: 'accessKey', region: 'eu-west-1' });
  credentialsStore.getState().setProfileName('work');
  authMethodStore.getState().setAuthMethod('accessKey');
  // Vitest runs a function returned from `beforeEach` after the test, which gives the console back
  // its own methods.
  return () => vi.restoreAllMocks();
});

/**
 * Each call gets a new `QueryClient`, so no list of AWS profiles is left in a cache from the test
 * before. The overlay stands beside the switcher because it draws the cover from
 * `accountSwitchStore`, not from the menu.
 */
const show = () =>
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ToastProvider>
        <AwsProfileSwitcher />
        <AccountSwitchOverlay />
        <QuestionHost />
      </ToastProvider>
    </QueryClientProvider>,
  );

test('shows who is signed in, and renews an expired session without switching', async () => {
  await show();
  await expect.element(trigger).toHaveTextContent('work');
  await trigger.click();
  await expect.element(item('Work, Access key · eu-west-1')).toHaveAttribute('aria-current', 'true');
  await expect.element(item('AWS profile work, No region. Press Delete to remove.')).toBeVisible();
  await expectAccessible(page.getByRole('menu').element());
  const requests: unknown[] = [];
  // The sign-in dialog is not rendered here, so the window event that asks for it is what can be
  // observed.
  const end = subscribeWindowEvent('aws-profile-authenticate', (request) => requests.push(request));
  await button('Research: Session expired.').click();
  end();
  // `toMatchObject` also compares the length of the array: the click must have asked exactly once.
  expect(requests).toMatchObject([{ method: 'cli', account: { id: 'cli' } }]);
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

test('says why a switch failed', async () => {
  await show();
  await trigger.click();
  await item('AWS profile play').click();
  // The title and the message of the toast are separate elements, so their texts meet without a
  // space.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Switch failedThe key does not exist.');
  await expect.element(trigger).toHaveTextContent('work');
  await expect.element(trigger).toHaveFocus();
  expect(savedAccountsStore.getState().activeAccountId).toBe('work');
});

test.each(['button', 'Escape'])(
  'a switch that takes long says where it leads, and ends by %s',
  async (way) => {
    answerNoSignIn();
    await show();
    await trigger.click();
    await item('AWS profile play').click();
    const cover = page.getByRole('dialog', { name: 'Switching profile...' });
    // The cover waits 500 ms before it sets `isSeen`. `expect.element` retries meanwhile, so no
    // clock has to be faked.
    await expect.element(cover.getByRole('status')).toHaveTextContent('Signing in to “play”');
    await expect.element(cover.getByRole('button', { name: 'Cancel' })).toBeVisible();
    await expectAccessible();
    if (way === 'Escape') await userEvent.keyboard('{Escape}');
    else await cover.getByRole('button', { name: 'Cancel' }).click();
    await expect.element(cover).not.toBeInTheDocument();
    await expect.element(trigger).toHaveFocus();
    await expect.element(trigger).toHaveTextContent('work');
    // A cancelled switch answers with `hasStayed`, for which `useProfileSwitch` shows no message.
    // `elements()` looks once without retrying, so this comes after the waits above.
    expect(page.getByRole('alert').elements()).toEqual([]);
  },
);

test('deletes the profile of the session by keyboard, and shows that nobody is signed in then', async () => {
  await show();
  await trigger.click();
  // Hovering makes this the current row without choosing it, so the key pressed next is meant for
  // it.
  await item('AWS profile work').hover();
  await userEvent.keyboard('{Delete}');
  await expect
    .element(page.getByRole('dialog'))
    .toHaveTextContent('Delete "work" from Corvane and this computer');
  // `work` is the session's profile, so confirming its deletion must first ask about this unsaved
  // edit.
  editPolicy();
  await button('Delete profile').click();
  await button('Discard changes').click();
  await expect.element(page.getByText('has been removed from this computer.')).toBeVisible();
  expect(unsavedEdits()).toEqual([]);
  await expect.element(trigger).toHaveTextContent('Select Profile');
  // The saved account `work` got its keys from the deleted profile and goes with it, while `cli`
  // stays.
  expect(savedAccountsStore.getState().accounts.map(({ id }) => id)).toEqual(['cli']);
  await trigger.click();
  await expect.element(item('AWS profile play')).toBeVisible();
  await expect.element(item('AWS profile work')).not.toBeInTheDocument();
});

test.each([
  { signedInWith: 'sso', isSignedOut: true },
  { signedInWith: 'accessKey', isSignedOut: false },
] as const)(
  'deletes an SSO profile while signed in with $signedInWith',
  async ({ signedInWith, isSignedOut }) => {
    // The fake and the stores have to change together: `isOfSession` decides by the stores, but
    // what the window shows after the sign-out comes from `session`.
    if (signedInWith === 'sso') {
      session = { authMethod: 'sso', profileName: 'Staging' };
      credentialsStore.getState().setManagedSession({ credentialType: 'sso', region: 'eu-west-1' });
      authMethodStore.getState().setAuthMethod('sso');
    }
    await show();
    await trigger.click();
    await item('SSO profile Staging').hover();
    await button('Delete SSO profile Staging').click();
    await button('Delete profile').click();
    await expect.element(page.getByText('Profile "Staging" has been removed.')).toBeVisible();
    expect(ssoProfilesStore.getState().profiles).toEqual([]);
    // The first value is the fake main process, the second the window. Both must be signed out in
    // the SSO case, and neither in the access key case.
    expect([session.authMethod === null, authMethodStore.getState().currentMethod === null]).toEqual([
      isSignedOut,
      isSignedOut,
    ]);
  },
);
