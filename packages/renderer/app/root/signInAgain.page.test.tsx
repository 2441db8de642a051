/*
 * Runs the sign-in of a freshly loaded window against a small fake of the main process. The fake
 * keeps its state in `session`, which `begin` replaces when a sign-in is asked for, and notes
 * requests in `asked`. The tests then compare both sides: what was requested, in order, and which
 * account, profile and buckets the window shows. Before that they set the stores, since
 * `signInAgain` chooses its way by the active account and the stored keys.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  authMethodStore,
  credentialsStore,
  regionStore,
  type SavedAccount,
  savedAccountsStore,
  switchToSavedAccount,
} from '../../connections/index.ts';
import { answerApi } from '../../testing/index.ts';
import { signInAgain } from './useAutoSignIn.ts';

const keys: SavedAccount = {
  id: 'keys',
  label: 'keys',
  authMethod: 'accessKey',
  profileName: 'keys',
  region: 'eu-west-1',
  createdAt: '',
};
const role: SavedAccount = {
  ...keys,
  id: 'role',
  label: 'role',
  profileName: 'role',
  authMethod: 'sso',
  ssoAccountId: '1',
  ssoRoleName: 'Admin',
};
const nobody: AwsSessionStatus = { authMethod: null, profileName: null };

/**
 * Read at the moment of the call, so a test can put a running session here after the replies were
 * set up.
 */
let session: AwsSessionStatus;
/**
 * Keeps the order of requests: a profile name stands for a sign-in, "list" for reading the buckets
 * and "resume" for taking up pending uploads.
 */
let asked: string[];
let isOffline: boolean;
const push = vi.fn();

/** Begins the session once it was asked for, and answers with its bucket. */
const begin =
  (authMethod: 'accessKey' | 'sso', profileName: string) =>
  async (): Promise<{ success: true; buckets: string[] }> => {
    asked.push(profileName);
    session = { authMethod, profileName, region: 'eu-west-1' };
    return { success: true, buckets: [`${profileName}-bucket`] };
  };

/**
 * Flattens the window's state into one list, so that leftover buckets of another account would
 * show as extra entries. With nobody signed in two entries remain.
 */
const shown = () => {
  const { profileName, buckets } = credentialsStore.getState();
  return [savedAccountsStore.getState().activeAccountId, profileName, ...buckets];
};

beforeEach(() => {
  session = nobody;
  asked = [];
  isOffline = false;
  push.mockClear();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const signInToRole = begin('sso', 'role');
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session }),
    secureStoreActivateCredentials: begin('accessKey', 'keys'),
    loginWithAwsProfile: ({ profileName }) => begin('accessKey', profileName)(),
    // Offline, the reply comes before `signInToRole` is called, so neither `session` nor `asked`
    // changes.
    resolveSSOCredentials: async ({ region }) =>
      isOffline
        ? { success: false, error: 'No way there.', isOffline }
        : {
            ...(await signInToRole()),
            session: { credentialType: 'sso', region },
            expiresAt: Date.now() + 9e5,
          },
    refreshBuckets: async () => {
      asked.push('list');
      return { success: true, buckets: [`${session.profileName}-bucket`] };
    },
    resumePendingUploads: async () => {
      asked.push('resume');
      return { success: true };
    },
  } as Partial<Api>);
  // Puts back the very array of buckets that the store began with. `signInAgain` compares it by
  // identity to learn whether a list has come meanwhile; a fresh empty array would make it read
  // the buckets again, and "list" would turn up in `asked`.
  credentialsStore.setState(credentialsStore.getInitialState());
  authMethodStore.getState().clearAuth();
  regionStore.getState().resetRegion();
  savedAccountsStore.setState({ accounts: [keys, role], activeAccountId: null });
  return () => vi.restoreAllMocks();
});

/** What the main process keeps of the last sign-in with keys. */
const storeKeys = () =>
  credentialsStore.setState({
    accessKeyId: 'AKIA1',
    hasStoredSecret: true,
    region: 'eu-west-1',
    profileName: 'keys',
  });

test.each([
  ['the stored keys', 'keys', ['keys', 'resume'], ['keys', 'keys', 'keys-bucket']],
  ['a role, whatever keys were stored before', 'role', ['role', 'resume'], ['role', 'role', 'role-bucket']],
])('it signs in again with %s', async (_, activeAccountId, requests, window) => {
  // The keys are stored in both cases. For the role they must be passed over, because an active
  // account that does not use access keys is signed in to by itself.
  storeKeys();
  savedAccountsStore.setState({ activeAccountId });
  await signInAgain(push);
  expect([asked, shown()]).toEqual([requests, window]);
  expect(regionStore.getState().region).toBe('eu-west-1');
  expect(push).not.toHaveBeenCalled();
});

