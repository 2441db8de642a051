import { inspect } from 'node:util';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { StoredCredentials } from '@corvane/bridge/connections/savedCredentials.ts';
import type { SignInResult } from '@corvane/bridge/connections/signIn.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import type { WorkerCredentials } from '../identity/workerCredentials.ts';
import { BackgroundWork } from '../logout/backgroundWork.ts';
import { createSessionLogout } from '../logout/sessionLogout.ts';
import { SessionOperationBarrier } from '../logout/sessionOperationBarrier.ts';
import { S3ClientManager } from '../session/s3ClientManager.ts';
import { emptySession } from '../session/session.ts';
import { createSignIn } from './createSignIn.ts';
import { listBucketNames } from './listBuckets.ts';
import { registerKeySignIn } from './registerKeySignIn.ts';

/**
 * A second user beside `aws.credentials`, which `signIn` takes by default. Tests that need a
 * change of user switch between the two.
 */
const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada', sessionToken: 'token of Ada' };
const past = {
  accessKeyId: 'ASIAPAST',
  secretAccessKey: 'secret of the past',
  sessionToken: 'token of the past',
};
/**
 * Stays empty, as the measure for a session in which nobody is signed in.
 */
const nobody = emptySession();
/** S3 repeats a token that it does not take. */
const repeatToken = {
  match: { accessKeyId: 'ASIAREPEATED' },
  // Builds a new response for each request, since a body can be read only once.
  reply: () =>
    new Response(
      '<Error><Code>InvalidToken</Code><Message>No.</Message><Token-0>said twice</Token-0></Error>',
      {
        status: 400,
      },
    ),
};

/**
 * `past` is known to the server but expired in 1970, so it is refused for its age and not as an
 * unknown key.
 */
const aws = await startAwsForTests({
  accessKeys: [ada, { ...past, expiration: new Date(0) }],
  answers: [repeatToken],
});
beforeAll(async () => {
  // The one bucket that the listings below are expected to show.
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});

/** The program as far as it signs in and out, over its real requests. */
function startProgram() {
  // Each call makes a program with state of its own. Two calls in one test therefore act like a
  // program before and after a restart.
  const cli = {
    // An AWS CLI login signs with Ada's keys here, so its session can list buckets although it
    // holds placeholders itself.
    createCliCredentialProvider: () => async () => ada,
    getActiveCliProfile: () => undefined,
    getCliSessionIdentity: () => undefined,
    getIsolatedAwsPaths: () => ({
      configPath: 'config',
      credentialsPath: 'credentials',
      cliCacheDir: '',
      dir: '',
    }),
    getAwsCliPath: () => 'aws',
  };
  const network = {
    awsClientNetworkConfig: () => ({}),
    networkOptionsSnapshot: () => undefined,
    setActiveNetworkProfile() {},
  };
  // An object around the value, because the tests destructure what `startProgram` returns and must
  // still see later writes.
  const stored: { current: StoredCredentials | null } = { current: null };
  const keyring = { opened: Promise.resolve() };
  const saved = {
    // Reads `opened` at the time of the call, so a test can put in a promise that is still
    // pending.
    unlock: () => keyring.opened,
    saveStoredCredentials(credentials: StoredCredentials) {
      // Keeps the object itself, so `toBe` can show later that nothing was saved again.
      stored.current = credentials;
      return { available: true, persistence: 'os-protected' as const, backend: 'test' };
    },
    getStoredCredentials: () => stored.current,
    clearStoredCredentials() {
      stored.current = null;
    },
    // `accounts` is declared further down, which works because this body runs only once the module
    // has been evaluated.
    getStoredAccount: (id: string) => accounts.find((account) => account.id === id) ?? null,
  };
  // Holds one token; whether its size is 1 or 0 tells if a sign-in has cleared the portals.
  const portalTokens = new Set(['portal']);
  const worker: WorkerCredentials[] = [];
  const resumed: string[] = [];
  const work = new BackgroundWork();
  work.register({
    name: 'uploads',
    updateCredentials: (update) => worker.push(update),
    // Records whose work was taken up again, in order, by access key id.
    resume: ({ credentials }) => resumed.push(credentials.accessKeyId),
  });

  const session = emptySession();
  const barrier = new SessionOperationBarrier();
  const requests = new RequestRegistry();
  // The barrier works on the same registry that `ask` goes through, so a logout can hold off the
  // requests of the tests too.
  barrier.install(requests);
  const clients = new S3ClientManager({ network, cli, getMainWindow: () => null });
  // `endSession` is split off for the logout below; what remains is handed over as the sign-in.
  const { keeper, endSession, ...keySignIn } = createSignIn({
    session,
    clients,
    network,
    cli,
    saved,
    work,
    barrier,
    sso: { clearSSOTokens: () => portalTokens.clear() },
    cancelledUploads: new Set(),
    getAccountAuthStatus: () => ({}),
  });
  registerKeySignIn(requests, { session, saved, signIn: keySignIn, keeper });
  const logOut = createSessionLogout({
    barrier,
    stopWork: () => work.stop(),
    verifyStopped: () => work.verifyStopped(),
    clearAwsSession: endSession,
    clearAccount: () => {},
    publish: () => {},
  });
  // Takes the way through the registry, not a direct call, so that the barrier and the handlers
  // take part.
  const ask = (channel: string, input?: unknown) =>
    requests.answer({ channel, page: {} as never, frame: null }, input) as Promise<SignInResult>;
  // `changes` come last and win. `{ secretAccessKey: 'wrong' }` keeps the default key id and
  // replaces the secret alone.
  const signIn = (changes: object = {}) =>
    ask('loginWithCredentials', { ...aws.credentials, regionType: 'us-east-1', ...changes });
  return { session, clients, keeper, keyring, stored, portalTokens, worker, resumed, logOut, ask, signIn };
}

