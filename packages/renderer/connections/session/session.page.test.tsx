/*
 * Runs sign-ins, switches and saves in a browser against the window's real stores, while a
 * simulated main process answers the calls to the api. A test calls a switch function, the
 * simulated process changes its own session, and the test then compares that session with what the
 * stores show. The stores outlive a single test, so accounts, credentials and sign-in method are
 * set anew before each one. Names steer the answers: "refused" is turned down, "silent" gets no
 * reply, and other names succeed after a few milliseconds.
 */
import { signInCancelled } from '@corvane/bridge/connections/signIn.ts';
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, editPolicy, savedAccount, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { regionStore } from '../stores/regionStore.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { ssoProfilesStore } from '../stores/ssoProfilesStore.ts';
import { cancelSwitch } from './accountSwitch.ts';
import { showActualSession } from './actualSession.ts';
import { saveSession } from './saveSession.ts';
import { switchToAwsProfile } from './switchToAwsProfile.ts';
import { switchToSavedAccount } from './switchToSavedAccount.ts';
import { switchToSsoProfile } from './switchToSsoProfile.ts';

const nobody: AwsSessionStatus = { authMethod: null, profileName: null };
const work = savedAccount('work', { profileName: 'work' });
const play = savedAccount('play', { profileName: 'play' });
/**
 * The endpoint decides the way in: despite its profile name, this account signs in through
 * secureStoreActivateAccount with its id, not through loginWithAwsProfile.
 */
const server = savedAccount('server', {
  profileName: 'server',
  accessKeyId: 'AKIASERVER',
  endpointUrl: 'https://s3.example.test',
});
/**
 * Id and profile name differ here, so a mix-up of the two would show in the expected values.
 */
const cli = savedAccount('cli', { authMethod: 'cli', cliProfileName: 'cli-1', profileName: 'cli-1' });
const role = {
  ssoStartUrl: 'https://portal',
  ssoRegion: 'us-east-1',
  ssoAccountId: '1',
  ssoRoleName: 'Admin',
};
const sso = savedAccount('sso', { authMethod: 'sso', profileName: 'sso', ...role });

/** A main process that signs in to everything but "refused", and has the bucket "<name>-bucket" there. */
function startMain() {
  // A name enters asked before its outcome is known, so refused and cancelled attempts are in it
  // too. The name in stored is that of the last successful sign-in with keys; SSO and CLI sign-ins
  // leave it as it is.
  const main = { session: nobody, stored: '', asked: [] as string[] };
  let cancellation = Promise.withResolvers<void>();
  const signIn = async (name: string, authMethod: 'accessKey' | 'sso' | 'cli') => {
    main.asked.push(`${authMethod} ${name}`);
    // Taken at the start, because cancelSignIn puts a new promise in its place: a cancellation
    // ends the attempts that are already running, but none that begins later.
    const { promise } = cancellation;
    const answer =
      name === 'silent'
        ? new Promise<void>(() => {})
        : new Promise<void>((resolve) => setTimeout(resolve, 5));
    const isCancelled = await Promise.race([answer.then(() => false), promise.then(() => true)]);
    // Both early returns come before any assignment, so a cancelled or refused attempt leaves the
    // session and the stored name untouched.
    if (isCancelled) return { success: false as const, error: signInCancelled };
    if (name === 'refused') return { success: false as const, error: 'These keys do not work.' };
    if (authMethod === 'accessKey') main.stored = name;
    main.session = { authMethod, profileName: name, region: 'eu-north-1' };
    if (name === 'server')
      main.session.endpoint = { endpoint: 'https://s3.example.test', forcePathStyle: true };
    return { success: true as const, buckets: [`${name}-bucket`] };
  };
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: main.session }),
    async cancelSignIn() {
      cancellation.resolve();
      // Without a new promise, the resolved one would cancel each later sign-in at once.
      cancellation = Promise.withResolvers();
      return { success: true };
    },
    loginWithAwsProfile: ({ profileName }) => signIn(profileName, 'accessKey'),
    secureStoreActivateAccount: (id) => signIn(id, 'accessKey'),
    secureStoreActivateCredentials: () => signIn(main.stored, 'accessKey'),
    async resolveSSOCredentials({ profileName = '', region }) {
      const reply = await signIn(profileName, 'sso');
      const session = { credentialType: 'sso' as const, region, profileName };
      // A test below looks for this expiry of 5 both in the session's metadata and in the saved
      // account.
      return reply.success ? { ...reply, session, expiresAt: 5 } : reply;
    },
    async getCLICredentials({ profileName = '', region }) {
      const reply = await signIn(profileName, 'cli');
      const session = { credentialType: 'cli' as const, region, profileName };
      // The account number ends up in the key id that the window shows: 123 gives CLI_MANAGED_123.
      return reply.success ? { ...reply, session, accountId: '123', userId: '', arn: '' } : reply;
    },
    // "work" is the one profile that exists. When the stored keys are lost, saveSession therefore
    // finds no profile to fall back on for "server" or "play".
    fetchAwsProfiles: async () => ({
      success: true,
      profiles: [{ profileName: 'work', hasCredentials: true }],
    }),
    // The bucket is named after the session of the moment, so the list shows whose session the
    // window has read.
    refreshBuckets: async () => ({ success: true, buckets: [`${main.session.profileName}-bucket`] }),
  });
  return main;
}

