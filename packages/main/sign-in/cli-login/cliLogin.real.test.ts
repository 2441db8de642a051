/*
 * Drives the browser login from the page's requests down to the installed session, with
 * `standInResources` supplying the AWS CLI and `startAwsForTests` supplying AWS. `startProgram`
 * joins the real logins and request registry to a fake session, and returns lists in which opened
 * addresses, pushed events and sessions pile up. A typical test starts a login, answers it at the
 * returned address, waits until the run has ended and then turns its keys into a session. Each
 * test gets a fresh temporary folder, so a second `startProgram` within one test acts as a restart
 * over the same files.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { AssumeRoleCommand, STSClient } from '@aws-sdk/client-sts';
import { clientOf } from '@corvane/bridge/page/bridge.ts';
import { cliLoginRequests } from '@corvane/bridge/sign-in/cliLogin.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  answerCliLogin,
  type CliLoginKeys,
  renewCliLogin,
  standInResources,
} from '../../../../test/support/awsCliStandIn/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { AwsCli } from '../../code-runner/index.ts';
import type { NewSession, SignInSession } from '../../connections/index.ts';
import { AwsCliLogins } from './awsCliLogins.ts';
import { registerCliLogin } from './registerCliLogin.ts';

/**
 * Shared by the whole file, whereas the folder and the log below are replaced before each test.
 */
let sts: STSClient;
let folder: string;
let logged: unknown[][];

/**
 * Awaited at the top level, so that it is done before the hooks run: the `STSClient` below is
 * given no settings and has to find its region and keys in its surroundings.
 */