/**
 * One account with complete keys, one that lacks its secret, and one of a kind that has no keys to
 * sign in with.
 */
const accounts = [
  { id: 'keys', label: 'Work', authMethod: 'accessKey' as const, ...ada },
  { id: 'incomplete', label: 'Old', authMethod: 'accessKey' as const, accessKeyId: ada.accessKeyId },
  { id: 'portal', label: 'Portal', authMethod: 'sso' as const },
];

/**
 * The tests count on nothing listening on this port, so that a connection is refused at once and
 * they need not wait for a timeout.
 */
const unreachable = 'http://127.0.0.1:1';

// Both rounds talk to the same server. For AWS it is found through `AWS_ENDPOINT_URL`; for a
// compatible endpoint it is named in the sign-in as `endpointUrl`.
describe.each([
  ['AWS', false],
  ['an S3-compatible endpoint', true],
])('with %s', (_, compatible) => {
  it('signs in everywhere in the program, and again from what was saved', async () => {
    const { session, clients, stored, worker, resumed, ask, signIn } = startProgram();
    const endpointUrl = compatible ? aws.endpoint : undefined;
    const endpointConfig = { endpoint: aws.endpoint, forcePathStyle: true };
    const answer = await signIn({ ...ada, profileName: 'ada', endpointUrl });
    expect(answer).toEqual({
      success: true,
      buckets: ['photos'],
      ...(compatible && {
        compatibleEndpoint: endpointConfig,
        compatibleProfile: expect.objectContaining({ kind: 'self-hosted' }),
      }),
    });
    // One listing serves for the whole sign-in, both to prove the keys and to fill `buckets`.
    expect(aws.requests('ListBuckets')).toHaveLength(1);
    expect(session).toEqual({
      s3: clients.getClient(),
      currentCredentials: { ...ada, region: 'us-east-1' },
      currentProfileName: 'ada',
      currentRegion: 'us-east-1',
      activeAuthMode: 'accessKey',
    });
    // The worker gets the keys without their region, and an `endpointConfig` only for a compatible
    // endpoint.
    expect(worker.at(-1)).toEqual({
      credentials: ada,
      authMode: 'accessKey',
      ...(compatible && { endpointConfig }),
      editIdentity: expect.stringMatching(/^[0-9a-f]{64}$/),
    });
    // With AWS `endpointUrl` is undefined, which `toEqual` treats like an absent property.
    expect(stored.current).toEqual({
      credentialType: 'accessKey',
      ...ada,
      region: 'us-east-1',
      profileName: 'ada',
      endpointUrl,
    });
    // Work is taken up again without the answer waiting for it, hence the poll.
    await expect.poll(() => resumed).toEqual([ada.accessKeyId]);
    expect(await ask('refreshBuckets')).toEqual({ success: true, buckets: ['photos'] });

    // Shares nothing with the first program but the saved credentials handed over on the next
    // line.
    const restarted = startProgram();
    restarted.stored.current = stored.current;
    expect(await restarted.ask('secureStore:activateCredentials')).toEqual(answer);
    expect(restarted.session.currentProfileName).toBe('ada');
  });

  it('signs in as the last time without a network, and lists the buckets once there is one', async () => {
    const { session, stored, resumed, ask } = startProgram();
    // Undefined for AWS, where the stubbed variable below makes the server unreachable instead.
    const [endpointUrl] = compatible ? [unreachable] : [];
    stored.current = {
      credentialType: 'accessKey',
      ...ada,
      region: 'us-east-1',
      profileName: 'ada',
      endpointUrl,
    };
    vi.stubEnv('AWS_ENDPOINT_URL', unreachable);
    const answer = await ask('secureStore:activateCredentials');
    // Succeeds without a list: an unreachable server says nothing against the saved keys, unlike
    // the refusal in the next test.
    expect(answer).toMatchObject({ success: true, buckets: undefined });
    await expect.poll(() => resumed).toEqual([ada.accessKeyId]);
    // Listing fails as offline, but the session stays, as the profile name below shows.
    expect(await ask('refreshBuckets')).toMatchObject({ success: false, isOffline: true });
    // Restored by hand, because the tests after this one find the server through it.
    vi.stubEnv('AWS_ENDPOINT_URL', aws.endpoint);
    expect(session.currentProfileName).toBe('ada');
  });

  it('does not sign in as the last time with keys that are refused', async () => {
    const { session, stored, ask } = startProgram();
    const endpointUrl = compatible ? aws.endpoint : undefined;
    // The key id is known and the secret is wrong, so the server does answer, and its refusal must
    // prevent the sign-in.
    const keys = { ...ada, secretAccessKey: 'changed' };
    stored.current = {
      credentialType: 'accessKey',
      ...keys,
      region: 'us-east-1',
      profileName: 'ada',
      endpointUrl,
    };
    const refusal = { success: false, reauthenticationRequired: true };
    expect(await ask('secureStore:activateCredentials')).toMatchObject(refusal);
    expect(session).toEqual(nobody);
  });

  // The expired token has no advice, and `toEqual` then insists that the answer carries none. The
  // unreachable host has null for keys: the default ones are used, and the null picks the address
  // below.
  it.each([
    [
      'an unknown key id',
      { accessKeyId: 'AKIAWRONG' },
      'The AWS Access Key Id you provided does not exist in our records.',
      { reauthenticationRequired: true },
    ],
    [
      'a wrong secret',
      { secretAccessKey: 'wrong' },
      'The request signature we calculated does not match the signature you provided.',
      { reauthenticationRequired: true },
    ],
    ['an expired token', past, 'The provided token has expired.'],
    [
      'an unreachable host',
      null,
      'The server cannot be reached: connect ECONNREFUSED 127.0.0.1:1',
      { isOffline: true },
    ],
  ])('refuses %s and is then still signed in as before', async (_fault, keys, error, advice?) => {
    const { session, worker, stored, signIn } = startProgram();
    await signIn(ada);
    // The session is copied because it is changed in place; a mere reference would equal itself
    // whatever happened.
    const before = { session: { ...session }, stored: stored.current, sent: worker.length };

    const endpoint = keys ? aws.endpoint : unreachable;
    vi.stubEnv('AWS_ENDPOINT_URL', endpoint);
    const answer = await signIn({ ...keys, endpointUrl: compatible ? endpoint : undefined });
    vi.stubEnv('AWS_ENDPOINT_URL', aws.endpoint);

    expect(answer).toEqual({ success: false, error, ...advice });
    // The same object as before, so the failed sign-in has saved nothing, not even equal values.
    expect(stored.current).toBe(before.stored);
    expect(session).toEqual(before.session);
    // No further update went out, so the worker keeps working with Ada's keys.
    expect(worker).toHaveLength(before.sent);
  });

  it('stays signed in as before when the server never answers, and says why', async () => {
    const { session, stored, worker, signIn } = startProgram();
    await signIn(ada);
    const before = { session: { ...session }, stored: stored.current, sent: worker.length };
    // The server takes the connection and then falls silent, so nothing but the program's own time
    // limit can end the sign-in.
    aws.fault('ListBuckets', { cutRequestAfter: 0, freeze: true });
    // Kept before the spy replaces it; the mock would otherwise call itself.
    const wait = AbortSignal.timeout;
    // Shortens time limits 300-fold, so one of 30 seconds would pass in 100 milliseconds.
    const hurry = vi.spyOn(AbortSignal, 'timeout').mockImplementation((time) => wait(time / 300));
    const answer = await signIn({ endpointUrl: compatible ? aws.endpoint : undefined });
    hurry.mockRestore();
    expect(answer).toEqual({
      success: false,
      error: 'Listing buckets timed out. Check the endpoint and network access, then retry.',
      isOffline: true,
    });
    expect([session, stored.current, worker.length]).toEqual([before.session, before.stored, before.sent]);
  });

  it('can be cancelled at any time, and then a late answer changes nothing', async () => {
    const { session, stored, worker, ask, signIn } = startProgram();
    await signIn(ada);
    const before = { session: { ...session }, stored: stored.current, sent: worker.length };
    const late = Promise.withResolvers<void>();
    // Holds back one listing only, so that the sign-in at the end of the test is answered at once.
    aws.fault('ListBuckets', { delay: late.promise, times: 1 });
    const endpointUrl = compatible ? aws.endpoint : undefined;
    // The second one still waits for its turn.
    const answers = [signIn({ endpointUrl }), signIn({ endpointUrl })];
    // Read before the event loop turns, so it counts Ada's listing and neither of the two just
    // started.
    const asked = aws.requests('ListBuckets').length;
    // One more request and not two: the second sign-in sends nothing while the first is under way.
    await expect.poll(() => aws.requests('ListBuckets').length).toBe(asked + 1);
    // A single cancel ends both, the one that is running and the one that is queued.
    expect(await ask('cancelSignIn')).toEqual({ success: true });
    const cancelled = { success: false, error: 'The sign-in was cancelled.' };
    expect(await Promise.all(answers)).toEqual([cancelled, cancelled]);
    // Released only after both answers are in, so the server's reply comes too late and must have
    // no effect.
    late.resolve();
    // Whoever signs in next need not wait for the one that was cancelled.
    expect(await signIn({ accessKeyId: 'AKIAWRONG' })).toMatchObject({ success: false });
    expect([session, stored.current, worker.length]).toEqual([before.session, before.stored, before.sent]);
  });
});