/** Who is signed in, as every part of the window shows it. */
const shown = () => {
  const { accessKeyId, profileName, buckets } = credentialsStore.getState();
  const { activeAccountId } = savedAccountsStore.getState();
  // The order is method, profile name, id of the active account, key id and then the buckets; the
  // expected arrays below rely on it.
  return [authMethodStore.getState().currentMethod, profileName, activeAccountId, accessKeyId, ...buckets];
};
/**
 * There is no fifth entry, because without a session the list of buckets is empty.
 */
const nobodyShown = [null, '', null, ''];

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  savedAccountsStore.setState({ accounts: [work, play, server, cli, sso], activeAccountId: null });
  credentialsStore.getState().resetCredentials();
  authMethodStore.getState().clearAuth();
  // Vitest runs the returned function after the test, which gives the console its own methods
  // back.
  return () => vi.restoreAllMocks();
});

test('every kind of account is shown as soon as it is signed in', async () => {
  startMain();
  const cases: [SavedAccount, unknown[]][] = [
    [work, ['accessKey', 'work', 'work', 'ACCESSKEY_MANAGED', 'work-bucket']],
    [server, ['accessKey', 'server', 'server', 'AKIASERVER', 'server-bucket']],
    [cli, ['cli', 'cli-1', 'cli', 'CLI_MANAGED_123', 'cli-1-bucket']],
    [sso, ['sso', 'sso', 'sso', 'SSO_MANAGED', 'sso-bucket']],
  ];
  // The accounts follow each other without a sign-out, so anything left of the one before would be
  // noticed: the CLI account, for example, must not keep the endpoint of the server.
  for (const [account, expected] of cases) {
    expect(await switchToSavedAccount(account)).toMatchObject({ success: true });
    expect(shown()).toEqual(expected);
    expect(credentialsStore.getState().endpointUrl).toBe(account.endpointUrl);
  }
  expect(credentialsStore.getState().ssoMetadata).toMatchObject({ accountId: '1', expiresAt: 5 });
  expect(savedAccountsStore.getState().getActiveAccount()).toMatchObject({ expiresAt: 5 });
});

test.each([work, cli, sso])('a failed switch leaves $id signed in', async (before) => {
  const main = startMain();
  await switchToSavedAccount(before);
  // Both sides are recorded, since a failed switch could leave the main process and the window
  // with different sessions.
  const [session, window] = [main.session, shown()];
  const refused = savedAccount('refused', { profileName: 'refused' });
  expect(await switchToSavedAccount(refused)).toEqual({ success: false, error: 'These keys do not work.' });
  expect([main.session, shown()]).toEqual([session, window]);
});

test('of two switches the last one counts, also when the server of the first never answers', async () => {
  const main = startMain();
  await switchToSavedAccount(work);
  const silent = savedAccount('silent', { profileName: 'silent' });
  const first = switchToSavedAccount(silent);
  // The second switch must not start before the first sign-in has reached the main process, or
  // there would be no hanging request to overcome.
  await expect.poll(() => main.asked).toContain('accessKey silent');
  expect(await switchToSavedAccount(play)).toMatchObject({ success: true });
  // No reply ever comes for "silent", so this ends only because the first switch is given up.
  expect(await first).toMatchObject({ success: false, hasStayed: true });
  expect(shown()).toEqual(['accessKey', 'play', 'play', 'ACCESSKEY_MANAGED', 'play-bucket']);
});

