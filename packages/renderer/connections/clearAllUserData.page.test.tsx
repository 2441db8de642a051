/*
 * Fills the stores and web storage as a signed-in user would, clears them, and compares what is
 * left. The runs cover keeping the saved configuration, dropping it, and a main process that fails
 * on both requests.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { athenaWorkbenchStore } from '../cost/index.ts';
import { answerApi } from '../testing/index.ts';
import { inspectorStore, openTabsStore } from '../window/index.ts';
import { clearAllUserData } from './clearAllUserData.ts';
import { authMethodStore } from './stores/authMethodStore.ts';
import { credentialsStore } from './stores/credentialsStore.ts';
import { regionStore } from './stores/regionStore.ts';
import { savedAccountsStore } from './stores/savedAccountsStore.ts';
import { ssoProfilesStore } from './stores/ssoProfilesStore.ts';

afterEach(() => {
  localStorage.clear();
  vi.restoreAllMocks();
});

/**
 * Puts exactly one account, one profile and one Athena configuration in place, so each count
 * afterwards is 1 if kept and 0 if forgotten.
 */
function signIn() {
  savedAccountsStore.setState({
    accounts: [{ id: 'a', label: 'A', authMethod: 'accessKey', region: 'eu-west-1', createdAt: '' }],
    activeAccountId: 'a',
  });
  // The store outlives a single test, so profiles of an earlier one must go before the count can
  // be trusted.
  ssoProfilesStore.getState().clearAllProfiles();
  ssoProfilesStore.getState().addProfile({
    name: 'Staging',
    startUrl: '',
    ssoRegion: '',
    accountId: '',
    roleName: '',
    defaultRegion: '',
    expiresAt: 0,
  });
  credentialsStore.getState().setManagedSession({ credentialType: 'sso', region: 'eu-west-1' });
  authMethodStore.getState().setAuthMethod('sso');
  openTabsStore.getState().openTab('a');
  inspectorStore.setState({ recentObjects: [{ bucket: 'photos', key: 'a.jpg', at: 0 }] });
  athenaWorkbenchStore.getState().setConfig('A', { database: 'sales' });
  // The first two entries are on the list of those to keep; the sidebar width is not, and shows
  // that other entries disappear.
  for (const name of ['theme', 'mirelo:locale', 'mirelo:sidebar-width']) localStorage.setItem(name, name);
}

/**
 * Sorts the entry names, since web storage promises no useful order.
 */
const left = () => ({
  accounts: savedAccountsStore.getState().accounts.length,
  ssoProfiles: ssoProfilesStore.getState().profiles.length,
  athenaSettings: Object.keys(athenaWorkbenchStore.getState().configs).length,
  entries: Object.keys(localStorage).sort(),
});

// The one number "saved" is expected for all three counts. Keeping the configuration also keeps
// two more storage entries, those of the profiles and of Athena.
test.each([
  {
    preserveSavedConfiguration: true,
    saved: 1,
    entries: ['athena-workbench', 'mirelo:locale', 'sso-profiles', 'theme'],
  },
  { preserveSavedConfiguration: false, saved: 0, entries: ['mirelo:locale', 'theme'] },
])('signs out in the window: %j', async ({ preserveSavedConfiguration, saved, entries }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  answerApi({
    secureStoreClearCredentials: async () => ({ success: true }),
    secureStoreClearAccounts: async () => ({ success: true }),
  });
  signIn();
  expect(await clearAllUserData({ preserveSavedConfiguration })).toEqual({ errors: [] });
  expect(left()).toEqual({ accounts: saved, ssoProfiles: saved, athenaSettings: saved, entries });
  // The same in both rows: keeping the configuration never keeps the session, the tabs or the
  // recent objects.
  expect([
    credentialsStore.getState().accessKeyId,
    regionStore.getState().region,
    authMethodStore.getState().currentMethod,
    savedAccountsStore.getState().activeAccountId,
    ssoProfilesStore.getState().activeProfileId,
    openTabsStore.getState().tabs.length,
    inspectorStore.getState().recentObjects.length,
  ]).toEqual(['', '', null, null, null, 0, 0]);
});

test('signs out in the window although the main process refuses, and says so', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  answerApi({
    secureStoreClearCredentials: async () => ({ success: false, error: 'The file is damaged.' }),
    // One request answers with a failure and the other rejects; both must become a sentence, in
    // the order of the steps.
    secureStoreClearAccounts: () => Promise.reject(new Error('Gone.')),
  });
  signIn();
  expect(await clearAllUserData()).toEqual({
    errors: [
      'Failed to clear secure credentials: The file is damaged.',
      'Failed to clear secure accounts: Gone.',
    ],
  });
  // The window ends up as empty as after a success, because a failed step does not stop those
  // after it.
  expect(left()).toEqual({
    accounts: 0,
    ssoProfiles: 0,
    athenaSettings: 0,
    entries: ['mirelo:locale', 'theme'],
  });
});