// The checks that need no server. The last row adds an unreachable endpoint: the placeholder must
// be noticed first, or the error would speak of the connection.
it.each([
  [{ regionType: 'us_east_1' }, 'Invalid AWS region: us_east_1'],
  [{ regionType: '' }, 'Invalid AWS region: '],
  [
    { endpointUrl: 'https://ACCOUNT_ID.storage.test' },
    'Replace the ACCOUNT_ID placeholder in the endpoint before connecting',
  ],
  [
    { accessKeyId: 'CLI_MANAGED_123456789012' },
    'CLI login session is not active. Please complete the CLI login flow first.',
  ],
  [
    { accessKeyId: 'CLI_MANAGED_123456789012', endpointUrl: unreachable },
    'CLI login session is not active. Please complete the CLI login flow first.',
  ],
])('refuses %o before anything is sent or changed', async (changes, error) => {
  const { session, signIn } = startProgram();
  await signIn(ada);
  const before = { ...session };
  // Forgets the requests of Ada's sign-in, so the empty list below speaks for the refused one
  // alone.
  aws.reset();
  expect(await signIn(changes)).toMatchObject({ success: false, error });
  expect(session).toEqual(before);
  expect(aws.requests()).toEqual([]);
});

/**
 * A function, so that the hour counts from the moment of each call and not from the loading of the
 * module.
 */
