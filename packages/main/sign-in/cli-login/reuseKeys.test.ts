/*
 * Checks how long `reuseKeys` hands out the same keys, by moving a faked clock to either side of
 * the limit. The number of the renewal serves as the key's ID.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { reuseKeys } from './reuseKeys.ts';

const minutes = 60_000;

afterEach(() => void vi.useRealTimers());

test.each([
  ['without an expiry for 50 minutes', undefined, 50],
  ['until 10 minutes before their expiry', 15, 5],
  ['for 50 minutes at most', 600, 50],
])('keeps keys %s', async (_, expiresIn, kept) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  // Keys that expire in 15 minutes are kept for 15 - 10 = 5.
  const expiration = expiresIn ? { expiration: new Date(Date.now() + expiresIn * minutes) } : {};
  let runs = 0;
  let signIn = 'first';
  const keys = reuseKeys(
    async () => ({ accessKeyId: `${++runs}`, secretAccessKey: '', ...expiration }),
    () => signIn,
  );
  await keys();
  vi.setSystemTime(Date.now() + kept * minutes - 1);
  expect(await keys()).toMatchObject({ accessKeyId: '1' });
  vi.setSystemTime(Date.now() + 1);
  expect(await keys()).toMatchObject({ accessKeyId: '2' });
  // The clock stands still here, so only the changed sign-in can cause the third renewal.
  signIn = 'second';
  expect(await keys()).toMatchObject({ accessKeyId: '3' });
});
