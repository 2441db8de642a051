/*
 * Runs the sign-in through IAM Identity Center from the window's requests down to a local portal
 * and AWS service. `startProgram` builds the program's parts anew on the test's folder, so calling
 * it twice in a test acts as a restart. The portal and AWS are shared by all tests, while folder,
 * log and replies are fresh for each. Tests steer the portal by deciding on user codes, holding
 * requests back and changing lifetimes. After each test, everything logged, stored or replied is
 * searched for the portal's secrets.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { format } from 'node:util';
import { CreateBucketCommand, ListBucketsCommand } from '@aws-sdk/client-s3';
import { clientOf } from '@corvane/bridge/page/bridge.ts';
import { identityCenterRequests } from '@corvane/bridge/sign-in/identityCenter.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { createSecureStorage } from '@corvane/shell/storage/secureStorage.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { IdentityCenter } from '../../../../test/aws/identityCenter.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { withKeyring } from '../../../../test/support/keyring.ts';
import {
  BackgroundWork,
  createSignIn,
  emptySession,
  NetworkSettings,
  S3ClientManager,
  SessionOperationBarrier,
} from '../../connections/index.ts';
import { createIdentityCenter } from './identityCenter.ts';
import { registerIdentityCenter } from './registerIdentityCenter.ts';

const work = { startUrl: 'https://work.awsapps.com/start', region: 'eu-west-1' };
const club = { startUrl: 'https://club.awsapps.com/start', region: 'us-gov-west-1' };
const account = (accountId: string, accountName: string, roles: string[]) => ({
  accountId,
  accountName,
  emailAddress: `${accountName.toLowerCase()}@example.com`,
  roles,
});
/**
 * Names no portal, so the keys are asked of the one that is active. The account belongs to `work`.
 */
const reader = { accountId: '123456789012', roleName: 'Reader', region: 'us-east-1', profileName: 'Work' };

let center: IdentityCenter;
let folder: string;
let log: string;
let replies: unknown[];

const aws = await startAwsForTests();
beforeAll(async () => {
  center = await IdentityCenter.start(aws, {
    [work.startUrl]: [
      account('123456789012', 'Sales', ['Reader', 'Writer', 'Owner']),
      account('222233334444', 'Lab', ['Reader']),
      account('333344445555', 'Archive', ['Reader']),
    ],
    [club.startUrl]: [account('444455556666', 'Club', ['Member'])],
  });
  // `vi.restoreAllMocks` does not undo stubbed variables, so these stay in force from one test to
  // the next.
  for (const [name, value] of Object.entries(center.env)) vi.stubEnv(name, value);
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => center[Symbol.asyncDispose]());

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'identity-center-'));
  log = '';
  replies = [];
  // In seconds. Some tests change these on the shared portal, so they are set back before each
  // one.
  Object.assign(center.lifetimes, { token: 3600, roleKeys: 3600 });
  // Gathers what the program prints, both for the search for secrets and for tests that wait for a
  // certain line.
  for (const method of ['log', 'info', 'warn', 'error', 'debug'] as const) {
    vi.spyOn(console, method).mockImplementation((...values) => {
      log += `${format(...values)}\n`;
    });
  }
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  // The folder goes even when a secret is found, and only after its files have been read.
  try {
    expectNoReadableSecret();
  } finally {
    rmSync(folder, { recursive: true });
  }
});

/** Neither in the log, nor on disk, nor in what the window was told. */
function expectNoReadableSecret() {
  // Reads one level only: a subfolder would make `readFileSync` throw.
  const written = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'utf8'));
  const readable = [log, JSON.stringify(replies), ...written].join('\n');
  // Comparing the list of hits with an empty one makes a failure show which secrets leaked.
  expect(center.secrets.filter((secret) => readable.includes(secret))).toEqual([]);
}

