/*
 * Exercises the code that derives a fingerprint, account names and a label from the session, and
 * that passes the session to background work. The tests never sign in for real: a helper writes
 * mode, profile and keys straight into the session object, and the identity under test recomputes
 * its answer at each call. Endpoint, AWS CLI login and recorded principal are shared variables
 * that a test changes between two calls to see which of them count. They are made anew before each
 * test, so nothing carries over.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { BackgroundWork } from '../logout/backgroundWork.ts';
import { emptySession, type Session } from '../session/session.ts';
import type { CliSessionIdentity } from '../session/signInServices.ts';
import { hashCliPrincipal, SignedInPrincipal } from './principal.ts';
import { SignedInIdentity } from './signedInIdentity.ts';
import type { WorkerCredentials } from './workerCredentials.ts';

/**
 * Has no session name, so `withoutSessionName` returns it unchanged, while `role/ada` is cut back
 * to it. Both therefore hash to `adminHash`.
 */
const role = 'arn:aws:sts::123456789012:assumed-role/Admin';
const adminHash = '61ad3ca3499955d013d31c690e97b1c4634662dad20fa91a156c76f41527da63';
const keys = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret' };
const endpointConfig = { endpoint: 'https://storage.test', forcePathStyle: true };

let session: Session;
let endpoint: typeof endpointConfig | null;
let cliIdentity: CliSessionIdentity | undefined;
let principal: SignedInPrincipal;
let work: BackgroundWork;
let identity: SignedInIdentity;

beforeEach(() => {
  session = emptySession();
  endpoint = null;
  cliIdentity = undefined;
  principal = new SignedInPrincipal();
  work = new BackgroundWork();
  // The options close over `endpoint` and `cliIdentity` and read them at call time, so a test can
  // reassign either after this object was made.
  identity = new SignedInIdentity({
    session,
    clients: { getEndpointConfig: () => endpoint },
    network: { networkOptionsSnapshot: () => undefined },
    cli: {
      // Without an active profile the identity asks for the login of `''`, the one name that the
      // next stub answers.
      getActiveCliProfile: () => undefined,
      getCliSessionIdentity: (profile) => (profile === '' ? cliIdentity : undefined),
      getIsolatedAwsPaths: () => ({
        configPath: 'config',
        credentialsPath: 'keys',
        cliCacheDir: 'cache',
        dir: '',
      }),
      getAwsCliPath: () => '/usr/bin/aws',
    },
    principal,
    work,
  });
});

function signIn(
  activeAuthMode: Session['activeAuthMode'],
  currentProfileName: string | null,
  more: object = {},
) {
  const currentCredentials = { ...keys, region: 'us-east-1', ...more };
  // Changes the session in place, because `identity` holds this very object; a new one assigned to
  // `session` would go unnoticed.
  Object.assign(session, { activeAuthMode, currentProfileName, currentCredentials });
  return identity.currentEditInPlaceIdentity();
}

it('has the form in which interrupted work remembers it', () => {
  // A literal, not a recomputed value: any change to what goes into the fingerprint, or to its
  // order, fails here instead of orphaning work remembered under the old one.
  expect(signIn('accessKey', 'work')).toBe(
    'f575516bf6b8389919c0e11908fd7c962570e7b4099ac6274d78519599bafbc8',
  );
});

it('changes with the key, the profile and the endpoint, but not with renewed keys', () => {
  const seen = [signIn('accessKey', 'work'), signIn('accessKey', 'work', { accessKeyId: 'AKIABOB' })];
  seen.push(signIn('accessKey', 'home'));
  // Same key and profile as the call before, so the endpoint alone must make the fourth value
  // differ.
  endpoint = endpointConfig;
  seen.push(signIn('accessKey', 'home'));
  endpoint = null;
  principal.recordSignedInPrincipal('sso', { Account: '123456789012', Arn: `${role}/ada` });
  seen.push(signIn('sso', 'work'));
  expect(new Set(seen).size).toBe(5);

  // Another session name of the same role gives the same `arnHash`, so even a different key id
  // leaves the fingerprint as it was.
  principal.recordSignedInPrincipal('sso', { Account: '123456789012', Arn: `${role}/ada-again` });
  expect(signIn('sso', 'work', { accessKeyId: 'ASIARENEWED' })).toBe(seen.at(-1));
  // Without an ARN the record becomes null, and the earlier principal no longer holds the
  // fingerprint in place.
  principal.recordSignedInPrincipal('sso', { Account: '123456789012' });
  expect(signIn('sso', 'work')).not.toBe(seen.at(-1));
});