const inOneHour = () => Date.now() + 3_600_000;

describe('the repetition of another sign-in by the window', () => {
  // The columns are the mode, what the session holds, and what the window sends again. For the AWS
  // CLI the two differ: an id with the right prefix and an empty secret are enough to be taken for
  // the same login.
  it.each([
    ['sso', ada, ada],
    [
      'cli',
      { accessKeyId: 'CLI_MANAGED_123456789012', secretAccessKey: 'CLI_MANAGED_DO_NOT_USE_DIRECTLY' },
      { accessKeyId: 'CLI_MANAGED_unknown', secretAccessKey: '' },
    ],
  ] as const)('keeps the %s session and moves it to the Region', async (authMode, credentials, repeated) => {
    const { session, clients, keeper, stored, portalTokens, signIn } = startProgram();
    const expiresAt = inOneHour();
    // Installs the session directly through the keeper, in place of a real sign-in with SSO or the
    // AWS CLI.
    keeper.install({
      authMode,
      credentials: { ...credentials, region: 'us-east-1' },
      profileName: 'ada',
      expiresAt,
    });
    const before = { ...session };
    expect(await signIn({ ...repeated, regionType: 'eu-west-1' })).toEqual({
      success: true,
      buckets: ['photos'],
    });
    // Mode, profile and keys stay, and the keys even keep `us-east-1` as their own region. Just
    // the client and `currentRegion` move to `eu-west-1`.
    expect(session).toEqual({ ...before, s3: clients.getClient('eu-west-1'), currentRegion: 'eu-west-1' });
    // The expiry must survive the move, or the keys would seem to last longer or shorter than they
    // do.
    expect([clients.getCurrentRegion(), clients.getCredentialsExpiresAt()]).toEqual(['eu-west-1', expiresAt]);
    // Nothing is saved and the portal token is still there, so this did not count as a new sign-in
    // with access keys.
    expect([stored.current, portalTokens.size]).toEqual([null, 1]);

    aws.fault('ListBuckets', { status: 403, code: 'AccessDenied' });
    // A session that is already established does not need the right to list buckets; the refusal
    // yields an empty list, not an error.
    expect(await signIn({ ...repeated, regionType: 'eu-west-1' })).toEqual({ success: true, buckets: [] });
  });

  it('tells when the keys have expired, and leaves the session as it was', async () => {
    const { session, clients, keeper, signIn } = startProgram();
    const credentials = { ...ada, region: 'us-east-1' };
    keeper.install({ authMode: 'sso', credentials, profileName: 'ada', expiresAt: inOneHour() });
    // Gives the client manager the same keys again with an expiry of this very moment, so the next
    // request finds them expired.
    clients.setCredentials(credentials, 'sso', 'ada', Date.now());
    const before = { ...session };
    expect(await signIn({ ...ada, regionType: 'eu-west-1' })).toEqual({
      success: false,
      error: 'AWS credentials have expired. Please re-authenticate.',
    });
    // The Region too is still the old one, although `eu-west-1` was asked for.
    expect(session).toEqual(before);
  });
});