/** A start of the program, as far as it signs in through IAM Identity Center. */
function startProgram({ isReady = false } = {}) {
  const shell = {
    name: 'Corvane test',
    userDataFolder: folder,
    settings: <Values extends object>(name: string) => openSettingsStore<Values>(folder, name),
    secureStorage: createSecureStorage({ service: 'Corvane test', account: 'sso', isReady: () => isReady }),
  };
  // Everything from here on is new with each call, so what a second program knows of the first
  // must come from the folder or the keyring.
  const network = new NetworkSettings(shell, {});
  const cli = { getActiveCliProfile: () => undefined } as never;
  // Collects what the program sends to the page of its own accord, without the channel name.
  const events: unknown[] = [];
  const page = { send: (_: string, payload: unknown) => events.push(payload) } as never;
  const session = emptySession();
  const clients = new S3ClientManager({ network, cli, getMainWindow: () => ({ page }) });
  const identityCenter = createIdentityCenter({ shell, network });
  const { keeper, principal, identity } = createSignIn({
    session,
    clients,
    network,
    cli,
    saved: {} as never,
    work: new BackgroundWork(),
    barrier: new SessionOperationBarrier(),
    sso: identityCenter.portals,
    cancelledUploads: new Set(),
    getAccountAuthStatus: () => ({}),
  });
  const requests = new RequestRegistry();
  const isCliLoginStarting = vi.fn(() => false);
  registerIdentityCenter(requests, {
    identityCenter,
    session: keeper,
    clients,
    principal,
    isCliLoginStarting,
  });
  const api = clientOf(identityCenterRequests, {
    async invoke(channel, input) {
      const reply = await requests.answer({ channel, page: {} as never, frame: null }, input);
      // Recorded at the one place that all calls of `api` pass through, so no test has to hand its
      // replies to the search for secrets.
      replies.push(reply);
      return reply;
    },
  });

  /** What the user does until the portal is open. */
  const enter = async (portal: typeof work) => {
    const start = await api.startSSOAuth(portal);
    if (!start.success) throw new Error(start.error);
    // Must come before the poll, which asks only once and would otherwise return
    // "AUTHORIZATION_PENDING".
    center.decide(start.userCode, 'approved');
    return await api.pollSSOToken(start);
  };
  return { api, enter, keeper, session, clients, identity, events, isCliLoginStarting, identityCenter };
}

it('signs in, from the code that the user confirms to the buckets', async () => {
  const { api, session, clients, identity } = startProgram();
  // The spaces around the address are deliberate: the token data below must hold it trimmed.
  const start = await api.startSSOAuth({ startUrl: ` ${work.startUrl} `, region: work.region });
  expect(start).toEqual({
    success: true,
    deviceCode: expect.any(String),
    userCode: expect.stringMatching(/^CODE-/),
    verificationUri: `${work.startUrl}/#/device`,
    verificationUriComplete: expect.stringContaining('?user_code=CODE-'),
    expiresIn: 600,
    interval: 1,
  });
  // Only narrows the type. A failed start has already been caught by the expectation above.
  if (!start.success) return;
  const { deviceCode, userCode } = start;
  expect(await api.pollSSOToken({ deviceCode })).toEqual({ success: false, error: 'AUTHORIZATION_PENDING' });
  // Neither "pending" nor "slow down" ends the sign-in, so the same device code can still get the
  // token below.
  center.slowDown(userCode);
  expect(await api.pollSSOToken({ deviceCode })).toEqual({ success: false, error: 'SLOW_DOWN' });
  center.decide(userCode, 'approved');
  // A precision of -5 allows a difference of less than 100,000 / 2 = 50,000 ms, enough for the
  // time that the test itself takes.
  const tokenData = { ...work, expiresAt: expect.closeTo(Date.now() + 3_600_000, -5) };
  expect(await api.pollSSOToken({ deviceCode })).toEqual({ success: true, tokenData });
  expect(await api.checkSSOStatus()).toEqual({ success: true, authenticated: true, ...tokenData });

  expect(await api.listSSOAccounts()).toEqual({
    success: true,
    accounts: center.portals[work.startUrl]!.map(({ roles, ...listed }) => listed),
  });
  const { accountId } = reader;
  expect(await api.listSSORoles({ accountId })).toEqual({
    success: true,
    roles: ['Reader', 'Writer', 'Owner'].map((roleName) => ({ roleName, accountId })),
  });

  const expiresAt = expect.closeTo(Date.now() + 3_600_000, -5);
  expect(
    await api.resolveSSOCredentials({ ...reader, startUrl: work.startUrl, ssoRegion: work.region }),
  ).toEqual({
    success: true,
    session: { credentialType: 'sso', region: 'us-east-1', profileName: 'Work' },
    buckets: ['photos'],
    expiresAt,
  });
  expect(await clients.getClient().send(new ListBucketsCommand())).toMatchObject({
    Buckets: [{ Name: 'photos' }],
  });
  expect(await api.getAwsSessionStatus()).toEqual({
    success: true,
    session: { authMethod: 'sso', profileName: 'Work', region: 'us-east-1', expiresAt },
  });
  expect(identity.getIdentity()).toMatchObject({ label: 'Work' });

  // Has to clear both the running session and the portal's token, which the lines below check one
  // by one.
  expect(await api.logoutSSO()).toEqual({ success: true });
  expect(session).toEqual(emptySession());
  expect(await api.checkSSOStatus()).toEqual({ success: true, authenticated: false });
  expect(await api.listSSOAccounts()).toEqual({ success: false, error: 'No valid SSO session found' });
});