it('knows a principal only for the kind of sign-in that found it', () => {
  principal.recordSignedInPrincipal('sso', { Account: '123456789012', Arn: `${role}/ada` });
  expect(principal.signedInPrincipal('accessKey')).toBeNull();
  expect(principal.signedInPrincipal('sso')).toEqual({
    authMode: 'sso',
    account: '123456789012',
    arnHash: adminHash,
  });
  // Only an assumed role's ARN is shortened. A user's path is part of who it is and must stay in
  // the hash.
  expect(hashCliPrincipal('arn:aws:iam::1:user/a/b')).not.toBe(hashCliPrincipal('arn:aws:iam::1:user/a'));
});

it('names accounts in records, of which no other finds the new ones, and all find those of before', () => {
  const arn = 'arn:aws:iam::123456789012:user/ada';
  const names = () => identity.accountIdentifiers();
  expect(names()).toEqual([]);
  signIn('accessKey', 'work');
  const atAws = names();
  // Both names are equal for an access key at AWS, and the set in `accountIdentifiers` leaves one.
  expect(atAws).toEqual(['6dad8f436d75']);

  const servers = ['https://one.test', 'https://two.test'].map((address) => {
    endpoint = { ...endpointConfig, endpoint: address };
    return names();
  });
  endpoint = null;
  // Two principals of one account share the placeholder key id, so the former name, made from that
  // id alone, is the same for both; the new names must differ.
  const logins = [role, arn].map((login) => {
    cliIdentity = { account: '123456789012', arnHash: hashCliPrincipal(login), capturedAt: '' };
    signIn('cli', 'work', { accessKeyId: 'CLI_MANAGED_123456789012' });
    return names();
  });
  expect(servers.map(([, former]) => [former])).toEqual([atAws, atAws]);
  expect(logins.map(([, former]) => former)).toEqual(Array(2).fill('966eca6adc6d'));
  // Six in all: one at AWS, one new name for each of two servers, one for each of two logins, and
  // the former name that the logins share.
  expect(new Set([...atAws, ...servers.flat(), ...logins.flat()]).size).toBe(6);
});

it('has a name for the user', () => {
  expect(identity.getIdentity()).toBeNull();
  // Each label is read before the next mode overwrites the session. The fingerprint is a non-empty
  // string, so `&&` goes on to `getIdentity`.
  const labels = (['accessKey', 'sso', 'cli'] as const).map(
    (mode) => signIn(mode, null) && identity.getIdentity(),
  );
  expect(labels).toMatchObject([
    { label: 'access key …AADA' },
    { label: 'your SSO session' },
    { label: 'your AWS CLI login' },
  ]);
  // A profile name takes precedence over the label of the mode.
  signIn('cli', 'work');
  expect(identity.getIdentity()?.label).toBe('work');
});

describe('the worker', () => {
  const updates: WorkerCredentials[] = [];
  const identities: (string | null)[] = [];
  beforeEach(() => {
    // Emptied in place, since the arrays outlive a single test. The outer `beforeEach` has run by
    // now, so `work` is new and gets one registration.
    updates.length = identities.length = 0;
    work.register({
      name: 'uploads',
      updateCredentials: (update) => updates.push(update),
      onIdentityChanged: (changed) => identities.push(changed),
    });
  });

  it('gets no keys of an AWS CLI login, but where to find them and whose they must be', () => {
    cliIdentity = { account: '123456789012', arnHash: adminHash, capturedAt: '2026-07-01T00:00:00.000Z' };
    const editIdentity = signIn('cli', 'work', { accessKeyId: 'CLI_MANAGED_123456789012' });
    identity.syncCredentialsToWorker();
    // The session does hold placeholder keys here, yet `credentials` is null. The undefined active
    // profile arrives as the empty name.
    expect(updates).toEqual([
      {
        credentials: null,
        authMode: 'cli',
        cliPaths: { awsCliPath: '/usr/bin/aws', configPath: 'config', credentialsPath: 'keys' },
        cliIdentity: { profileName: '', ...cliIdentity },
        editIdentity,
      },
    ]);
    expect(identities).toEqual([editIdentity]);
  });

  it('hears that nobody is signed in', () => {
    identity.syncCredentialsToWorker();
    // Being signed out is sent as an update of its own, so that a worker drops the keys it had.
    expect([updates, identities]).toEqual([
      [{ credentials: null, authMode: null, editIdentity: null }],
      [null],
    ]);
  });
});
