/*
 * Drives the account service against a local server and a throwaway settings folder, and checks
 * both its answers and the requests that reach the server. Each `start()` makes a new service over
 * the same folder, so only what is on disk passes from one to the next. The service looks at the
 * shared `session` anew at each check, so a test changes the account by assigning it, even while a
 * request is under way.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { type AccountServer, startAccountServer } from '../../../../test/support/accountServer.ts';
import { storesIn } from '../../testing/testStores.ts';
import { AccountService, type AccountServiceOptions } from './accountService.ts';
import type { AccountSession } from './accountSession.ts';

const ana = 'ana@example.com';
const list = '/v2/sync/profiles';

let server: AccountServer;
let folder: string;
let session: AccountSession | undefined;
beforeEach(async () => {
  server = await startAccountServer();
  folder = mkdtempSync(join(tmpdir(), 'account-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
});

/** Starts the program. */
const start = (options: Partial<AccountServiceOptions> = {}) =>
  new AccountService({
    shell: storesIn(folder),
    network: { networkOptionsSnapshot: () => undefined },
    getMachineId: async () => 'this-computer',
    address: server.address,
    getSession: () => session,
    ...options,
  });
/**
 * Empties the record as well, so the next look sees only what has come since.
 */
const takeRequests = () => server.requests.splice(0).map(({ name }) => name);

test('a computer is registered once for each account, and no token is kept', async () => {
  session = server.signIn(ana);
  expect(start().getAccountAuthStatus()).toEqual({ available: true, authenticated: true, email: ana });
  expect(await start().accountApiRequest(list)).toEqual({ status: 200, ok: true, body: '{"profiles":[]}' });
  expect(server.requests).toMatchObject([
    { name: 'POST /v2/devices', email: ana, body: { machineId: 'this-computer', name: expect.any(String) } },
    { name: `GET ${list}`, email: ana, deviceId: `device-of-${ana}` },
  ]);
  takeRequests();
  // Another service over the same folder finds the device id there, so it does not register again.
  await start().accountApiRequest(list);
  expect(takeRequests()).toEqual([`GET ${list}`]);
  for (const name of readdirSync(folder))
    expect(readFileSync(join(folder, name), 'utf8')).not.toMatch('token');

  // The stored id counts only for the same address, email and computer, so another email or
  // another machine id registers anew.
  session = server.signIn('ben@example.com');
  expect(await start().accountApiRequest(list)).toMatchObject({ ok: true });
  await start({ getMachineId: async () => 'another-computer' }).accountApiRequest(list);
  expect(takeRequests()).toEqual(['POST /v2/devices', `GET ${list}`, 'POST /v2/devices', `GET ${list}`]);
});

test('a token that ends soon or is refused is renewed once for all who ask', async () => {
  const signIn = server.signIn(ana);
  session = signIn;
  const account = start();
  await account.accountApiRequest(list);
  takeRequests();
  // 59 seconds are fewer than the 60 a token must still last, so it is renewed before sending.
  // Both calls wait for the same pending renewal.
  signIn.endIn(59_000);
  await Promise.all([account.accountApiRequest(list), account.accountApiRequest(list)]);
  expect(signIn.renewals).toBe(1);
  expect(takeRequests()).toHaveLength(2);

  server.revokeTokens();
  expect(await account.accountApiRequest(list)).toMatchObject({ status: 200 });
  expect(signIn.renewals).toBe(2);
  // The first refusal leads to a renewal and one more try. The second is handed back as the
  // answer, so the service cannot go on renewing forever.
  server.next.push({ status: 401, body: '' }, { status: 401, body: '' });
  expect(await account.accountApiRequest(list)).toMatchObject({ status: 401, ok: false });

  signIn.isRenewable = false;
  signIn.endIn(0);
  await expect(account.accountApiRequest(list)).rejects.toThrow('account session has expired');
});

// An explicit undefined overrides what `start` fills in. A row without a path asks for `list`.
test.each<[string, Partial<AccountServiceOptions>, string?]>([
  ['account API path is invalid', {}, '/v1/sync'],
  ['account login is not enabled', { address: undefined }],
  ['account login is not enabled', { address: 'http://example.com' }],
  ['account login is not enabled', { getSession: undefined }],
  ['account is not authenticated', { getSession: () => undefined }],
])('a request fails and nothing is sent: %s', async (message, options, path = list) => {
  session = server.signIn(ana);
  await expect(start(options).accountApiRequest(path)).rejects.toThrow(message);
  expect(server.requests).toEqual([]);
});

test('nobody gets the answer for another account, and a silent service can be left', async () => {
  session = server.signIn(ana);
  const account = start();
  await account.accountApiRequest(list);
  const answer = {
    status: 200,
    // Read while the server answers, so the account changes after the request has left and before
    // its answer is accepted.
    get body() {
      session = server.signIn('ben@example.com');
      return 'of Ana';
    },
  };
  server.next.push(answer);
  const changed = 'Account session changed. Please try again.';
  await expect(account.accountApiRequest(list)).rejects.toThrow(changed);
  takeRequests();
  // The call has taken its session by the time it waits for the machine id, so the switch is
  // noticed before anything is sent.
  const asking = account.accountApiRequest(list);
  session = server.signIn(ana);
  await expect(asking).rejects.toThrow(changed);
  expect(takeRequests()).toEqual([]);

  await account.accountApiRequest(list);
  takeRequests();
  server.next.push('silent');
  const stop = new AbortController();
  const waiting = account.accountApiRequest(list, { signal: stop.signal });
  // An abort before the request has arrived could end the call without the server ever being
  // asked.
  await expect.poll(takeRequests, { interval: 1 }).toHaveLength(1);
  stop.abort();
  await expect(waiting).rejects.toThrow('aborted');
});
