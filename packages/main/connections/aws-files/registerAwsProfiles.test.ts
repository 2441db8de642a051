import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { LoginCredentialsRequest } from '@corvane/bridge/connections/signIn.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { emptySession } from '../session/session.ts';
import { type AwsProfileDependencies, registerAwsProfiles } from './registerAwsProfiles.ts';

/**
 * The three sections differ on purpose: `dev` has the usual key names, `temporary user` has a
 * space in its name and keys written as in code, and `role` has no keys, so it must be neither
 * listed nor signed in with.
 */
const credentials = `[dev]
aws_access_key_id = AKIADEV
aws_secret_access_key = hunter2
[temporary user]
awsAccessKeyId = ASIATEMP
awsSecretAccessKey = hunter2
awsSessionToken = hunter2
[role]
role_arn = R
`;
/**
 * The bare `[dev]` section is a trap: in the config file a profile needs the `profile` prefix, so
 * the region must come out as eu-west-1. `portal` stands only here and has no keys.
 */
const config =
  '[dev]\nregion = bare\n[profile dev]\nregion = eu-west-1\n[profile portal]\nregion = eu-west-2\n';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'aws-files-'));
  writeFileSync(join(folder, 'credentials'), credentials);
  writeFileSync(join(folder, 'config'), config);
});
afterEach(() => rmSync(folder, { recursive: true }));

/** The requests over a real registry, with a session that writes down what happens to it. */
function setUp(changes: Partial<AwsProfileDependencies> = {}) {
  const requests = new RequestRegistry();
  const session = emptySession();
  const steps: unknown[] = [];
  registerAwsProfiles(requests, {
    folder,
    session,
    // Records the request exactly as the handler built it, so that tests can compare the keys and
    // the region it passes on.
    loginWithCredentials: async (request: LoginCredentialsRequest) => {
      steps.push(request);
      return { success: true, buckets: ['photos'] };
    },
    listStoredAccounts: () => [],
    listTransfers: () => [],
    listSyncs: () => [],
    // 'stop' and 'end' land in the same array as the sign-ins, which makes their order visible.
    stopTransfers: async () => steps.push('stop'),
    endSession: () => steps.push('end'),
    ...changes,
  });
  const ask = (channel: string, input?: unknown) =>
    requests.answer({ channel, page: {} as never, frame: null }, input);
  return { ask, session, steps };
}

it('lists the profiles that have keys and signs in with them, and tells nobody the keys', async () => {
  // The spy still prints; it only keeps the arguments, which are searched for the secret at the
  // end.
  const logged = vi.spyOn(console, 'log');
  const { ask, steps } = setUp();
  expect(await ask('fetchAwsProfiles')).toEqual({
    success: true,
    profiles: [
      { profileName: 'dev', hasCredentials: true, region: 'eu-west-1' },
      { profileName: 'temporary user', hasCredentials: true },
    ],
  });
  // The three requests go through the choices of region: ' dev ' is trimmed and takes eu-west-1
  // from the config file, a region in the request wins over that, and `temporary user` has neither
  // and falls back to us-east-1.
  for (const request of [
    { profileName: ' dev ' },
    { profileName: 'dev', region: 'ap-south-1' },
    { profileName: 'temporary user' },
  ])
    expect(await ask('loginWithAwsProfile', request)).toEqual({ success: true, buckets: ['photos'] });
  const dev = { accessKeyId: 'AKIADEV', secretAccessKey: 'hunter2', profileName: 'dev' };
  expect(steps).toEqual([
    { ...dev, regionType: 'eu-west-1' },
    { ...dev, regionType: 'ap-south-1' },
    {
      accessKeyId: 'ASIATEMP',
      secretAccessKey: 'hunter2',
      sessionToken: 'hunter2',
      profileName: 'temporary user',
      regionType: 'us-east-1',
    },
  ]);
  // Creating a profile handles a secret too, so it runs before the check of the log.
  const profile = { profileName: 'new', accessKey: 'AKIANEW', secretKey: 'hunter2', region: 'x' };
  expect(await ask('createAwsProfile', profile)).toEqual({ success: true });
  expect(JSON.stringify(logged.mock.calls)).not.toContain('hunter2');
  logged.mockRestore();
});

