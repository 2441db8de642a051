/*
 * Drives the window's stores for saved accounts, the connection and SSO profiles against bridge
 * calls answered from memory, and checks three places: the store's state, web storage, and the
 * list on the main process's side. The account tests install those answers through keepAccounts or
 * load, then change the returned object midway to provoke refusals or to see what was saved. The
 * stores are shared by all tests of the file, so most tests rehydrate before they look. Saves
 * arrive asynchronously, which is why the main list is polled where a write is expected.
 */
import type { SavedAccount as StoredAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { answerApi } from '../../testing/index.ts';
import { credentialsStore } from './credentialsStore.ts';
import { regionStore } from './regionStore.ts';
import { savedAccountsStore } from './savedAccountsStore.ts';
import { ssoProfilesStore } from './ssoProfilesStore.ts';

const storage = { available: true, persistence: 'os-protected', backend: 'test' } as const;
/**
 * Gives an account without a secret. Since the extra fields are spread last, they can also blank a
 * default, as accessKeyId: undefined does for the profile accounts below.
 */
const keys = (id: string, more = {}) => ({
  id,
  label: id,
  authMethod: 'accessKey' as const,
  accessKeyId: `AKIA${id}`,
  region: 'eu-west-1',
  createdAt: '2031-01-01',
  ...more,
});

/** The main process's list, which keeps the secrets of accounts that come without theirs. */
function keepAccounts(list: StoredAccount[] = []) {
  // The answers read this object at every call, so setting refuses or replacing list takes effect
  // at once, without installing them again.
  const main = { list, refuses: false };
  answerApi({
    // The secret itself never goes back to the window, only whether there is one. A missing secret
    // gives hasSecret false and asks for a new sign-in.
    secureStoreGetAccounts: async () => ({
      success: true,
      accounts: main.list.map(({ secretAccessKey, ...account }) => ({
        ...account,
        hasSecret: !!secretAccessKey,
        requiresReauthentication: !secretAccessKey,
      })),
    }),
    async secureStoreSaveAccounts(accounts) {
      // A refusal returns before the list is touched, so the old accounts and secrets stay.
      if (main.refuses) return { success: false, error: 'The disk is full.' };
      const secrets = new Map(main.list.map(({ id, secretAccessKey }) => [id, secretAccessKey]));
      // The order of the spread decides: a secret that comes with the account wins, and one that
      // is left out is filled in from the old list by id. Accounts missing from the new list go,
      // along with their secrets.
      main.list = accounts.map((account) => ({ secretAccessKey: secrets.get(account.id), ...account }));
      return { success: true, storage };
    },
  });
  return main;
}

const load = async (accounts?: StoredAccount[]) => {
  const main = keepAccounts(accounts);
  // The answers have to be installed first, since rehydrating is what asks for the list.
  await savedAccountsStore.persist.rehydrate();
  return main;
};

afterEach(() => {
  // The id of the active account and the entries of earlier versions live here, and would leak
  // into the next test's load.
  localStorage.clear();
  vi.restoreAllMocks();
});

// The first test of the file: only here has no list been read yet.
test('a list of accounts that could not be read is never replaced', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const main = keepAccounts([keys('a', { secretAccessKey: 'secret' })]);
  // Added without load, so the store has not taken in account a. Saving its own list now would
  // leave the main process with b alone.
  savedAccountsStore.getState().addAccount(keys('b'));
  // An unchanged list proves nothing until the store has reacted, so the logged error serves as
  // the signal to look.
  await expect.poll(() => console.error).toHaveBeenCalled();
  expect(main.list).toMatchObject([{ id: 'a', secretAccessKey: 'secret' }]);
});