it('forgets the portals of IAM Identity Center when access keys replace their session', async () => {
  const { keeper, portalTokens, session, signIn } = startProgram();
  const credentials = { ...ada, region: 'us-east-1' };
  keeper.install({ authMode: 'sso', credentials, profileName: 'ada', expiresAt: inOneHour() });
  // Uses other keys than the session's, so it is a new sign-in and not a repetition of the SSO
  // one.
  await signIn();
  expect([session.activeAuthMode, portalTokens.size]).toEqual(['accessKey', 0]);
});

it('runs overlapping sign-ins one after the other, so that the last one asked for wins', async () => {
  const { session, clients, resumed, signIn } = startProgram();
  const slow = Promise.withResolvers<void>();
  // Slows down Ada's requests alone. If the sign-ins ran side by side, the later two would
  // overtake hers.
  aws.fault({ accessKeyId: ada.accessKeyId }, { delay: slow.promise });
  const first = signIn(ada);
  const second = signIn({ secretAccessKey: 'wrong' });
  const last = signIn({ profileName: 'last' });
  // The one request is Ada's; the other two sign-ins have sent nothing yet.
  await expect.poll(() => aws.requests('ListBuckets').length).toBe(1);
  slow.resolve();
  expect((await Promise.all([first, second, last])).map(({ success }) => success)).toEqual([
    true,
    false,
    true,
  ]);
  const { accessKeyId } = aws.credentials;
  // The failure in the middle neither stops the queue nor disturbs the session, and the last
  // sign-in replaces Ada's.
  expect(session).toMatchObject({ currentProfileName: 'last', currentCredentials: { accessKeyId } });
  expect(clients.getCredentials()).toMatchObject({ accessKeyId });
  // Two entries for three sign-ins: the refused one takes up no work.
  await expect.poll(() => resumed).toEqual([ada.accessKeyId, accessKeyId]);
});

