import { mkdirSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type AccountServer,
  startAccountServer,
  type TestAccountSession,
} from '../../../../test/support/accountServer.ts';
import { AccountService } from '../../sign-in/index.ts';
import { activeProfile } from '../../workbench/index.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const ana = 'ana@example.com';
const ben = 'ben@example.com';
const keys = { accessKeyId: 'AKIA1', secretAccessKey: 'secret' };

let server: AccountServer;
let sync: TestFolderSync;
let session: TestAccountSession | undefined;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  server = await startAccountServer();
  sync = new TestFolderSync(keys);
  const { network, getMachineId, shell } = { ...sync, ...sync.services };
  const getSession = () => session;
  sync.services.account = new AccountService({
    shell,
    network,
    getMachineId,
    getSession,
    address: server.address,
  });
  await signIn(ana);
});
afterEach(() => {
  sync[Symbol.dispose]();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** Signs in to AWS while this account is signed in to the service. */
async function signIn(email: string): Promise<void> {
  session = server.signIn(email);
  const credentials = { ...keys, region: 'us-east-1' };
  await sync.work.resume({ authMode: 'accessKey', credentials, email }, () => true);
}

/** The requests about profiles that have come since the last look, once there are so many. */
async function takeRequests(count: number) {
  const aboutProfiles = () => server.requests.filter(({ name }) => name !== 'POST /v2/devices');
  await expect.poll(() => aboutProfiles().length, { interval: 1 }).toBeGreaterThanOrEqual(count);
  const requests = aboutProfiles();
  server.requests.length = 0;
  return requests.map(({ name, body }) => ({ name: name.replace('/v2/sync/', ''), ...body }));
}

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
/** Ends a run of the profile as the engine does. */
const endRun = (changes: Parameters<typeof sync.engine.updateProfile>[1]) =>
  sync.engine.updateProfile('photos', changes);
const readList = () => sync.api.folderSyncGetAllProfiles(ana);
const toggle = (isOn: boolean) => sync.api.folderSyncToggleAutoSync('photos', isOn);

test('toggles go out as one change, and runs half a minute after the last', async () => {
  for (const isOn of [false, true, false]) await toggle(isOn);
  await wait(0.9);
  expect(server.requests).toEqual([]);
  await wait(0.1);
  const { name: _, owner, folderMark, firstRunConfirmed, lastSyncAt, id, ...settings } = sync.profile;
  expect(await takeRequests(1)).toEqual([
    {
      name: 'PUT profiles',
      ...settings,
      profileId: 'photos',
      machineId: 'this-computer',
      machineName: hostname(),
      platform: process.platform,
      lastSyncedAt: null,
      updatedAt: expect.stringMatching(/Z$/),
    },
  ]);

  endRun({ lastSyncStatus: null, lastSyncError: 'Stopped' });
  await wait(20);
  endRun({ lastSyncError: null });
  endRun({ lastSyncError: 'Locked' });
  endRun({ folderMark: { file: '1', changedAt: 1 } });
  await wait(29.9);
  expect(server.requests).toEqual([]);
  await wait(0.1);
  expect(await takeRequests(1)).toEqual([
    {
      name: 'PATCH profiles/status',
      machineId: 'this-computer',
      profileId: 'photos',
      lastSyncedAt: '1970-01-01T00:00:00.000Z',
      lastSyncStatus: 'idle',
      lastSyncError: 'Locked',
    },
  ]);

  sync.services.workbench.profiles.setReadOnly(activeProfile(sync.services.workbench), true);
  endRun({ lastSyncStatus: 'success' });
  await wait(60);
  await sync.work.suspend();
  expect(server.requests).toEqual([]);
});

test('the end of the program sends what waits, and what has failed before, as it stands now', async () => {
  await readList();
  server.next.push({ status: 500, body: 'Out of order' });
  await toggle(false);
  await wait(1);
  const failure = [
    '[folderSyncIPC] Remote profile PUT failed for photos:',
    Error('HTTP 500: request_failed'),
  ];
  await expect.poll(() => vi.mocked(console.warn).mock.lastCall, { interval: 1 }).toEqual(failure);
  endRun({ lastSyncStatus: 'success', lastSyncAt: '2026-03-01T09:00:00.000Z' });
  await takeRequests(1);
  await sync.work.suspend();
  expect(await takeRequests(2)).toMatchObject([
    { name: 'PUT profiles', autoSync: false, lastSyncStatus: 'success' },
    { name: 'PATCH profiles/status', lastSyncStatus: 'success' },
  ]);
});

test('what waits for one account goes to it at the next sign-in, or nowhere', async () => {
  await toggle(false);
  await signIn(ana);
  expect(server.profilesOf(ana)).toMatchObject([{ autoSync: false }]);

  // By the time that it is sent, the service has another user.
  await toggle(true);
  await signIn(ben);
  // A run of who was signed in to AWS before ends late.
  sync.accountName = 'home';
  await signIn(ben);
  endRun({ lastSyncStatus: 'error' });
  await wait(60);
  sync.accountName = 'work';
  await sync.work.stop();
  await toggle(false);
  await wait(60);
  await readList();
  expect(server.requests.filter(({ email, body }) => email === ben && body.profileId)).toEqual([]);
  expect(server.profilesOf(ana)).toMatchObject([{ autoSync: false }]);
});

test('a service that does not answer holds up a sign-out for three seconds', async () => {
  await toggle(false);
  server.next.push('silent');
  const out = sync.logOut();
  await expect.poll(() => server.requests.length, { interval: 1 }).toBe(1);
  await wait(3);
  expect(await out).toMatchObject({ success: true });
});

test('a deleted profile stays off the list, whatever is under way', async () => {
  await readList();
  await takeRequests(1);
  server.next.push('silent');
  await toggle(false);
  endRun({ lastSyncStatus: 'success' });
  await wait(1);
  await takeRequests(1);
  await sync.api.folderSyncDeleteProfile('photos');
  await readList();
  // What is under way may still arrive, and would bring it back.
  expect(await takeRequests(1)).toEqual([{ name: 'GET profiles' }]);
  await wait(10);
  const deletion = { name: 'DELETE profiles', machineId: 'this-computer', profileId: 'photos' };
  expect(await takeRequests(1)).toEqual([deletion]);
  await wait(60);
  await sync.work.suspend();
  expect(server.requests).toEqual([]);
});

test('a saved profile is seen on another computer, and not among those of its own', async () => {
  const localPath = join(sync.home, 'other');
  mkdirSync(localPath);
  await sync.api.folderSyncSaveProfile({ ...sync.profile, id: 'new', localPath, s3Prefix: 'other' });
  await wait(1);
  await takeRequests(1);
  const list = () => sync.api.folderSyncGetOtherDeviceProfiles();
  const signedIn = { available: true, signedIn: true };
  server.addProfile(ana, { profileId: 'bare', machineId: 'bare', bucketName: 'films', region: 'r' });
  server.addProfile(ana, { profileId: 'nowhere' });
  const bare = {
    profileId: 'bare',
    machineName: 'Another device',
    platform: '',
    localPath: '',
    bucketName: 'films',
    s3Prefix: '',
    region: 'r',
    enabled: true,
    autoSync: false,
    lastSyncedAt: null,
    lastSyncStatus: null,
  };
  expect(await list()).toEqual({ ...signedIn, profiles: [bare] });
  sync.services.getMachineId = async () => 'another-computer';
  expect((await list()).profiles).toMatchObject([
    { profileId: 'new', machineName: hostname(), localPath, autoSync: true },
    { profileId: 'bare' },
  ]);
  sync.services.getMachineId = () => Promise.reject(new Error('Unknown'));
  expect(await list()).toMatchObject({ ...signedIn, profiles: [], error: /identity is unavailable/ });
});

test('the list is for its own account only, and says why it cannot be had', async () => {
  server.addProfile(ana, { profileId: 'one' });
  expect(await readList()).toEqual({ profiles: [{ profileId: 'one', email: ana }] });
  server.next.push({ status: 403, body: '{"error":"Too many devices"}' });
  expect(await readList()).toEqual({ profiles: [], error: 'HTTP 403: Too many devices' });
  server.next.push({ status: 200, body: '{}' });
  expect(await readList()).toMatchObject({ profiles: [], error: 'The answer holds no list of profiles.' });

  server.requests.length = 0;
  server.next.push('silent');
  const late = sync.api.folderSyncGetOtherDeviceProfiles();
  await takeRequests(1);
  await wait(10);
  expect(await late).toMatchObject({ signedIn: true, profiles: [], error: 'Request timed out' });

  const refused = { profiles: [], error: 'Email does not match the authenticated user' };
  expect(await sync.api.folderSyncGetAllProfiles(ben)).toEqual(refused);
  await sync.work.stop();
  expect(await sync.api.folderSyncGetAllProfiles(undefined as never)).toEqual(refused);
  const nobody = { available: true, signedIn: false, profiles: [] };
  expect(await sync.api.folderSyncGetOtherDeviceProfiles()).toEqual(nobody);
  expect(server.requests).toEqual([]);
});
