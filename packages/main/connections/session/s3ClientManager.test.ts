/*
 * Checks the session state of S3ClientManager without a network: which changes replace its
 * clients, which Regions it accepts, and how expiring credentials are renewed, announced or
 * refused. The clock is a fake one, so minutes pass only when a test advances them, and timers of
 * the manager can be counted. Its surroundings are small stubs that write to `pushed` and
 * `networkProfile` or read `cliCredentials`, which are set back before each test.
 */
import type { AwsCredentialIdentityProvider } from '@aws-sdk/types';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { S3ClientManager } from './s3ClientManager.ts';

const minute = 60_000;
const keys = { accessKeyId: 'AKIAWORK', secretAccessKey: 'secret', region: 'eu-west-1' };

let pushed: unknown[];
let networkProfile: string | null;
/**
 * Looked up at each call of the provider, so a test can replace it after the manager has been
 * built.
 */
let cliCredentials: AwsCredentialIdentityProvider;
let manager: S3ClientManager;

beforeEach(() => {
  // Has to come before the manager and its sign-ins, whose timers and times would otherwise belong
  // to the real clock.
  vi.useFakeTimers();
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
  pushed = [];
  networkProfile = null;
  cliCredentials = async () => keys;
  manager = new S3ClientManager({
    network: {
      awsClientNetworkConfig: () => ({}),
      setActiveNetworkProfile: (name) => {
        networkProfile = name;
      },
    },
    cli: { createCliCredentialProvider: () => () => cliCredentials() },
    getMainWindow: () => ({ page: { send: (...event) => pushed.push(event) } }),
  });
});

