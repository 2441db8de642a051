import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand, ListObjectsV2Command } from '@aws-sdk/client-s3';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { AccountClients } from './accountClients.ts';
import { S3ClientManager } from './s3ClientManager.ts';
import type { RoleCredentials, SsoToken } from './signInServices.ts';

const minute = 60_000;
const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada', account: '111122223333' };
const profile = { accessKeyId: 'AKIAPROFILE', secretAccessKey: 'secret of the profile' };
const role = { accessKeyId: 'ASIAROLE', secretAccessKey: 'secret of the role', sessionToken: 'token' };
const folder = mkdtempSync(join(tmpdir(), 'corvane-accounts-'));
const network = {
  awsClientNetworkConfig: () => ({}),
  networkOptionsSnapshot: () => undefined,
  setActiveNetworkProfile() {},
};

/**
 * The space after the start URL is deliberate: the refresh test expects the portal to be asked
 * with the trimmed address.
 */
const portal = {
  id: 'sso',
  label: 'Analysts',
  authMethod: 'sso',
  ssoStartUrl: 'https://work.example/start ',
  ssoRegion: 'eu-west-1',
  ssoAccountId: '111122223333',
  ssoRoleName: 'Reader',
} as const;

let accounts: Record<string, SavedAccount>;
/** A locked keyring hides what is secret, until the user has been asked to open it. */
let isLocked: boolean;
/** What the portal of IAM Identity Center was asked for, and what it answers. */
let asked: unknown[][];
/**
 * Null stands for a user who is signed out of the portal.
 */
let token: SsoToken | null;
let roleCredentials: RoleCredentials;
let clients: AccountClients;

/**
 * Awaited at the top level because the hooks below already need the server's endpoint and client.
 */
const aws = await startAwsForTests({ accessKeys: [ada, profile, role] });
beforeAll(async () => {
  const file = join(folder, 'credentials');
  writeFileSync(
    file,
    `[reports]\naws_access_key_id = ${profile.accessKeyId}\naws_secret_access_key = ${profile.secretAccessKey}\n`,
  );
  // The profile "reports" exists only in this file, so both profile accounts can get their keys
  // from nowhere else.
  vi.stubEnv('AWS_SHARED_CREDENTIALS_FILE', file);
  // The bucket lives in eu-west-1, so a request signed for another Region is answered with a
  // redirect.
  const region = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration: region }));
});

beforeEach(() => {
  const { accessKeyId, secretAccessKey } = ada;
  const keys = { label: 'Ada', authMethod: 'accessKey', accessKeyId, secretAccessKey } as const;
  // The key of each entry equals its `id`, since lookups go by key. The spaces in " reports "
  // check that the profile name is trimmed before it is looked up.
  accounts = {
    keys: { id: 'keys', ...keys, region: 'us-west-2' },
    'no Region': { id: 'no Region', ...keys },
    server: { id: 'server', ...keys, endpointUrl: aws.endpoint },
    'profile of keys': {
      id: 'profile of keys',
      label: '',
      authMethod: 'accessKey',
      profileName: ' reports ',
    },
    'profile of the AWS CLI': {
      id: 'profile of the AWS CLI',
      label: '',
      authMethod: 'cli',
      profileName: 'reports',
    },
    sso: portal,
  };
  // Every test starts locked, so resolving must unlock before it reads. Otherwise "keys" would
  // lack its secret key and "sso" its token.
  isLocked = true;
  asked = [];
  // The token's Region differs from the portal's eu-west-1 on purpose, which shows which of the
  // two each portal call receives.
  token = { accessToken: 'first', startUrl: '', region: 'eu-west-2', expiresAt: Date.now() + 60 * minute };
  roleCredentials = { ...role, expiration: Date.now() + 60 * minute };
  clients = new AccountClients({
    saved: {
      async unlock() {
        isLocked = false;
      },
      listStoredAccounts: () => Object.values(accounts),
      getStoredAccount(id) {
        const account = accounts[id] ?? null;
        // Answers a copy, so the saved account still has its secret key once the keyring is open.
        return account && isLocked ? { ...account, secretAccessKey: undefined } : account;
      },
    },
    sso: {
      retrieveSSOTokens: () => (isLocked ? null : token),
      async refreshSSOToken(...portalOfToken) {
        asked.push(['token', ...portalOfToken]);
        // Only the token text changes; it tells a refreshed token from the first one in `asked`.
        return { ...token!, accessToken: 'second' };
      },
      async getRoleCredentials(...roleOfToken) {
        asked.push(['role', ...roleOfToken]);
        return roleCredentials;
      },
    },
    network,
  });
});