test.each([work, cli, sso])(
  'a switch that is cancelled leaves $id signed in, and asks nothing',
  async (before) => {
    const main = startMain();
    const requests = vi.fn();
    onTestFinished(subscribeWindowEvent('aws-profile-authenticate', requests));
    await switchToSavedAccount(before);
    const [session, window] = [main.session, shown()];
    // Both kinds turn an ordinary refusal into a request to sign in again. A cancellation is
    // exempt from that in explainRefusal, which is why no request may arrive here.
    for (const next of [
      { ...cli, id: '2', cliProfileName: 'silent' },
      { ...sso, id: '3', profileName: 'silent' },
    ]) {
      // Counted anew in each round, as asked still holds the attempts of the rounds before.
      const count = main.asked.length;
      const outcome = switchToSavedAccount(next);
      await expect.poll(() => main.asked.length).toBe(count + 1);
      await cancelSwitch();
      expect(await outcome).toEqual({ success: false, hasStayed: true, error: 'The switch was cancelled.' });
    }
    expect([main.session, shown()]).toEqual([session, window]);
    expect(requests).not.toHaveBeenCalled();
  },
);

test('unsaved edits are lost with the switch, and not before', async () => {
  startMain();
  // The question about unsaved edits is drawn by this host; without it there would be no button to
  // click.
  await render(<QuestionHost />);
  await switchToSavedAccount(work);
  editPolicy();
  const switchAndAnswer = async (account: SavedAccount, answer: string) => {
    // Not awaited yet: the switch waits for the answer that the next line gives, so awaiting it
    // here would hang.
    const outcome = switchToSavedAccount(account);
    await page.getByRole('button', { name: answer }).click();
    return await outcome;
  };
  expect(await switchAndAnswer(play, 'Cancel')).toMatchObject({ hasStayed: true });
  const refused = savedAccount('refused', { profileName: 'refused' });
  expect(await switchAndAnswer(refused, 'Discard changes')).toMatchObject({ success: false });
  // The same account again is none that is left.
  expect(await switchToSavedAccount(work)).toMatchObject({ success: true });
  // The one edit has survived a declined question, a refused sign-in after "Discard changes", and
  // a switch to the account already in use.
  expect(unsavedEdits()).toEqual(['edited']);
  expect(await switchAndAnswer(play, 'Discard changes')).toMatchObject({ success: true });
  expect(unsavedEdits()).toEqual([]);
});

test('the window follows the main process when that has another session', async () => {
  const main = startMain();
  await switchToSavedAccount(work);
  // The session status carries no account number, so the key id is plain CLI_MANAGED here. The
  // profile "new" belongs to no saved account, which leaves the active id null.
  const cases: [AwsSessionStatus, unknown[]][] = [
    [{ authMethod: 'sso', profileName: 'sso' }, ['sso', 'sso', 'sso', 'SSO_MANAGED', 'sso-bucket']],
    [{ authMethod: 'cli', profileName: 'cli-1' }, ['cli', 'cli-1', 'cli', 'CLI_MANAGED', 'cli-1-bucket']],
    [
      { authMethod: 'accessKey', profileName: 'work' },
      ['accessKey', 'work', 'work', 'ACCESSKEY_MANAGED', 'work-bucket'],
    ],
    [{ authMethod: 'cli', profileName: 'new' }, ['cli', 'new', null, 'CLI_MANAGED', 'new-bucket']],
    [nobody, nobodyShown],
  ];
  for (const [session, expected] of cases) {
    // Set directly, without a switch, so the window can learn of it only by asking.
    main.session = session;
    await showActualSession();
    expect(shown()).toEqual(expected);
  }
});