// A denial has no entry among the codes of `DeviceSignIn`, so the service's own message comes
// through, while an expiry is translated. Both end the sign-in, which is why the second poll finds
// it superseded.
it.each([
  ['denied', 'Failed to authorize'],
  ['expired', 'EXPIRED_TOKEN'],
] as const)('ends a sign-in that was %s', async (decision, error) => {
  const { api, identityCenter } = startProgram();
  const start = await api.startSSOAuth(work);
  if (!start.success) throw new Error(start.error);
  center.decide(start.userCode, decision);
  // The decision is known only to the portal until the program asks, so the sign-in still counts
  // as pending.
  expect(identityCenter.deviceSignIn.isPending).toBe(true);
  expect(await api.pollSSOToken(start)).toEqual({ success: false, error });
  expect(identityCenter.deviceSignIn.isPending).toBe(false);
  expect(await api.pollSSOToken(start)).toEqual({ success: false, error: 'SUPERSEDED' });
});

it('gives up a sign-in after ten minutes, and says so', async () => {
  const { api, identityCenter } = startProgram();
  const start = await api.startSSOAuth(work);
  if (!start.success) throw new Error(start.error);
  // Set after the start, so the clock is at or past `expiresAt`, and the poll gives up before it
  // asks the portal.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  expect(identityCenter.deviceSignIn.isPending).toBe(false);
  expect(await api.pollSSOToken(start)).toEqual({ success: false, error: 'EXPIRED_TOKEN' });
});

it('follows the newest sign-in alone', async () => {
  const { api } = startProgram();
  const superseded = { success: false, error: 'SUPERSEDED' };

  // Holds back a single request: the second start gets its answer while the first still waits.
  // Awaiting `reached` makes sure that it is the first one that hangs.
  const firstStart = center.hold('StartDeviceAuthorization');
  const replaced = api.startSSOAuth(work);
  await firstStart.reached;
  const first = await api.startSSOAuth(work);
  expect(await replaced).toEqual(superseded);

  const thirdStart = center.hold('StartDeviceAuthorization');
  const cancelled = api.startSSOAuth(work);
  await thirdStart.reached;
  // The window has no code yet, as the start is unanswered. `cancel` ends such a sign-in whatever
  // code it is given.
  await api.cancelSSOAuth({ deviceCode: '' });
  expect(await cancelled).toEqual(superseded);

  const last = await api.startSSOAuth(work);
  if (!first.success || !last.success) throw new Error('Not started');
  expect(await api.pollSSOToken(first)).toEqual(superseded);
  // Cancelling with an outdated code must leave the newest sign-in alone, or the polls below would
  // find it superseded.
  await api.cancelSSOAuth(first);

  // The token is on its way when the user cancels.
  center.decide(last.userCode, 'approved');
  const token = center.hold('CreateToken');
  const poll = api.pollSSOToken(last);
  await token.reached;
  // Comes from the program itself: while one question is open, a second one is not sent.
  expect(await api.pollSSOToken(last)).toEqual({ success: false, error: 'AUTHORIZATION_PENDING' });
  await api.cancelSSOAuth(last);
  expect(await poll).toEqual(superseded);
  expect(await api.checkSSOStatus()).toEqual({ success: true, authenticated: false });
  // Released only now, so that the held answers cannot arrive in time to decide any of the results
  // above.
  for (const { release } of [firstStart, thirdStart, token]) release();
});