test('keys that are saved already update their account, but never that of another server', async () => {
  const main = await load([keys('a', { secretAccessKey: 'old' }), keys('b')]);
  const { addAccount, setActiveAccount } = savedAccountsStore.getState();
  // Has the same access key id as account a and, like it, no endpoint; only the label and the
  // secret are new.
  const again = { ...keys('a'), label: 'Renamed', secretAccessKey: 'new', endpointUrl: undefined };
  expect(addAccount(again)).toBe('a');
  const elsewhere = addAccount({ ...again, label: 'Elsewhere', endpointUrl: 'https://s3.example.test' });
  // Capitals in the host and a trailing slash do not make another server, so this updates the
  // account added just before.
  expect(addAccount({ ...again, label: 'There', endpointUrl: 'https://S3.example.test/' })).toBe(elsewhere);
  setActiveAccount(elsewhere);

  const { accounts } = savedAccountsStore.getState();
  expect(accounts.map(({ label }) => label)).toEqual(['Renamed', 'b', 'There']);
  // Quoted, to find the secret as a whole JSON value anywhere in the accounts that the window
  // holds.
  expect(JSON.stringify(accounts)).not.toContain('"new"');
  // Becoming active is the last change made above, so once lastUsed has arrived the earlier saves
  // are in as well.
  await expect.poll(() => main.list[2]).toHaveProperty('lastUsed');
  expect(main.list.map(({ secretAccessKey }) => secretAccessKey)).toEqual(['new', undefined, 'new']);

  await savedAccountsStore.persist.rehydrate();
  expect(savedAccountsStore.getState().getActiveAccount()?.label).toBe('There');
  savedAccountsStore.getState().removeAccount(elsewhere);
  expect(savedAccountsStore.getState().activeAccountId).toBe(null);
  await expect.poll(() => main.list).toHaveLength(2);
});

test('an active account that is not in the list loads as none', async () => {
  // The active id is kept in web storage apart from the list, so the two can disagree when they
  // are loaded.
  localStorage.setItem('saved-aws-accounts:activeAccountId', 'gone');
  await load([keys('a')]);
  expect(savedAccountsStore.getState().activeAccountId).toBe(null);
});

test('the accounts of a deleted AWS profile are forgotten, and a refusal to do so is told', async () => {
  const server = { endpointUrl: 'https://s3.example.test' };
  const of = (id: string, more = {}) => keys(id, { profileName: 'dev', accessKeyId: undefined, ...more });
  // Only account a is an access-key account of profile dev on AWS: sso signs in differently,
  // server has an endpoint, and b names no profile.
  const main = await load([of('a'), of('sso', { authMethod: 'sso' }), of('server', server), keys('b')]);
  const { removeAccessKeyProfile } = savedAccountsStore.getState();
  main.refuses = true;
  // Resolves although saves are refused: a profile without accounts has nothing to report.
  await removeAccessKeyProfile('unknown');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await expect(removeAccessKeyProfile('dev')).rejects.toThrow('The disk is full.');
  // The refusal is thrown, yet the window's own list has already dropped account a.
  expect(savedAccountsStore.getState().accounts.map(({ id }) => id)).toEqual(['sso', 'server', 'b']);
});

test('accounts of earlier versions leave web storage once the main process has them', async () => {
  const accounts = [keys('a', { secretAccessKey: 'secret' })];
  const entry = JSON.stringify({ state: { accounts, activeAccountId: 'a' }, version: 1 });
  localStorage.setItem('saved-aws-accounts', entry);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const main = keepAccounts();
  // The refusal comes first: the entry must survive it unchanged, so that the second round still
  // has something to hand over.
  for (const refuses of [true, false]) {
    main.refuses = refuses;
    await savedAccountsStore.persist.rehydrate();
    const { getActiveAccount } = savedAccountsStore.getState();
    expect(getActiveAccount()).toEqual(keys('a'));
    expect(localStorage.getItem('saved-aws-accounts')).toBe(refuses ? entry : null);
  }
  expect(main.list).toMatchObject(accounts);
});