afterEach(() => {
  // Comes before the real clock returns, while the timers to be cleared are still those of the
  // fake one.
  manager.reset();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('refuses what needs a session or a Region while there is none', async () => {
  const needsRegion = { code: 'NotLoggedIn', message: 'No region specified and no current region set.' };
  const needsKeys = (client: string) => ({
    code: 'NotLoggedIn',
    message: `${client} client not initialised — no credentials.`,
  });
  // The Region is checked before the keys: with neither, the error speaks of the Region, and only
  // a call that names one gets to the missing keys.
  expect(() => manager.getClient()).toThrow(expect.objectContaining(needsRegion));
  expect(() => manager.getClient('eu-west-1')).toThrow(expect.objectContaining(needsKeys('S3')));
  await expect(manager.getCloudWatchClient('eu-west-1')).rejects.toMatchObject(needsKeys('CloudWatch'));
});

test('shares one client for each Region until what it was built from changes', () => {
  manager.setCredentials(keys, 'accessKey', 'work');
  manager.setCurrentRegion('eu-west-1');
  const client = manager.getClient();
  // None of these four steps may cost the client of eu-west-1: another current Region, another
  // name, the mode it already has, and an endpoint that is refused.
  manager.setCurrentRegion('eu-west-2');
  manager.setProfileName('other name');
  manager.setAuthMode('accessKey');
  expect(() => manager.setEndpointConfig('no address')).toThrow();
  expect(manager.getClient('eu-west-1')).toBe(client);
  expect(manager.getClient()).not.toBe(client);

  // An equal copy of the same keys counts as a change too, since renewed credentials arrive by the
  // same call.
  const changes = [
    () => manager.setCredentials({ ...keys }, 'accessKey', 'work'),
    () => manager.setEndpointConfig('https://storage.example'),
    () => manager.setAuthMode('sso'),
    () => manager.clearClients(),
  ];
  for (const change of changes) {
    // Taken anew in each turn, so that every change is measured against a client made after the
    // one before.
    const before = manager.getClient('eu-west-1');
    change();
    expect(manager.getClient('eu-west-1')).not.toBe(before);
  }
});

test('forgets everything on reset', () => {
  // The expiry starts a timer, which gives the count of 0 after the reset something to prove.
  manager.setCredentials(keys, 'sso', 'work', Date.now() + 8 * minute);
  manager.setEndpointConfig('https://storage.example');
  manager.setCurrentRegion('eu-west-1');
  manager.setRequesterPaysAccepted('maps', true);
  expect(networkProfile).toBe('work');
  manager.reset();
  expect(vi.getTimerCount()).toBe(0);
  expect([
    manager.getCredentials(),
    manager.getAuthMode(),
    manager.getProfileName(),
    manager.getCurrentRegion(),
    manager.getEndpointConfig(),
    networkProfile,
  ]).toEqual(Array(6).fill(null));
  expect(manager.getCredentialsExpiresAt()).toBe(0);
  expect(manager.isRequesterPaysAccepted('maps')).toBe(false);
});

describe('the current Region', () => {
  test.each([
    ['eu-central-1', 'eu-central-1'],
    ['us-gov-west-1', 'us-gov-west-1'],
    ['us-isob-east-1', 'us-isob-east-1'],
    ['eusc-de-east-1', 'eusc-de-east-1'],
    ['auto', 'auto'],
    [null, null],
    ['EU-WEST-1', 'eu-west-3'],
    ['eu-west', 'eu-west-3'],
    ['eu-west-1.example.com', 'eu-west-3'],
  ])('of AWS, told %j, is %j', (told, region) => {
    // A valid Region first, so that a refused value shows as eu-west-3 staying in place, while
    // null really clears it. Upper case is refused for AWS but turned into lower case for an
    // endpoint of its own.
    manager.setCurrentRegion('eu-west-3');
    manager.setCurrentRegion(told);
    expect(manager.getCurrentRegion()).toBe(region);
  });

  test.each([
    ['FSN1', 'fsn1'],
    ['us/east', 'eu-west-3'],
  ])('of an S3-compatible endpoint, told %j, is %j', (told, region) => {
    manager.setEndpointConfig('https://storage.example');
    manager.setCurrentRegion('eu-west-3');
    manager.setCurrentRegion(told);
    expect(manager.getCurrentRegion()).toBe(region);
  });
});

describe('credentials that expire', () => {
  // Without minutes the expiry stays undefined, which stands for credentials that do not expire.
  const signIn = (minutes?: number) =>
    manager.setCredentials(keys, 'sso', 'work', minutes && Date.now() + minutes * minute);
  const expiring = (reason: string) => ['aws-invalid-creds', { authMode: 'sso', reason, expiring: true }];

  test('are renewed in their last ten minutes', async () => {
    const renew = vi.fn(async () => signIn(60));
    // Five minutes later 12 of the 17 are left, too many for a renewal; after ten only 7 are. The
    // renewal signs in for another 60, whose last ten minutes begin within the 50 advanced at the
    // end.
    signIn(17);
    manager.setRefreshCallback(renew);
    await vi.advanceTimersByTimeAsync(5 * minute);
    expect(renew).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(5 * minute);
    expect(renew).toHaveBeenCalledOnce();
    await vi.advanceTimersByTimeAsync(50 * minute);
    expect(renew).toHaveBeenCalledTimes(2);
    expect(pushed).toEqual([]);
  });

  test('are announced when they cannot be renewed', async () => {
    // After five minutes 9 are left and there is no callback, which gives the first event. The
    // callback set afterwards fails, which gives the second. Though the time runs past the expiry,
    // neither is repeated.
    signIn(14);
    await vi.advanceTimersByTimeAsync(5 * minute);
    manager.setRefreshCallback(async () => {
      throw new Error('The portal is closed.');
    });
    await vi.advanceTimersByTimeAsync(15 * minute);
    expect(pushed).toEqual([
      expiring("Credentials expire soon and can't be refreshed automatically."),
      expiring('Credential refresh failed: The portal is closed.'),
    ]);
  });

  test('are renewed after a sleep in which they expired, as soon as there is a network again', async () => {
    signIn(60);
    let isOnline = false;
    const renew = vi.fn(async () => {
      if (!isOnline) throw new Error('getaddrinfo ENOTFOUND portal');
      signIn(60);
    });
    manager.setRefreshCallback(renew);
    // Moves the clock without running timers, as a sleep does: the credentials are now an hour
    // past their expiry.
    vi.setSystemTime(Date.now() + 120 * minute);
    await vi.advanceTimersByTimeAsync(6000);
    expect(renew).toHaveBeenCalledOnce();
    // This is the second call of `renew`; the first came from the timer within the six seconds. A
    // missing network is passed on to this caller but not announced to the window.
    await expect(manager.renewExpired()).rejects.toThrow('ENOTFOUND');
    isOnline = true;
    await vi.advanceTimersByTimeAsync(5000);
    // Would throw if the timer had not renewed the keys in those five seconds. That was the third
    // call, so `renewExpired` finds nothing left to do.
    manager.getClient('eu-west-1');
    await manager.renewExpired();
    expect(renew).toHaveBeenCalledTimes(3);
    expect(pushed).toEqual([]);
  });

  test('are nobody’s concern after a sign-out during their renewal', async () => {
    signIn(8);
    manager.setRefreshCallback(async () => {
      // Ends the session before the failure is known, so the failure has no session left to report
      // on.
      manager.reset();
      throw new Error('The portal is closed.');
    });
    await vi.advanceTimersByTimeAsync(5 * minute);
    expect(pushed).toEqual([]);
  });

  test('keep their renewal until somebody else signs in', async () => {
    const renew = vi.fn(async () => {});
    signIn(8);
    manager.setRefreshCallback(renew);
    // The same mode and profile keep the callback, which runs once with 3 minutes left. The
    // profile `home` below drops it, so the count stays at one although its keys come just as
    // close to their end.
    signIn(8);
    await vi.advanceTimersByTimeAsync(5 * minute);
    expect(renew).toHaveBeenCalledOnce();
    manager.setCredentials(keys, 'sso', 'home', Date.now() + 8 * minute);
    await vi.advanceTimersByTimeAsync(5 * minute);
    expect(renew).toHaveBeenCalledOnce();
  });

  test('are refused once they have expired, others never', () => {
    signIn(8);
    // Leaves a client for eu-west-1 behind, so the loop covers both a Region with an existing
    // client and one without. Both are refused at the exact moment of expiry.
    manager.getClient('eu-west-1');
    vi.advanceTimersByTime(8 * minute);
    for (const region of ['eu-west-1', 'eu-west-2']) {
      expect(() => manager.getClient(region)).toThrow(
        expect.objectContaining({
          code: 'CredentialsExpired',
          message: 'AWS credentials have expired. Please re-authenticate.',
        }),
      );
    }
    signIn();
    expect(vi.getTimerCount()).toBe(0);
    vi.advanceTimersByTime(10_000 * minute);
    manager.getClient('eu-west-1');
  });
});

describe('an AWS CLI login', () => {
  beforeEach(() => {
    manager.setCredentials(null, 'cli', 'CLI Login', Date.now() + minute);
    manager.setCurrentRegion('eu-west-1');
  });

  test('gets a new client when its keys have expired', () => {
    // The expiry is a minute away, yet no timer runs: for a CLI login it is checked when a client
    // is asked for.
    expect(vi.getTimerCount()).toBe(0);
    const client = manager.getClient();
    expect(manager.getClient()).toBe(client);
    vi.advanceTimersByTime(minute);
    const renewed = manager.getClient();
    expect(renewed).not.toBe(client);
    // The replacement happens once. Without this, a login past its first expiry could get a new
    // client at each call.
    expect(manager.getClient()).toBe(renewed);
  });

  test('is asked when its keys expire', async () => {
    const expiresAt = Date.now() + 30 * minute;
    cliCredentials = async () => ({ ...keys, expiration: new Date(expiresAt) });
    const status = { authMethod: 'cli', profileName: 'CLI Login', region: 'eu-west-1' };
    expect(await manager.getSessionStatus()).toEqual({ ...status, expiresAt });
    expect(manager.getCredentialsExpiresAt()).toBe(expiresAt);

    cliCredentials = async () => keys;
    // Drops the clients, so that the next status asks the provider again and not keys remembered
    // from before.
    manager.clearClients();
    expect(await manager.getSessionStatus()).toEqual(status);

    cliCredentials = async () => Promise.reject(new Error('Signed out at AWS.'));
    manager.clearClients();
    // A login whose keys cannot be had is reported as expiring now. The fake clock stands still,
    // so both times are equal to the millisecond.
    expect(await manager.getSessionStatus()).toEqual({ ...status, expiresAt: Date.now() });
  });

  test('has no status left when another session takes its place meanwhile', async () => {
    // Not awaited yet: the reset has to happen while the provider's answer is still on its way.
    // That late answer must neither become a status nor write an expiry into the emptied session.
    const status = manager.getSessionStatus();
    manager.reset();
    expect(await status).toBeNull();
    expect(manager.getCredentialsExpiresAt()).toBe(0);
  });
});