it('is still signed in after a restart, once the keyring is open', async () => {
  await withKeyring(async (keyring) => {
    for (const [name, value] of Object.entries(keyring.env)) vi.stubEnv(name, value);
    // The token has run out when the program starts again, so it must be renewed.
    center.lifetimes.token = 0;
    const first = startProgram({ isReady: true });
    // The order matters: `work` is entered last and so is the active portal, the one that `reader`
    // relies on after the restart.
    await first.enter(club);
    await first.enter(work);
    // Back to an hour before the next start, so that the renewed token is valid.
    center.lifetimes.token = 3600;

    keyring.lock();
    // With the keyring locked, the stored tokens cannot be read. They must not be lost either, for
    // the next start needs them.
    const locked = startProgram({ isReady: true });
    expect(await locked.api.resolveSSOCredentials(reader)).toEqual({
      success: false,
      error: 'No valid SSO session found',
    });

    await keyring.unlock();
    const { api, session } = startProgram({ isReady: true });
    expect(await api.resolveSSOCredentials(reader)).toMatchObject({ success: true, buckets: ['photos'] });
    const { startUrl, region: ssoRegion } = club;
    // Names its portal, since this account belongs to `club` and not to the active one.
    const member = { ...reader, accountId: '444455556666', roleName: 'Member', startUrl, ssoRegion };
    expect(await api.resolveSSOCredentials(member)).toMatchObject({ success: true, buckets: [] });
    expect(session.activeAuthMode).toBe('sso');
    // Resolving a role through `club` has made it the active portal.
    expect(await api.checkSSOStatus()).toMatchObject(club);
    // Searched here as well, while the tokens are still stored; the search after the test comes
    // later than the logout.
    expectNoReadableSecret();

    await api.logoutSSO();
    // A further start shows that the logout reached what is stored, not just the running program.
    const after = startProgram({ isReady: true });
    expect(await after.api.resolveSSOCredentials(member)).toMatchObject({
      error: 'No valid SSO session found',
    });
  });
});

it('renews the keys shortly before they expire, unless the session is another one by then', async () => {
  // Only intervals are faked. The clock stays real, so the keys still have almost eight minutes
  // left when the timer fires, and that is already close enough to renew them.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  center.lifetimes.roleKeys = 8 * 60;
  const { api, enter, session, clients, identity, events } = startProgram();
  await enter(work);
  await api.resolveSSOCredentials(reader);
  const first = session.currentCredentials;
  // Renewed keys are still the same user's, so neither the identity nor the account identifier may
  // change.
  const who = () => [identity.getIdentity(), identity.accountIdentifiers()[0]];
  const reading = who();
  vi.advanceTimersByTime(300_000);
  await vi.waitFor(() => expect(session.currentCredentials).not.toBe(first), 10_000);
  expect(who()).toEqual(reading);
  expect(await clients.getClient().send(new ListBucketsCommand())).toMatchObject({ Buckets: [{}] });

  // Keeps a renewal for Reader under way while the user moves on to Writer.
  const keys = center.hold('GetRoleCredentials');
  vi.advanceTimersByTime(300_000);
  await keys.reached;
  await api.resolveSSOCredentials({ ...reader, roleName: 'Writer', profileName: 'Writer' });
  const writer = session.currentCredentials;
  keys.release();
  // Waits for the second renewal to finish. Compared any earlier, the session would be unchanged
  // merely because the late keys had not arrived.
  await vi.waitFor(() => expect(log.match(/refresh succeeded/g)).toHaveLength(2), 10_000);
  expect(session.currentCredentials).toBe(writer);

  center.endSessions();
  vi.advanceTimersByTime(300_000);
  const reason = 'Credential refresh failed: The SSO session has ended. Sign in again.';
  await vi.waitFor(() => expect(events).toEqual([{ authMode: 'sso', reason, expiring: true }]), 10_000);
});

it('does not bring back a portal that was left while its token was being renewed', async () => {
  const { api, enter, identityCenter } = startProgram();
  await enter(work);
  const token = center.hold('CreateToken');
  const refreshes = [
    api.refreshSSOToken(),
    identityCenter.portals.refreshSSOToken(work.startUrl, work.region),
  ];
  await token.reached;
  // Leaves the portal between question and answer. The renewed token must then be dropped, and
  // both callers told that there is no session.
  identityCenter.portals.clearSSOTokens();
  token.release();
  const gone = 'No valid SSO session found';
  await expect(refreshes[1]).rejects.toThrow(gone);
  expect(await refreshes[0]).toEqual({ success: false, error: gone });
  expect(identityCenter.portals.retrieveSSOTokens()).toBeNull();
});

it('asks the user to sign in again when the registration has expired', async () => {
  const { api, enter } = startProgram();
  await enter(work);
  // After 91 days both the one-hour token and the registration needed to renew it have run out.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 91 * 86_400_000 });
  const error = 'The SSO client registration has expired, so the session cannot be refreshed. Sign in again.';
  expect(await api.refreshSSOToken()).toEqual({ success: false, error });
  expect(await api.resolveSSOCredentials(reader)).toEqual({ success: false, error });
  expect(await api.listSSOAccounts()).toEqual({ success: false, error: 'SSO_SESSION_EXPIRED' });
  expect(await api.checkSSOStatus()).toEqual({ success: true, authenticated: false });
  // Works without a restart because each start registers the client anew.
  expect(await enter(work)).toMatchObject({ success: true });
});