// A managed session shows a fixed access key id chosen by its credential type. An endpoint turns
// path style on unless the session says otherwise, and without an endpoint the path style is
// dropped.
test.each([
  [{ credentialType: 'accessKey' }, { accessKeyId: 'ACCESSKEY_MANAGED' }],
  [{ credentialType: 'sso' }, { accessKeyId: 'SSO_MANAGED' }],
  [{ endpointUrl: 'https://s3.example.test' }, { forcePathStyle: true }],
  [{ endpointUrl: 'https://s3.example.test', forcePathStyle: false }, { forcePathStyle: false }],
  [{ forcePathStyle: true }, { endpointUrl: undefined, forcePathStyle: undefined }],
] as const)('a session with %j is shown with %j', (session, shown) => {
  credentialsStore
    .getState()
    .setManagedSession({ credentialType: 'accessKey', region: 'eu-west-1', ...session });
  expect(credentialsStore.getState()).toMatchObject(shown);
  expect(regionStore.getState().region).toBe('eu-west-1');
});

test('the stored connection is loaded without its secret, and cleared when nobody is signed in any more', async () => {
  const credentials = {
    credentialType: 'accessKey' as const,
    accessKeyId: 'AKIA',
    region: 'eu-west-1',
    profileName: 'work',
    hasSecret: true,
    requiresReauthentication: false,
  };
  const clear = vi.fn(async () => ({ success: true as const }));
  answerApi({
    secureStoreGetCredentials: async () => ({ success: true, credentials }),
    secureStoreClearCredentials: clear,
  });
  await credentialsStore.persist.rehydrate();
  const { setBuckets, resetCredentials } = credentialsStore.getState();
  // Any change makes the store save itself. As the state still has an access key id, that save
  // must not clear the record.
  setBuckets(['photos']);
  expect(credentialsStore.getState()).toMatchObject({ accessKeyId: 'AKIA', hasStoredSecret: true });
  expect(clear).not.toHaveBeenCalled();
  resetCredentials();
  expect(clear).toHaveBeenCalledOnce();
  expect(credentialsStore.getState()).toMatchObject({ accessKeyId: '', buckets: [], hasStoredSecret: false });

  // What the main process may keep by now is a sign-in that the window has not heard of yet.
  await new Promise((resolve) => setTimeout(resolve));
  // The timeout lets the first clearing finish. From then on no record is assumed, so saving
  // another empty state sends nothing.
  setBuckets([]);
  expect(clear).toHaveBeenCalledOnce();
});

// Without an access key id there is nothing to hand over, so the third entry goes although the
// save would be refused.
test.each([
  { accessKeyId: 'AKIA', accepted: true, stays: false },
  { accessKeyId: 'AKIA', accepted: false, stays: true },
  { accessKeyId: '', accepted: false, stays: false },
])('a connection of earlier versions in web storage: %j', async ({ accessKeyId, accepted, stays }) => {
  const state = { accessKeyId, secretAccessKey: 'secret', region: 'eu-west-1' };
  localStorage.setItem('aws-credentials', JSON.stringify({ state, version: 4 }));
  answerApi({
    secureStoreGetCredentials: async () => ({ success: true, credentials: null }),
    secureStoreSaveCredentials: async (given) =>
      accepted && given.secretAccessKey === 'secret'
        ? { success: true, storage }
        : { success: false, error: 'No.' },
  });
  await credentialsStore.persist.rehydrate();
  // The flag comes from the secret found in the entry, so it is true even when the main process
  // refused to keep it.
  expect(credentialsStore.getState()).toMatchObject({
    accessKeyId,
    secretAccessKey: '',
    hasStoredSecret: true,
  });
  expect(localStorage.getItem('aws-credentials') !== null).toBe(stays);
});

test('only a known SSO profile becomes the active one', () => {
  const profile = {
    name: 'Staging',
    startUrl: '',
    ssoRegion: '',
    accountId: '',
    roleName: '',
    defaultRegion: '',
  };
  const { addProfile, setActiveProfile, removeProfile } = ssoProfilesStore.getState();
  // Each added profile becomes the active one, so the second is active after both.
  const [first, second] = [0, 1].map((expiresAt) => addProfile({ ...profile, expiresAt }));
  const active = () => ssoProfilesStore.getState().activeProfileId;
  expect(active()).toBe(second);
  setActiveProfile('unknown');
  expect(active()).toBe(second);
  setActiveProfile(first!);
  removeProfile(first!);
  // Removing the active profile leaves none active; the remaining one does not take its place.
  expect(active()).toBe(null);
});