// Nothing calls `storeKeys` here, so the check for a stored secret fails and the active account's
// `profileName` is what is left to sign in with.
test('without a keyring it signs in again with the profile in the AWS files', async () => {
  savedAccountsStore.setState({ activeAccountId: 'keys' });
  await signInAgain(push);
  expect([asked, shown()]).toEqual([
    ['keys', 'resume'],
    ['keys', 'keys', 'keys-bucket'],
  ]);
});

test('after a reload the window takes up the session that runs', async () => {
  storeKeys();
  savedAccountsStore.setState({ activeAccountId: 'keys' });
  // A session with an `authMethod` makes `signInAgain` skip the sign-in and with it the resuming
  // of uploads. No bucket list comes back from a sign-in then, so it is read separately: "list" is
  // the sole request.
  session = { authMethod: 'accessKey', profileName: 'keys', region: 'eu-west-1' };
  await signInAgain(push);
  expect([asked, shown()]).toEqual([['list'], ['keys', 'keys', 'keys-bucket']]);
  expect(regionStore.getState().region).toBe('eu-west-1');
});

test.each([
  [
    'refused keys',
    { success: false, error: 'The key is gone.', reauthenticationRequired: true },
    'Reauthentication required',
    'The key is gone.',
  ],
  ['a main process that fails', new Error('No answer.'), 'Profile Load Error', 'No answer.'],
])('%s are told once and leave nobody signed in', async (_, reply, title, message) => {
  storeKeys();
  savedAccountsStore.setState({ activeAccountId: 'keys' });
  // The two replies take different ways to the toast: a refusal is returned and told by
  // `beginLastSession`, while a thrown error reaches the `catch` in `signInAgain`. Hence the
  // different titles.
  const activate = vi.fn(async () => {
    if (reply instanceof Error) throw reply;
    return reply as { success: false; error: string };
  });
  answerApi({ secureStoreActivateCredentials: activate });
  await signInAgain(push);
  expect(push.mock.calls).toEqual([[{ variant: 'error', title, message }]]);
  expect(activate).toHaveBeenCalledTimes(1);
  expect(shown()).toEqual([null, '']);
});

// The first three cases have no active account and lack some part of the stored keys. The last has
// complete keys, yet the active role has expired, and the keys must not stand in for it. Having
// nothing to sign in with is no error, so no toast comes.
test.each([
  ['nothing is stored', () => {}],
  ['the secret is gone', () => credentialsStore.setState({ accessKeyId: 'AKIA1', region: 'eu-west-1' })],
  ['the Region is missing', () => credentialsStore.setState({ accessKeyId: 'AKIA1', hasStoredSecret: true })],
  [
    'the session of the role has ended',
    () => {
      storeKeys();
      savedAccountsStore.setState({ accounts: [{ ...role, expiresAt: 1 }], activeAccountId: 'role' });
    },
  ],
])('it signs in with nothing when %s', async (_, prepare) => {
  prepare();
  await signInAgain(push);
  expect([asked, shown()]).toEqual([[], [null, '']]);
  expect(push).not.toHaveBeenCalled();
});

test.each([
  ['signs in to the role once there is one', async () => {}, ['role', 'role', 'role-bucket']],
  ['lets a sign-in of the user stand', () => switchToSavedAccount(keys), ['keys', 'keys', 'keys-bucket']],
])('without a network it says so, and %s', async (_, actMeanwhile, window) => {
  // Faking `setTimeout` alone lets the test jump over the wait between two attempts. The faked
  // time also moves on with the real one, so shorter waits still end by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  savedAccountsStore.setState({ activeAccountId: 'role' });
  isOffline = true;
  await signInAgain(push);
  const message = 'Corvane signs in to role once it is back. No way there.';
  expect(push.mock.calls).toEqual([[{ variant: 'warning', title: 'No network', message }]]);
  isOffline = false;
  // For the second case this begins a session before the next attempt is due. The attempt finds it
  // through `getAwsSessionStatus` and gives up, so the keys stay signed in.
  await actMeanwhile();
  // Has to outlast `offlineWait`, or the attempt that finds the network back would not have begun.
  await vi.advanceTimersByTimeAsync(11_000);
  await expect.poll(shown).toEqual(window);
});

test('who switches to another account meanwhile stays there', async () => {
  storeKeys();
  const other = { ...keys, id: 'other', label: 'other', profileName: 'other' };
  savedAccountsStore.setState({ accounts: [keys, other] });
  const signInWithKeys = begin('accessKey', 'keys');
  // The 50 ms keep the first sign-in under way while the user switches. Were its late reply to
  // win, `session` or the window would end with "keys"; both must end with "other".
  const activate = vi.fn(async () => {
    await new Promise((resolve) => setTimeout(resolve, 50));
    return await signInWithKeys();
  });
  answerApi({ secureStoreActivateCredentials: activate });
  const started = signInAgain(push);
  await expect.poll(() => activate.mock.calls.length).toBe(1);
  await Promise.all([started, switchToSavedAccount(other)]);
  expect(session.profileName).toBe('other');
  expect(shown()).toEqual(['other', 'other', 'other-bucket']);
});