it('lets a logout wait for the sign-ins that were asked for, and takes up none of its work afterwards', async () => {
  const { session, stored, worker, resumed, logOut, ask, signIn } = startProgram();
  const slow = Promise.withResolvers<void>();
  aws.fault('ListBuckets', { delay: slow.promise });
  // One sign-in that is at the server and one that waits for its turn; the logout has to let both
  // finish.
  const answers = [signIn(ada), signIn(ada)];
  await expect.poll(() => aws.requests('ListBuckets').length).toBe(1);
  // Not awaited here, because it cannot end before the held listing is released.
  const logout = logOut();
  // Throws where a failed sign-in would answer with `success: false`: the request is turned away
  // before it starts.
  await expect(signIn()).rejects.toThrow('Logout is in progress. Please wait.');
  slow.resolve();
  const signedIn = { success: true, buckets: ['photos'] };
  expect(await Promise.all(answers)).toEqual([signedIn, signedIn]);
  expect(await logout).toEqual({ success: true, signedOut: true, mode: 'account' });
  // Both sign-ins had saved keys and filled the session by then, so this shows that the logout
  // came after them.
  expect([session, stored.current]).toEqual([nobody, null]);
  expect(worker.at(-1)).toMatchObject({ credentials: null, editIdentity: null });
  // Requests may still be turned away for a moment after the logout. The catch turns that into
  // undefined, and the poll asks again until a real answer comes.
  await expect
    .poll(() => ask('refreshBuckets').catch(() => {}))
    .toEqual({
      success: false,
      error: 'No active AWS session.',
    });
  // Both sign-ins succeeded, yet the work that they would have taken up was dropped because of the
  // logout.
  expect(resumed).toEqual([]);
});

it('signs in with a saved account that has keys, and says why with no other', async () => {
  const { session, ask } = startProgram();
  expect(await ask('secureStore:activateAccount', 'keys')).toEqual({ success: true, buckets: ['photos'] });
  // The account's label becomes the profile name, and an account saved without a region gets
  // `us-east-1`.
  expect(session).toMatchObject({ currentProfileName: 'Work', currentRegion: 'us-east-1' });
  // A kind that cannot sign in with keys, a lacking secret and an unknown id each get a message of
  // their own, in this order.
  const refusals = ['portal', 'incomplete', 'none'].map((id) => ask('secureStore:activateAccount', id));
  expect((await Promise.all(refusals)).map((answer) => !answer.success && answer.error)).toEqual([
    'This saved account must be reauthenticated with its original sign-in method.',
    'Saved account credentials are unavailable. Please authenticate again.',
    'Saved account not found.',
  ]);
  // A new program has nothing stored, so there is nothing to activate.
  const { ask: askAfterStart } = startProgram();
  expect(await askAfterStart('secureStore:activateCredentials')).toEqual({
    success: false,
    error: 'Stored credentials are unavailable. Please authenticate again.',
  });
});

it('does not sign in any more when the user cancels before the keyring is open', async () => {
  const { session, keyring, ask } = startProgram();
  const { promise, resolve } = Promise.withResolvers<void>();
  // Replaced before the request, so that `unlock` waits and the sign-in is stuck before it has
  // read any keys.
  keyring.opened = promise;
  const answer = ask('secureStore:activateAccount', 'keys');
  await ask('cancelSignIn');
  // The keyring opens after the cancel; the sign-in must not go on from there.
  resolve();
  expect(await answer).toEqual({ success: false, error: 'The sign-in was cancelled.' });
  expect(session).toEqual(nobody);
});