test('a session is saved with all that it takes to sign in to it again, and under one name', async () => {
  startMain();
  let isRefused = false;
  let areKeysLost = false;
  let kept: { id: string }[] = [];
  let untilAnswered = Promise.resolve();
  answerApi({
    async secureStoreSaveAccounts(accounts) {
      if (isRefused) return { success: false, error: 'The disk is full.' };
      // Recorded before the wait, so that the test can see that a save has arrived while its
      // answer is still held back.
      kept = accounts;
      await untilAnswered;
      return { success: true, storage: { available: true, persistence: 'os-protected', backend: 'test' } };
    },
    secureStoreGetAccounts: async () => ({
      success: true,
      accounts: kept.map((one) => ({
        ...(one as SavedAccount),
        hasSecret: !areKeysLost,
        requiresReauthentication: areKeysLost,
      })),
    }),
  });
  await savedAccountsStore.persist.rehydrate();
  // Differs from the SSO account in its role, id and label. Saving must tell the two apart by the
  // role and leave this one alone.
  const other = { ...sso, id: 'other', label: 'other', ssoRoleName: 'Reader' };
  // A name that the user has given is not that of the profile with the keys.
  const renamed = { ...work, label: 'Production' };
  for (const account of [renamed, server, cli, sso]) {
    savedAccountsStore.setState({ accounts: [account, other], activeAccountId: null });
    await switchToSavedAccount(account);
    // With its account gone, the first save has to build one from the stores and the session's
    // profile name. The second save finds that account active and just renames it.
    savedAccountsStore.getState().removeAccount(account.id);
    await saveSession('Mine');
    // A rebuilt account may have a new id, label and creation time, but everything that signs in
    // must be as before.
    const { id: _, label: __, createdAt: ___, ...connection } = account;
    expect(savedAccountsStore.getState().getActiveAccount()).toMatchObject({ ...connection, label: 'Mine' });
    await saveSession('Ours');
    const { accounts } = savedAccountsStore.getState();
    expect(accounts.map(({ label }) => label)).toEqual(['other', 'Ours']);
    expect(accounts[1]).toMatchObject(connection);

    // The first refusal meets an account that is saved already and has to be put back; the second,
    // after the removal, meets a new one that has to be taken out again.
    isRefused = true;
    await expect(saveSession('Theirs')).rejects.toThrow('The disk is full.');
    savedAccountsStore.getState().removeAccount(accounts[1]!.id);
    await expect(saveSession('Theirs')).rejects.toThrow('The disk is full.');
    expect(savedAccountsStore.getState().accounts).toEqual([other]);
    isRefused = false;
  }

  areKeysLost = true;
  for (const account of [server, play]) {
    await switchToSavedAccount(account);
    await expect(saveSession('Theirs')).rejects.toThrow('does not have the keys');
    expect(savedAccountsStore.getState().accounts).toEqual([other]);
  }

  areKeysLost = false;
  savedAccountsStore.setState({ accounts: [work, server] });
  await switchToSavedAccount(work);
  // Left running on purpose: saveSession notes the connection to "work" at once, waits for the
  // switch to settle, and then finds "server" in use.
  const switching = switchToSavedAccount(server);
  await expect(saveSession('Theirs')).rejects.toThrow('switched to another connection');
  await switching;
  const { promise, resolve } = Promise.withResolvers<void>();
  // Holds back the answer to the save, so that the switch to "work" happens in the middle of it.
  // The account of "server" is saved, but must not become the active one.
  untilAnswered = promise;
  const saving = saveSession('Mine');
  await expect.poll(() => kept).toContainEqual(expect.objectContaining({ label: 'Mine' }));
  await switchToSavedAccount(work);
  resolve();
  await saving;
  expect(savedAccountsStore.getState().activeAccountId).toBe('work');
});

// After "work" alone, the ended session was one with keys, and these stay for the next start.
// After "sso" the stored keys are older than the ended session, and they are cleared.
test.each([
  { before: [work], next: 'tries again', isCleared: false },
  { before: [work, sso], next: 'leaves the keys alone that were used before', isCleared: true },
])(
  'when the session has ended, the window shows that nobody is signed in, and the next start $next',
  async ({ before, isCleared }) => {
    const main = startMain();
    const clear = vi.fn(async () => ({ success: true as const }));
    answerApi({
      secureStoreGetCredentials: async () => ({ success: true, credentials: null }),
      secureStoreClearCredentials: clear,
    });
    await credentialsStore.persist.rehydrate();
    for (const one of before) await switchToSavedAccount(one);
    main.session = nobody;
    await showActualSession();
    expect(shown()).toEqual(nobodyShown);
    expect(regionStore.getState().region).toBe('');
    expect(clear.mock.calls.length > 0).toBe(isCleared);
  },
);