it('leaves the session as it was when the portal refuses the role', async () => {
  const { api, enter, session } = startProgram();
  await enter(work);
  await api.resolveSSOCredentials(reader);
  // A copy, since the program changes the session object in place and comparing it with itself
  // would prove nothing.
  const before = { ...session };
  const refused = await api.resolveSSOCredentials({ ...reader, roleName: 'Administrator' });
  expect(refused).toEqual({ success: false, error: 'No access' });
  expect(session).toEqual(before);
  center.endSessions();
  expect(await api.listSSORoles(reader)).toEqual({ success: false, error: 'SSO_SESSION_EXPIRED' });
});

it('leaves the session as it was when AWS never answers, or only after the user has cancelled', async () => {
  const { api, enter, keeper, session } = startProgram();
  await enter(work);
  await api.resolveSSOCredentials(reader);
  const before = { ...session };
  const late = Promise.withResolvers<void>();
  aws.fault('GetCallerIdentity', { delay: late.promise });
  // Taken before the spy replaces it, as the spy still needs the real one. Dividing by 300 turns a
  // limit of 30 seconds into 100 ms.
  const wait = AbortSignal.timeout;
  const hurry = vi.spyOn(AbortSignal, 'timeout').mockImplementation((time) => wait(time / 300));
  const error = 'Signing in took too long. Check the network access, then retry.';
  const writer = { ...reader, roleName: 'Writer' };
  expect(await api.resolveSSOCredentials(writer)).toEqual({ success: false, error, isOffline: true });
  // With the real limits back, the next sign-in is ended by the cancellation and not by a timeout.
  hurry.mockRestore();

  const answer = api.resolveSSOCredentials(writer);
  // The third request, after those of Reader and of the attempt that timed out, shows that the
  // sign-in is under way before it is cancelled.
  await expect.poll(() => aws.requests('GetCallerIdentity').length).toBe(3);
  keeper.cancelSignIns();
  expect(await answer).toEqual({ success: false, error: 'The sign-in was cancelled.' });
  const listed = () => aws.requests('ListBuckets').filter(({ endedAt }) => endedAt).length;
  late.resolve();
  // Lets the delayed work run out first, so that a late answer has had its chance to touch the
  // session before the comparison.
  await expect.poll(listed).toBe(3);
  expect(await api.resolveSSOCredentials({ ...reader, roleName: 'Administrator' })).toEqual({
    success: false,
    error: 'No access',
  });
  expect(session).toEqual(before);
});

it('refuses what cannot be a portal, an account or a Region', async () => {
  const { api, isCliLoginStarting } = startProgram();
  const portal = 'Invalid SSO start URL. Must be a valid https:// URL.';
  const account = 'Invalid account ID. Must be a 12-digit string.';
  // All requests start while this list is built, not one after the other. Of the starts, only the
  // one with the unknown portal passes the input checks, so none takes another's place.
  const refusals = [
    [api.startSSOAuth({ ...work, startUrl: 'http://work.awsapps.com/start' }), portal],
    [api.startSSOAuth({ region: 'eu-west-1' } as never), portal],
    [api.startSSOAuth({ ...work, region: '' }), 'Region is required'],
    [api.startSSOAuth({ ...work, region: 'evil.example/' }), 'Invalid AWS region: evil.example/'],
    [
      api.startSSOAuth({ ...work, startUrl: 'https://nobody.awsapps.com/start' }),
      'Failed to start SSO authorization. Check the start URL and the SSO Region.',
    ],
    [api.listSSORoles({ accountId: '12345' }), account],
    [api.resolveSSOCredentials({ ...reader, accountId: '' }), account],
    [api.resolveSSOCredentials({ ...reader, region: 'here' }), 'Invalid AWS region: here'],
    [api.resolveSSOCredentials(reader), 'No valid SSO session found'],
  ] as const;
  for (const [answer, error] of refusals) expect(await answer).toEqual({ success: false, error });
  // Set last, so that an otherwise valid start is refused for this reason alone.
  isCliLoginStarting.mockReturnValue(true);
  expect(await api.startSSOAuth(work)).toEqual({
    success: false,
    error: 'A CLI login is already in progress. Please wait for it to complete before starting SSO.',
  });
});
