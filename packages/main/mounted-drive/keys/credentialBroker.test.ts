/*
 * Tests how keys are lent to rclone over a local address. A helper sets up a broker whose user and
 * keys can be swapped in the middle of a test, and asks that address as rclone would. The tests
 * cover the expiry that is told, refused requests, failed renewals, a blocked main thread and a
 * change of user.
 */
import { execFileSync } from 'node:child_process';
import { expect, onTestFinished, test } from 'vitest';
import type { DriveKeys } from '../../connections/index.ts';
import { advertisedExpiration } from './advertisedExpiration.ts';
import { CredentialBroker } from './credentialBroker.ts';

const minute = 60_000;

// Without an expiry, or with a distant one, 15 minutes are told. Keys with 10 minutes left lose
// one as a margin. With half a minute left the margin would reach into the past, so it is now, and
// a time already past stays as it is.
test.each([
  [undefined, 15],
  [20, 15],
  [10, 9],
  [0.5, 0],
  [-1, -1],
])('keys that expire in %s minutes are said to do so in %s', (expires, told) => {
  const now = Date.now();
  expect(advertisedExpiration(expires && now + expires * minute, now)).toBe(now + told * minute);
});

async function lendKeys() {
  let identity: string | null = 'mine';
  let keys: DriveKeys | Error = { accessKeyId: 'KEY', secretAccessKey: 'secret' };
  const broker = new CredentialBroker({
    currentIdentity: () => identity,
    async resolveKeys() {
      if (keys instanceof Error) throw keys;
      return keys;
    },
  });
  const lease = await broker.lease('mine', 'work');
  // Runs also when a test fails, so that no lease outlives it.
  onTestFinished(() => lease.release());
  const { AWS_CONTAINER_CREDENTIALS_FULL_URI: address, AWS_CONTAINER_AUTHORIZATION_TOKEN: token } = lease.env;
  const ask = async (authorization = token!, path = '') => {
    const response = await fetch(address + path, { headers: { authorization } });
    return { status: response.status, ...((await response.json()) as object) };
  };
  // Swaps what the broker will see and has it renew at once. The user stays the same unless one is
  // named.
  const renew = async (next: DriveKeys | Error, as = identity) => {
    [keys, identity] = [next, as];
    await broker.refreshNow();
  };
  return { lease, ask, renew };
}

test('lends keys to who has the token, and says when they cannot be renewed', async () => {
  const { lease, ask, renew } = await lendKeys();
  expect(await ask()).toMatchObject({
    status: 200,
    AccessKeyId: 'KEY',
    SecretAccessKey: 'secret',
    Token: '',
  });
  expect(await ask('Bearer x')).toEqual({ status: 403, message: 'Unknown token' });
  // `undefined` makes the helper use the right token, so it is the changed address that is
  // refused.
  expect(await ask(undefined, '?x=1')).toEqual({ status: 404, message: 'Not found' });
  await renew(new Error('Your SSO session has expired.'));
  expect(lease.lastError).toBe('Your SSO session has expired.');
  // The keys lent before go on working after a failed renewal.
  expect(await ask()).toMatchObject({ status: 200, AccessKeyId: 'KEY' });
  await renew({ accessKeyId: 'NEW', secretAccessKey: 'secret' });
  expect(lease.lastError).toBeNull();
  expect(await ask()).toMatchObject({ AccessKeyId: 'NEW' });
});

test('lends keys also while the main thread waits for a file of the drive', async () => {
  const { lease } = await lendKeys();
  const ask =
    'fetch(process.env.AWS_CONTAINER_CREDENTIALS_FULL_URI, { headers: { authorization: process.env.AWS_CONTAINER_AUTHORIZATION_TOKEN } }).then((reply) => reply.text()).then(console.log)';
  const env = { ...process.env, ...lease.env };
  // Blocks this thread until the child process has ended, so the answer to the child has to come
  // from somewhere else.
  expect(execFileSync(process.execPath, ['-e', ask], { env, encoding: 'utf8' })).toContain('"KEY"');
});

test('never lends the keys of another user, also not when those of its own have expired', async () => {
  const { ask, renew } = await lendKeys();
  const other = { accessKeyId: 'OTHER', secretAccessKey: 'secret' };
  await renew(other, 'somebody else');
  expect(await ask()).toMatchObject({ AccessKeyId: 'KEY' });
  // These keys run out after a millisecond, and the change of user below keeps them from being
  // renewed.
  await renew({ accessKeyId: 'SHORT', secretAccessKey: 'secret', expiresAt: Date.now() + 1 }, 'mine');
  await renew(other, 'somebody else');
  // Asked repeatedly, as the expiry may not have passed at the first try.
  await expect.poll(ask).toEqual({
    status: 503,
    message: 'Sign in to work in Corvane again to keep this drive working.',
  });
});