afterAll(() => rmSync(folder, { recursive: true }));

async function list(accountId: string, region?: string): Promise<void> {
  const client = await clients.createS3ClientForAccount(accountId, region);
  try {
    await client.send(new ListObjectsV2Command({ Bucket: 'far' }));
  } finally {
    // Clients from createS3ClientForAccount belong to the caller, so this one is closed even when
    // the request is refused.
    client.destroy();
  }
}

/**
 * One entry per request in the order of arrival, so a followed redirect shows as a second entry.
 */
const signedBy = () => aws.requests().map(({ accessKeyId, region }) => `${accessKeyId} ${region}`);

test('a saved account works with its own keys and leaves the session as it is', async () => {
  const session = new S3ClientManager({
    network,
    cli: { createCliCredentialProvider: () => async () => ada },
    // Makes the test fail as soon as the session tries to reach the window.
    getMainWindow: () => expect.fail('The window hears of it.'),
  });
  session.setCredentials({ ...aws.credentials, region: 'us-east-1' }, 'accessKey', 'work');
  session.setCurrentRegion('us-east-1');
  const client = session.getClient();
  await list('keys');
  // The saved Region is tried first; the redirect then leads to the bucket's own Region with the
  // same key.
  expect(signedBy()).toEqual(['AKIAADA us-west-2', 'AKIAADA eu-west-1']);
  expect(session.getCurrentRegion()).toBe('us-east-1');
  expect(session.getClient()).toBe(client);
});

// The Region asked for wins once trimmed, then the saved one, then us-east-1. A blank " " counts
// as not given, so "keys" falls back to us-west-2.
test.each([
  ['keys', ' ', 'AKIAADA us-west-2'],
  ['keys', ' eu-west-1 ', 'AKIAADA eu-west-1'],
  ['no Region', undefined, 'AKIAADA us-east-1'],
  ['profile of keys', 'eu-west-1', 'AKIAPROFILE eu-west-1'],
  ['profile of the AWS CLI', 'eu-west-1', 'AKIAPROFILE eu-west-1'],
  ['sso', 'eu-west-1', 'ASIAROLE eu-west-1'],
])('the account "%s" in Region "%s" signs as %s', async (account, region, signature) => {
  await list(account, region);
  // Only the first request shows the chosen Region, as a redirect may add another.
  expect(signedBy()[0]).toBe(signature);
});

test('an account of an S3-compatible endpoint follows no redirect', async () => {
  await expect(list('server')).rejects.toMatchObject({ name: 'PermanentRedirect' });
  expect(signedBy()).toEqual(['AKIAADA us-east-1']);
});