it('says so when what was saved cannot be read', async () => {
  const requests = new RequestRegistry();
  // Stands for both ways of reading what was saved, so either channel meets the same failure.
  const unreadable = () => {
    throw new Error('The file is damaged.');
  };
  registerKeySignIn(requests, {
    session: nobody,
    saved: {
      unlock: async () => {},
      getStoredCredentials: unreadable,
      getStoredAccount: unreadable,
    },
    signIn: {
      // Fails the test if the handler goes on to sign in although it could read no keys.
      loginWithCredentials: () => expect.fail('It signs in.'),
      loginWithProvenKeys: () => expect.fail('It signs in.'),
    },
    keeper: { cancelSignIns() {}, untilCancelled: (work) => work(new AbortController().signal) },
  });
  for (const channel of ['secureStore:activateCredentials', 'secureStore:activateAccount']) {
    // `'keys'` is an account id, which matters to the second channel alone.
    const answer = requests.answer({ channel, page: {} as never, frame: null }, 'keys');
    expect(await answer).toEqual({ success: false, error: 'The file is damaged.' });
  }
});

it('puts renewed keys in place of those that they renew, and of no others', async () => {
  const { session, clients, keeper, worker, signIn } = startProgram();
  const credentials = { ...ada, region: 'us-east-1' };
  keeper.install({ authMode: 'sso', credentials, profileName: 'ada', expiresAt: inOneHour() });
  // Remembered from before the renewal, to show below that work bound to this fingerprint goes on
  // with the new keys.
  const { editIdentity } = worker.at(-1)!;
  const renewed = { ...credentials, accessKeyId: 'ASIARENEWED' };
  // The first argument names the keys to be replaced. The session still holds them, so the renewal
  // is accepted.
  expect(keeper.renew(credentials, renewed, inOneHour())).toBe(true);
  expect(session).toMatchObject({ s3: clients.getClient(), currentCredentials: renewed });
  expect(worker.at(-1)).toMatchObject({ credentials: { accessKeyId: 'ASIARENEWED' }, editIdentity });

  await signIn();
  const before = { ...session };
  // The access keys have replaced the renewed ones by now. A renewal that arrives so late returns
  // false and must not bring the SSO session back.
  expect(keeper.renew(renewed, credentials, inOneHour())).toBe(false);
  expect(session).toEqual(before);
});

it('lets nobody pay for what the user before has agreed to', async () => {
  const { clients, signIn } = startProgram();
  await signIn(ada);
  // Ada's consent to pay for requests to this bucket, which the next user's sign-in has to wipe
  // out.
  clients.setRequesterPaysAccepted('photos', true);
  await signIn();
  expect(clients.isRequesterPaysAccepted('photos')).toBe(false);
});

it('goes on with new network settings, and tells the worker', async () => {
  const { session, clients, keeper, worker, ask, signIn } = startProgram();
  await signIn();
  // Takes the old client out of a copy, since `reconnect` puts another one into the session
  // itself.
  const [{ s3 }, sent] = [{ ...session }, worker.length];
  keeper.reconnect();
  expect(session.s3).toBe(clients.getClient());
  expect(session.s3).not.toBe(s3);
  // One update more, so the worker hears of the change although the keys are the same.
  expect(worker).toHaveLength(sent + 1);
  expect(await ask('refreshBuckets')).toEqual({ success: true, buckets: ['photos'] });
});

it('keeps a token out of the log that the server repeats', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { signIn } = startProgram();
  // The token has the very text that the server's error repeats in `Token-0`.
  const keys = { accessKeyId: 'ASIAREPEATED', sessionToken: 'said twice' };
  expect(await signIn(keys)).toEqual({ success: false, error: 'No.' });
  // The message must be logged and the token must not follow it. With the `s` flag the lookahead
  // also covers later lines of the output.
  expect(inspect(logged.mock.calls)).toMatch(/Login failed:.*InvalidToken: No\.(?!.*said twice)/s);
  logged.mockRestore();
});

it('gives up on a server that does not answer', async () => {
  // A reply after one second against a limit of 50 milliseconds, so the signal always comes first.
  aws.fault('ListBuckets', { delay: 1000 });
  await expect(
    listBucketNames(aws.client({ endpoint: aws.endpoint }), AbortSignal.timeout(50)),
  ).rejects.toThrow('timed out');
});