// The first two names belong to real sections without keys. The last two are refused as names: one
// has a line break, the other is absent.
it.each([
  ['role', 'Profile "role" requires reauthentication or is not a static-key profile.'],
  ['portal', 'Profile "portal" requires reauthentication or is not a static-key profile.'],
  ['a\nb', 'Invalid AWS profile name.'],
  [undefined, 'Invalid AWS profile name.'],
])('does not sign in with the profile %j', async (profileName, error) => {
  const { ask, steps } = setUp();
  expect(await ask('loginWithAwsProfile', { profileName })).toEqual({ success: false, error });
  expect(steps).toEqual([]);
});

it('ends the session whose profile is deleted, once its transfers have stopped', async () => {
  const { ask, session, steps } = setUp();
  // The name matches, but the session was not opened with access keys, so deleting the profile
  // must not touch it.
  Object.assign(session, { activeAuthMode: 'sso', currentProfileName: 'role' });
  expect(await ask('deleteAwsProfile', { profileName: 'role' })).toEqual({
    success: true,
    deactivated: false,
  });
  expect(steps).toEqual([]);
  Object.assign(session, { activeAuthMode: 'accessKey', currentProfileName: 'dev' });
  // The trailing space shows that the name is trimmed before it is compared with the session's and
  // looked up in the files.
  expect(await ask('deleteAwsProfile', { profileName: 'dev ' })).toEqual({
    success: true,
    deactivated: true,
  });
  expect(steps).toEqual(['stop', 'end']);
  // Asking again proves that the profile has really gone from the files.
  expect(await ask('deleteAwsProfile', { profileName: 'dev' })).toEqual({
    success: false,
    error: 'AWS profile "dev" was not found.',
  });
});

it('keeps a session that took the place of the deleted one while its transfers stopped', async () => {
  const { ask, session, steps } = setUp({
    // Replaces the recording stop and switches the session during the wait. By then
    // `currentProfileName` is 'other', so the deletion has to look at the session again after the
    // wait, or it would end the wrong one.
    stopTransfers: async () => {
      session.currentProfileName = 'other';
    },
  });
  Object.assign(session, { activeAuthMode: 'accessKey', currentProfileName: 'dev' });
  expect(await ask('deleteAwsProfile', { profileName: 'dev' })).toEqual({
    success: true,
    deactivated: false,
  });
  expect(steps).toEqual([]);
});

/**
 * The leading space in ' dev' has to be ignored when accounts are matched with the profile.
 */
const account = (id: string, changes: object = {}) => ({
  id,
  label: id,
  authMethod: 'accessKey' as const,
  profileName: ' dev',
  ...changes,
});
/**
 * 'paused' makes a transfer count as resumable unless a case says otherwise.
 */
const between = (source: string, destination: string, status = 'paused') => ({
  source: { accountId: source },
  destination: { accountId: destination },
  status,
});

it.each([
  [
    'it is in use',
    {
      // Accounts a and b use the profile's keys, x is unknown, and cli has the same profile name
      // but another sign-in method. That leaves two transfers, a to x and x to b: a to b is
      // completed, and has the same profile at both ends, and cli to x does not count. Of the
      // syncs only x to a counts.
      listStoredAccounts: () => [account('a'), account('b'), account('cli', { authMethod: 'cli' })],
      listTransfers: () => [
        between('a', 'x'),
        between('x', 'b'),
        between('a', 'b', 'completed'),
        between('cli', 'x'),
      ],
      listSyncs: () => [between('x', 'a'), between('x', 'cli')],
    },
    'AWS profile "dev" is still used by 2 resumable cross-profile transfers and 1 cross-profile sync relationship. Cancel or remove those dependencies before deleting the profile.',
  ],
  [
    'its transfers do not stop',
    { stopTransfers: () => Promise.reject(new Error('one is stuck')) },
    'Active transfers could not be stopped: one is stuck',
  ],
])('keeps a profile and the session when %s', async (_, changes, error) => {
  const { ask, session, steps } = setUp(changes);
  Object.assign(session, { activeAuthMode: 'accessKey', currentProfileName: 'dev' });
  expect(await ask('deleteAwsProfile', { profileName: 'dev' })).toEqual({ success: false, error });
  // Neither failure may get as far as ending the session, and the credentials file must keep its
  // text to the last character.
  expect(steps).toEqual([]);
  expect(readFileSync(join(folder, 'credentials'), 'utf8')).toBe(credentials);
});