const aws = await startAwsForTests();
beforeAll(async () => {
  sts = new STSClient({});
  // The bucket that a successful sign-in is expected to list.
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => sts.destroy());
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'cli-login-'));
  logged = [];
  // Must come before `startProgram`, so that messages from its start are recorded too. `traces`
  // later searches these words for secrets.
  for (const level of ['log', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation((...words) => void logged.push(words));
});
afterEach(() => {
  // Also covers a test that failed while its timers were faked; the next one would otherwise wait
  // for timeouts that do not fire.
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

/** Keys as AWS hands them out for a role. */
async function keysOf(role: string, visit = 'first'): Promise<CliLoginKeys> {
  // The session name becomes the last part of the ARN. Two visits of one role therefore differ in
  // keys and ARN and still have to pass for the same identity, which the renewal test relies on.
  const { Credentials, AssumedRoleUser } = await sts.send(
    new AssumeRoleCommand({ RoleArn: `arn:aws:iam::123456789012:role/${role}`, RoleSessionName: visit }),
  );
  const { AccessKeyId, SecretAccessKey, SessionToken, Expiration } = Credentials!;
  return {
    arn: AssumedRoleUser!.Arn!,
    accessKeyId: AccessKeyId!,
    secretAccessKey: SecretAccessKey!,
    sessionToken: SessionToken,
    expiresAt: Expiration!.toISOString(),
  };
}

/** The program as far as it signs in through the AWS CLI, over its real requests. */
function startProgram(env: NodeJS.ProcessEnv = {}) {
  const opened: string[] = [];
  const pushed: unknown[] = [];
  // Null stands for a cleared session, so one list shows the order of installing and clearing.
  const sessions: (NewSession | null)[] = [];
  // One copy shared by `AwsCli` and the logins. A test can set a fault in it after the start, and
  // the next run of the AWS CLI sees it, without touching `process.env`.
  const surroundings = { ...process.env, ...env };
  const shell = {
    userDataFolder: folder,
    // Real files in the test's folder, from which a second `startProgram` reads the identities
    // that the first one saved.
    settings: (name: string) => openSettingsStore(folder, name),
  } as ConstructorParameters<typeof AwsCliLogins>[0]['shell'];
  const network = { awsClientNetworkConfig: () => ({}) };
  const page = { send: (...event: unknown[]) => void pushed.push(event) };
  const cancellation = new AbortController();
  const session: SignInSession = {
    // Aborting `cancellation` in a test plays the user who cancels during the sign-in.
    signIn: (work) => work(cancellation.signal),
    untilCancelled: (work) => work(),
    install(next) {
      sessions.push(next);
      return aws.client();
    },
    renew: () => true,
    resumeWork: () => {},
    clear: () => void sessions.push(null),
  };
  const awsCli = new AwsCli({ packaged: true, resourcesFolder: standInResources, env: surroundings });
  const logins = new AwsCliLogins({
    shell,
    awsCli,
    network,
    env: surroundings,
    getMainWindow: () => ({ page }) as never,
  });
  // An object rather than a plain variable, so that a test can switch the flag after the requests
  // are registered.
  const state = { ssoPending: false };
  const requests = new RequestRegistry();
  registerCliLogin(requests, {
    awsCli,
    logins,
    session,
    system: { openExternal: async (url) => void opened.push(url) },
    isSsoPending: () => state.ssoPending,
  });
  // Calls pass through the registry to the registered handlers, as they would from a page, instead
  // of reaching `logins` directly.
  const api = clientOf(cliLoginRequests, {
    invoke: (channel, input) => requests.answer({ channel, page: {} as never, frame: null }, input),
  });

  /** Signs in in the browser and waits for the AWS CLI to end. */
  const logIn = async (keys: CliLoginKeys | 'refuse', profileName = 'work') => {
    const reply = await api.startCLILogin({ region: 'eu-west-1', profileName });
    await answerCliLogin((reply as { url: string }).url, keys);
    // The run ends some time after the browser was answered. Signing in before its state is
    // `signed-in` would treat the login as an old one and hold it to the recorded identity. A
    // refusal ends as `failed`, so this wait serves both cases.
    await expect.poll(() => logins.browser.get(profileName)?.state).not.toBe('pending');
  };
  const signIn = (profileName = 'work') => api.getCLICredentials({ region: 'eu-west-1', profileName });
  return { api, logins, opened, pushed, sessions, state, cancellation, surroundings, logIn, signIn };
}

/** What the AWS CLI keeps of its logins. */
function filesLeft(): string[] {
  const all = join(folder, '.aws-cli-login');
  // Folders do not count, so a profile folder that remains empty is not taken for something left
  // behind.
  return readdirSync(all, { recursive: true, encoding: 'utf8' }).filter((path) =>
    statSync(join(all, path)).isFile(),
  );
}

/** Every text that the program has left behind: its files, except those that the AWS CLI keeps, and its log. */
function traces(): string {
  // `join` gives the separator of the platform; with a fixed slash the filter would miss the cache
  // on Windows and its contents would be searched as well.
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((path) => !path.includes(join('cli', 'cache')) && statSync(join(folder, path)).isFile())
    .map((path) => readFileSync(join(folder, path), 'utf8'));
  return [...files, JSON.stringify(logged)].join('\n');
}

describe('signing in', () => {
  test('makes the browser login the session, whose keys stay with the AWS CLI', async () => {
    const { api, logins, opened, sessions, signIn } = startProgram();
    expect(await api.checkCLIVersion()).toEqual({ success: true, version: '2.32.6' });
    expect(await api.checkCLILoginStatus({ profileName: 'work' })).toEqual({
      success: true,
      authenticated: false,
    });

    const started = await api.startCLILogin({ region: 'eu-west-1', profileName: 'work' });
    expect(started).toEqual({
      success: true,
      url: expect.stringMatching(
        /^https:\/\/eu-west-1\.signin\.aws\.amazon\.com\/v1\/authorize\?\S+callback$/,
      ),
    });
    // The address is opened once and is the very one that the page was told.
    expect(opened).toEqual([(started as { url: string }).url]);
    const status = () => api.checkCLILoginStatus({ profileName: 'work' });
    expect(await status()).toEqual({ success: true, authenticated: false, pending: true });

    const keys = await keysOf('Developer');
    await answerCliLogin(opened[0]!, keys);
    // Asks for the status repeatedly, as the AWS CLI still has to end after the browser was
    // answered.
    await vi.waitFor(
      async () => expect(await status()).toEqual({ success: true, authenticated: true }),
      10_000,
    );

    expect(await signIn()).toEqual({
      success: true,
      session: { credentialType: 'cli', region: 'eu-west-1', profileName: 'work' },
      buckets: ['photos'],
      expiresAt: Date.parse(keys.expiresAt),
      accountId: '123456789012',
      userId: expect.any(String),
      arn: keys.arn,
    });
    // The installed session has no usable keys: the prefix is followed by the account number. The
    // real keys come from the credential provider asked below.
    expect(sessions).toEqual([
      {
        authMode: 'cli',
        credentials: {
          accessKeyId: 'CLI_MANAGED_123456789012',
          secretAccessKey: 'CLI_MANAGED_DO_NOT_USE_DIRECTLY',
          region: 'eu-west-1',
        },
        profileName: 'work',
        expiresAt: Date.parse(keys.expiresAt),
      },
    ]);
    expect(logins.getActiveCliProfile()).toBe('work');
    const { accessKeyId, secretAccessKey, sessionToken } = keys;
    // Another region than that of the login still gets the same keys.
    expect(await logins.createCliCredentialProvider('us-west-2')()).toEqual({
      accessKeyId,
      secretAccessKey,
      sessionToken,
      expiration: new Date(keys.expiresAt),
    });
    expect(traces()).not.toContain(secretAccessKey);
    expect(traces()).not.toContain(sessionToken);
  });

  test('keeps each profile in a folder that its name cannot choose', async () => {
    const { logins, logIn, signIn } = startProgram();
    // The first would climb out of the folder, the second reads like an option, the third is
    // special as a key of a plain object, and the empty one means the default profile.
    for (const profileName of ['../../escape', '--profile', '__proto__', '']) {
      await logIn(await keysOf('Developer'), profileName);
      // Without a name the session is labelled by its account, but the identity is still looked up
      // under the empty name.
      const name = profileName || 'CLI-123456789012';
      expect(await signIn(profileName)).toMatchObject({ success: true, session: { profileName: name } });
      expect(logins.getCliSessionIdentity(profileName)).toMatchObject({ account: '123456789012' });
    }
    const folders = readdirSync(join(folder, '.aws-cli-login', 'profiles'));
    // Four names give three such folders, because the empty name uses the config directly in
    // `.aws-cli-login`, as checked at the end.
    expect(folders.filter((name) => /^[0-9a-f]{64}$/.test(name))).toHaveLength(3);
    expect(readdirSync(folder).sort()).toEqual(['.aws-cli-login', 'cli-identity-baselines.json']);
    expect(relative(folder, logins.getIsolatedAwsPaths('').configPath)).toBe(
      join('.aws-cli-login', 'config'),
    );
  });

  test('does without the list of buckets where it is refused, but not where S3 cannot be reached', async () => {
    const { logIn, signIn, sessions } = startProgram();
    await logIn(await keysOf('Developer'));
    // Stays in force until `end` is called, so the 403 below is met on its own.
    const end = aws.fault({ service: 's3' }, { status: 500, code: 'InternalError', message: 'Try later.' });
    expect(await signIn()).toMatchObject({ success: false });
    end();
    aws.fault({ service: 's3' }, { status: 403, code: 'AccessDenied', message: 'No.' });
    expect(await signIn()).toMatchObject({ success: true, buckets: [] });
    // Two attempts and one session: the one that met the 500 installed nothing.
    expect(sessions).toHaveLength(1);
  });

  test('leaves the session alone when AWS answers after the user has cancelled', async () => {
    const { logins, logIn, signIn, sessions, cancellation } = startProgram();
    await logIn(await keysOf('Developer'));
    // The abort comes while the buckets are being listed, after the identity was confirmed, so it
    // is the check just before the session is installed that has to stop it.
    aws.fault({ service: 's3' }, { meanwhile: () => cancellation.abort(new Error('Cancelled.')) });
    expect(await signIn()).toEqual({ success: false, error: 'Cancelled.' });
    expect([sessions, logins.getActiveCliProfile()]).toEqual([[], undefined]);
  });
});

describe('a login that comes to nothing', () => {
  const target = { region: 'eu-west-1', profileName: 'work' };

  // The first three are turned down by the region check. `us-gov-west-1` has one part too many for
  // its pattern, and `--profile` would otherwise reach the command line. The last two are failures
  // of the AWS CLI itself.
  test.each([
    [{ region: '' }, {}, 'Region is required'],
    [{ region: 'us-gov-west-1' }, {}, 'Invalid AWS region: us-gov-west-1'],
    [{ region: '--profile' }, {}, 'Invalid AWS region: --profile'],
    [
      {},
      { AWS_CLI_STAND_IN_FAULT: 'login-fails' },
      'aws: [ERROR]: An error occurred. See https://docs.aws.amazon.com/cli/ for help.',
    ],
    [
      {},
      { AWS_CLI_STAND_IN_FAULT: 'login-prints-too-much' },
      'AWS CLI login exceeded its output limit. Please try again.',
    ],
  ])('is explained (%j, %j)', async (changes, env, error) => {
    const { api, opened } = startProgram(env);
    expect(await api.startCLILogin({ ...target, ...changes })).toEqual({ success: false, error });
    // The message of `login-fails` contains an address too, but one without a query, so it must
    // not be taken for the place to sign in.
    expect(opened).toEqual([]);
  });

  test('stands back while another one starts, and ends after five minutes', async () => {
    const { api, state, surroundings } = startProgram({ AWS_CLI_STAND_IN_FAULT: 'login-hangs' });
    state.ssoPending = true;
    const error =
      'An SSO authorization is already in progress. Please wait for it to complete before starting CLI login.';
    expect(await api.startCLILogin(target)).toEqual({ success: false, error });
    state.ssoPending = false;
    await api.checkCLIVersion();

    // `setImmediate` stays real, because the loop below uses it to let the AWS CLI's process and
    // the requests make progress.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // Not awaited: a login that hangs names no address, so this settles when the time limit
    // strikes. Until then another profile is refused as well, since one flag covers them all.
    const first = api.startCLILogin(target);
    expect(await api.startCLILogin({ ...target, profileName: 'other' })).toEqual({
      success: false,
      error: 'A login is already in progress. Please wait for it to complete.',
    });
    const isPending = async () => 'pending' in (await api.checkCLILoginStatus(target));
    // The clock may be moved once the run exists; before that there would be no time limit to
    // reach.
    while (!(await isPending())) await new Promise(setImmediate);
    vi.advanceTimersByTime(5 * 60_000);
    expect(await first).toEqual({ success: false, error: 'Login process timed out. Please try again.' });
    vi.useRealTimers();

    // The AWS CLI then succeeds without naming an address, so the reply has no `url`. It also
    // shows that the timed-out login no longer blocks a new one.
    surroundings.AWS_CLI_STAND_IN_FAULT = 'login-needs-no-browser';
    expect(await api.startCLILogin(target)).toEqual({ success: true });
  });

  test('does not pass for a success because an earlier one still holds', async () => {
    const { api, logIn, signIn, opened } = startProgram();
    await logIn(await keysOf('Developer'));
    expect(await signIn()).toMatchObject({ success: true });
    // The failed run replaces the earlier one in `logins.browser`, so the status reports the
    // refusal although the keys of the first login are still there.
    await logIn('refuse');
    expect(await api.checkCLILoginStatus(target)).toEqual({
      success: false,
      authenticated: false,
      error: 'aws: [ERROR]: The login was refused: access_denied',
    });
    // The earlier login itself can still be used.
    expect(await signIn()).toMatchObject({ success: true });

    // Starting again for the same profile stops the first run, which is why the address before the
    // last no longer answers.
    await api.startCLILogin(target);
    await api.startCLILogin(target);
    await expect(answerCliLogin(opened.at(-2)!, 'refuse')).rejects.toThrow('fetch failed');
    expect(await api.logoutCLI()).toEqual({ success: true });
    // Signing out asks the run to stop, but its state changes after the process has ended.
    await vi.waitFor(
      async () =>
        expect(await api.checkCLILoginStatus(target)).toEqual({ success: true, authenticated: false }),
      10_000,
    );
    await expect(answerCliLogin(opened.at(-1)!, 'refuse')).rejects.toThrow('fetch failed');

    const before = opened.length;
    // Signing out falls into the time in which the login is still being prepared. There is no run
    // to stop yet; `start` notices that the number of stops has changed and gives up before it
    // launches the AWS CLI.
    const starting = api.startCLILogin(target);
    await api.logoutCLI();
    expect(await starting).toEqual({ success: false, error: 'AWS CLI login was cancelled.' });
    expect(opened).toHaveLength(before);
  });

  test('leads back to signing in, like one that has run out', async () => {
    const { api, logins, logIn, signIn } = startProgram();
    const error = 'CLI session expired. Reauthenticate this profile.';
    expect(await signIn()).toEqual({ success: false, error });
    // Expires at the moment it is handed out, so it has run out by the time it is used.
    await logIn({ ...(await keysOf('Developer')), expiresAt: new Date().toISOString() });
    expect(await signIn()).toEqual({ success: false, error });
    await expect(logins.createCliCredentialProvider('eu-west-1', 'work')()).rejects.toThrow(error);
    // AWS does not know this key ID. The status then says that nobody is signed in, and reports no
    // error.
    await logIn({ ...(await keysOf('Developer')), accessKeyId: 'ASIANOTKNOWNYET' });
    expect(await api.checkCLILoginStatus(target)).toEqual({ success: true, authenticated: false });
  });
});

describe('the identity behind a login', () => {
  // Both roles belong to one account, so the ARN alone has to tell them apart.
  const reason = (now: string, before: string) =>
    `The AWS CLI session now belongs to a different identity (${now} in account 123456789012 instead of ${before} in account 123456789012). Sign in again to continue.`;

  test('may renew its keys, but not change', async () => {
    const { api, logins, logIn, signIn, pushed, sessions } = startProgram();
    const ada = await keysOf('Developer');
    await logIn(ada);
    await signIn();
    // Without a name this means the active profile, which is `work` since the sign-in above.
    const { cliCacheDir } = logins.getIsolatedAwsPaths();
    const keys = () => logins.createCliCredentialProvider()();

    const renewed = await keysOf('Developer', 'second');
    // Changes the cached keys without a browser login, as when the AWS CLI renews them by itself.
    renewCliLogin(cliCacheDir, renewed);
    // A key ID that is not yet recorded has to be confirmed by STS. While STS gives no answer the
    // keys are held back, but the identity does not count as changed.
    const end = aws.fault('GetCallerIdentity', { status: 400, code: 'Nonsense', message: 'No answer.' });
    await expect(keys()).rejects.toThrow(
      "Couldn't verify the renewed AWS CLI credentials with STS: No answer.",
    );
    end();
    // Returns a signal that has already run out, so the test need not wait for the real limit.
    const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort());
    await expect(keys()).rejects.toThrow('AWS STS did not answer in time.');
    timeout.mockRestore();
    // Also starts the count of requests afresh, for the single one expected below.
    aws.reset();
    expect(await Promise.all([keys(), keys()])).toMatchObject([
      { accessKeyId: renewed.accessKeyId },
      { accessKeyId: renewed.accessKeyId },
    ]);
    await keys();
    // Three calls, one question to STS: the two at once share it, and the third finds the key ID
    // already recorded.
    expect(aws.requests('GetCallerIdentity')).toHaveLength(1);
    expect(pushed).toEqual([]);

    // Kept across the change of identity, unlike `keys`, which makes a new provider for each call.
    const provider = logins.createCliCredentialProvider();
    await provider();
    const eve = await keysOf('Admin');
    renewCliLogin(cliCacheDir, eve);
    const error = reason(eve.arn, ada.arn);
    await expect(keys()).rejects.toMatchObject({ code: 'CliIdentityChanged', message: error });
    expect(pushed).toEqual([['aws-invalid-creds', { authMode: 'cli', reason: error }]]);
    // From now on nothing is signed any more, not even with the keys at hand, and also after a restart.
    await expect(provider()).rejects.toThrow(error);
    const refusal = { success: false, error, code: 'CliIdentityChanged', reauthenticationRequired: true };
    expect(await signIn()).toEqual(refusal);
    // The reason for the refusal is held in memory and is lost here. The saved identity is still
    // that of `ada`, so the comparison with the keys of `eve` arrives at the same refusal.
    const restarted = startProgram();
    expect(await restarted.signIn()).toEqual(refusal);
    // The sign-in at the top is the one that got through; the refused ones installed nothing.
    expect([...sessions, ...restarted.sessions]).toHaveLength(1);

    // In the browser the user may sign in as somebody else; the session of before ends then, without an alarm.
    await logIn(eve);
    expect(await api.checkCLILoginStatus({ profileName: 'work' })).toMatchObject({ authenticated: true });
    // A finished browser login skips the comparison and records the new identity, which also lifts
    // the refusal for the provider made earlier.
    expect(await signIn()).toMatchObject({ success: true, arn: eve.arn });
    expect(await provider()).toMatchObject({ accessKeyId: eve.accessKeyId });
    await logIn(renewed);
    // The browser login has ended but is not yet the session, which still belongs to `eve`; her
    // session must not sign with the new keys.
    await expect(keys()).rejects.toMatchObject({ code: 'CliIdentityChanged' });
    expect(await signIn()).toMatchObject({ success: true, arn: renewed.arn });
    // Still the one event from the unexpected change, as a change made through the browser is no
    // cause for alarm.
    expect(pushed).toHaveLength(1);
  });

  test('needs an AWS CLI that hands out its keys', async () => {
    const { logins, logIn, surroundings } = startProgram();
    await logIn(await keysOf('Developer'));
    const keys = () => logins.createCliCredentialProvider('eu-west-1', 'work')();
    surroundings.AWS_CLI_STAND_IN_FAULT = 'export-incomplete';
    await expect(keys()).rejects.toThrow('aws configure export-credentials returned incomplete credentials');
    surroundings.AWS_CLI_STAND_IN_FAULT = 'export-hangs';
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // The expectation is attached before the clock moves, so that the rejection does not go
    // unhandled.
    const late = expect(keys()).rejects.toThrow('AWS CLI credential export timed out. Please try again.');
    // Waits until the export has set its time limit; moving the clock earlier would leave it
    // hanging.
    while (vi.getTimerCount() === 0) await new Promise(setImmediate);
    vi.advanceTimersByTime(15_000);
    vi.useRealTimers();
    await late;
    // Thrown when the provider is made, not when it is first asked for keys.
    expect(() => logins.createCliCredentialProvider('us-gov-west-1')).toThrow(
      'Invalid AWS region: us-gov-west-1',
    );
  });

  test('is forgotten with its account', async () => {
    const { logins, logIn, signIn } = startProgram();
    await logIn(await keysOf('Developer'));
    await signIn();
    logins.clearCliSessionIdentity('work');
    expect(logins.getCliSessionIdentity('work')).toBeUndefined();
    // A new start reads the saved file, so the identity must be gone from there as well as from
    // memory.
    expect(startProgram().logins.getCliSessionIdentity('work')).toBeUndefined();
    expect(filesLeft()).toEqual([]);
  });

  test('leaves no keys behind when the user signs out', async () => {
    const { api, logIn, signIn } = startProgram();
    await logIn(await keysOf('Developer'));
    await signIn();
    // Makes sure that there was something to remove, without which the check after signing out
    // would prove nothing.
    expect(filesLeft()).not.toEqual([]);
    await api.logoutCLI();
    expect(filesLeft()).toEqual([]);
    expect(await signIn()).toEqual({
      success: false,
      error: 'CLI session expired. Reauthenticate this profile.',
    });
  });
});