// Each change is laid over the SSO account, and null leaves no account at all. With an access key
// ID but no secret key the message asks for a new sign-in; with neither, it names the missing
// profile. An empty label is replaced by the id "sso".
test.each<[string, Partial<SavedAccount> | null, string]>([
  ['an unknown account', null, 'Saved source or destination profile was not found.'],
  [
    'an account without keys and profile',
    { authMethod: 'accessKey' },
    'Saved profile “Analysts” has no AWS CLI profile name.',
  ],
  [
    'an account whose secret key cannot be read',
    { authMethod: 'accessKey', accessKeyId: 'AKIAADA' },
    'Saved account credentials are unavailable. Please authenticate again.',
  ],
  [
    'a blank profile name',
    { authMethod: 'cli', profileName: ' ', label: '' },
    'Saved profile “sso” has no AWS CLI profile name.',
  ],
  [
    'a portal without a role',
    { ssoRoleName: ' ' },
    'Saved SSO profile “Analysts” is missing portal, account, or role metadata.',
  ],
  ['a portal without a token', {}, 'Sign in to the SSO portal for “Analysts” before starting this transfer.'],
])('%s is refused', async (_, change, message) => {
  // Only the last case gets as far as the token; the others are refused before it is looked up.
  token = null;
  accounts = change ? { sso: { ...portal, ...change } } : {};
  await expect(clients.createS3ClientForAccount('sso')).rejects.toThrow(message);
});

describe('the keys of a role', () => {
  const expireIn = (minutes: number) => {
    roleCredentials = { ...role, expiration: Date.now() + minutes * minute };
  };
  // The last entry is the token's Region, not the portal's.
  const fetched = ['role', 'first', '111122223333', 'Reader', 'eu-west-2'];

  test('are fetched once while they last', async () => {
    expireIn(6);
    const { account, ...session } = await clients.resolveAccountSession('sso');
    const { expiration } = roleCredentials;
    expect(session).toEqual({
      credentials: { ...role, expiration: new Date(expiration) },
      expiresAt: expiration,
    });
    await clients.resolveAccountSession('sso');
    // Six minutes exceed the five that must remain, so the second call reuses the keys.
    expect(asked).toEqual([fetched]);
    // Without this the six-minute keys would still be served and the new ones never fetched.
    clients.clearAccountClientCaches();
    expireIn(4);
    await clients.resolveAccountSession('sso');
    await clients.resolveAccountSession('sso');
    // Four minutes are too few, so both later calls fetch: one and two make three.
    expect(asked).toEqual([fetched, fetched, fetched]);
  });

  test('are used no longer after a sign-out from the portal', async () => {
    await clients.resolveAccountSession('sso');
    // The keys at hand would last an hour, but the missing token is noticed before they are
    // considered.
    token = null;
    await expect(clients.resolveAccountSession('sso')).rejects.toThrow('Sign in to the SSO portal');
  });

  test('are fetched with a token that lasts', async () => {
    // Two minutes are below the five required, so the token is refreshed before the role's keys
    // are requested.
    token!.expiresAt = Date.now() + 2 * minute;
    await clients.resolveAccountSession('sso');
    expect(asked).toEqual([
      ['token', 'https://work.example/start', 'eu-west-1'],
      ['role', 'second', '111122223333', 'Reader', 'eu-west-2'],
    ]);
  });
});

describe('the identity of an account', () => {
  test('comes from AWS', async () => {
    expect(await clients.getAccountIdentity('keys')).toEqual({
      awsAccountId: '111122223333',
      arn: expect.stringContaining('arn:aws:sts::111122223333:'),
      userId: expect.any(String),
    });
    expect(aws.requests()).toMatchObject([{ service: 'sts', region: 'us-west-2' }]);
  });

  test('is unknown at an S3-compatible endpoint, which is not asked', async () => {
    expect(await clients.getAccountIdentity('server')).toEqual({});
    // The endpoint is checked before anything is sent, so these keys never reach STS.
    expect(aws.requests()).toEqual([]);
  });

  test('can be given up', async () => {
    // The answer takes far longer than the 200 ms of the signal, so only the abort can end the
    // call.
    aws.fault({ service: 'sts' }, { delay: 10_000 });
    const abortSignal = AbortSignal.timeout(200);
    const identity = clients.getAccountIdentity('keys', undefined, { abortSignal });
    await expect(identity).rejects.toMatchObject({ name: 'AbortError' });
  });
});