test('an account with a new label signs in under its first name, by which its work is found again', async () => {
  const main = startMain();
  const renamed = { ...sso, label: 'Renamed' };
  savedAccountsStore.setState({ accounts: [renamed] });
  await switchToSavedAccount(renamed);
  await switchToSavedAccount(savedAccount('refused', { profileName: 'refused' }));
  // The sign-in used the profile name and not the label. The list also shows that "sso" was not
  // asked for again after the refusal.
  expect(main.asked).toEqual(['sso sso', 'accessKey refused']);
  // The window shows the label, because showAccount takes it as the profile name when it is given
  // none.
  expect(shown().slice(0, 3)).toEqual(['sso', 'Renamed', 'sso']);
});

// The last column tells whether the sign-in dialog is requested. A missing role is a plain failure
// without reauthenticationRequired, so no dialog opens for it.
test.each([
  ['an expired CLI session', { ...cli, expiresAt: 1 }, 'Reauthentication required.', true],
  [
    'a CLI account without its profile',
    { ...cli, cliProfileName: undefined },
    'Reauthentication required.',
    true,
  ],
  ['an SSO account without its role', { ...sso, ssoRoleName: undefined }, 'SSO account is missing', false],
])('%s is not even tried', async (_, account, error, asks) => {
  const main = startMain();
  const requests: unknown[] = [];
  const end = subscribeWindowEvent('aws-profile-authenticate', (request) => requests.push(request));
  const result = await switchToSavedAccount(account);
  end();
  expect(result).toMatchObject({ success: false, error: expect.stringContaining(error) });
  expect(requests).toEqual(asks ? [{ method: 'cli', account }] : []);
  expect(main.asked).toEqual([]);
});

test('an AWS profile becomes one saved account, apart from others of its name', async () => {
  startMain();
  // Both have the profile name "new", but one signs in by SSO and the other at its own endpoint,
  // so neither may be taken for the AWS profile.
  const others = [
    savedAccount('1', { authMethod: 'sso', profileName: 'new' }),
    { ...server, profileName: 'new' },
  ];
  savedAccountsStore.setState({ accounts: others });
  // The first round adds an account with the default region us-east-1. The second finds it again,
  // so the saved region stays while the session gets eu-west-1.
  for (const region of [undefined, 'eu-west-1'])
    await switchToAwsProfile({ profileName: 'new', ...(region && { region }) });
  const { accounts, getActiveAccount } = savedAccountsStore.getState();
  expect(accounts).toHaveLength(3);
  expect(getActiveAccount()).toMatchObject({
    authMethod: 'accessKey',
    profileName: 'new',
    region: 'us-east-1',
  });
  expect(credentialsStore.getState().region).toBe('eu-west-1');
});

test('an SSO profile uses the account that is the same role, and is the active one then', async () => {
  startMain();
  const { addProfile } = ssoProfilesStore.getState();
  const portal = {
    startUrl: 'https://portal',
    ssoRegion: 'us-east-1',
    defaultRegion: 'eu-west-1',
    expiresAt: Date.now() + 9e5,
  };
  // Same portal, account and role as the saved SSO account, so that one is used. "Reader" matches
  // none, gets an account on its first switch and finds it on the second: five accounts become
  // six.
  const admin = addProfile({ ...portal, name: 'Admin', accountId: '1', roleName: 'Admin' });
  const reader = addProfile({ ...portal, name: 'Reader', accountId: '1', roleName: 'Reader' });
  for (const [id, label] of [
    [admin, 'sso'],
    [reader, 'Reader'],
    [reader, 'Reader'],
  ]) {
    await switchToSsoProfile(ssoProfilesStore.getState().profiles.find((profile) => profile.id === id)!);
    expect(savedAccountsStore.getState().getActiveAccount()?.label).toBe(label);
    expect(ssoProfilesStore.getState().activeProfileId).toBe(id);
  }
  expect(savedAccountsStore.getState().accounts).toHaveLength(6);
});
