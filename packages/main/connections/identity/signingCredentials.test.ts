/*
 * Checks how a session's keys are told from placeholders, and which keys sign in the end. Real
 * keys come back untouched; a placeholder or the `cli` mode leads to the provider, whose answer is
 * tested for completeness and expiry before use. The providers here are small functions, so no AWS
 * CLI runs.
 */
import { describe, expect, it } from 'vitest';
import { isCliManagedPlaceholder, resolveSigningCredentials } from './signingCredentials.ts';

const keys = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret' };
/**
 * Its region differs from the one the requests name, which shows below which of the two is used
 * where.
 */
const placeholder = {
  accessKeyId: 'CLI_MANAGED_123456789012',
  secretAccessKey: 'CLI_MANAGED_DO_NOT_USE_DIRECTLY',
  region: 'eu-west-1',
};

// Either field is enough: the last two rows each mix one placeholder with one real value.
it.each([
  [null, false],
  [keys, false],
  [{ ...keys, accessKeyId: placeholder.accessKeyId }, true],
  [{ ...keys, secretAccessKey: placeholder.secretAccessKey }, true],
])('tells whether the AWS CLI keeps the keys of %j', (credentials, expected) => {
  expect(isCliManagedPlaceholder(credentials)).toBe(expected);
});

describe('the keys that sign for a session', () => {
  const region = 'us-east-1';

  it('are its own, or those of the AWS CLI', async () => {
    const current = { ...keys, region: 'eu-west-1' };
    // `toBe`, because the session's own object is returned, not a copy.
    expect(await resolveSigningCredentials({ current, authMode: 'sso', region })).toBe(current);
    const asked: string[] = [];
    const getCliCredentialProvider = (name: string) => {
      asked.push(name);
      return async () => ({ ...keys, sessionToken: '', expiration: new Date(Date.now() + 60_000) });
    };
    // The mode says `accessKey`, yet the placeholder alone sends the request to the provider.
    const signing = {
      current: placeholder,
      authMode: 'accessKey',
      region,
      getCliCredentialProvider,
    } as const;
    // The empty token and the expiry are dropped by `keysOf`. The region is the session's
    // `eu-west-1`, though the provider was asked for `us-east-1`.
    expect(await resolveSigningCredentials(signing)).toEqual({ ...keys, region: 'eu-west-1' });
    expect(asked).toEqual(['us-east-1']);
  });

  // In the first row the date is made when the provider runs; expiry is tested with `<=`, so even
  // the same millisecond counts as expired. The second hands back a placeholder, which must not
  // pass for keys. The third puts the provider's own message in brackets.
  it.each([
    [
      async () => ({ ...keys, expiration: new Date() }),
      'The AWS CLI login session has expired. Reauthenticate this profile and try again.',
    ],
    [
      async () => placeholder,
      'The AWS CLI login session returned incomplete credentials. Reauthenticate this profile and try again.',
    ],
    [
      () => Promise.reject(new Error('no login')),
      "Couldn't resolve credentials from the AWS CLI login session (no login). Reauthenticate this profile and try again.",
    ],
    [
      undefined,
      "Can't sign with the AWS CLI login session: the CLI credential provider is unavailable. Sign in again or use access keys.",
    ],
  ])('are refused when the AWS CLI has none that work', async (provider, message) => {
    const request = { current: placeholder, authMode: 'cli', region } as const;
    // The last row has no provider, and the property is then left out altogether.
    const signing = provider ? { ...request, getCliCredentialProvider: () => provider } : request;
    await expect(resolveSigningCredentials(signing)).rejects.toMatchObject({
      name: 'SigningCredentialsUnavailable',
      code: 'SigningCredentialsUnavailable',
      message,
    });
  });

  it('are missing when nobody is signed in', async () => {
    // The absent session is noticed first, so this gets the code `NotLoggedIn` and not the one for
    // unusable CLI keys.
    await expect(resolveSigningCredentials({ current: null, authMode: null, region })).rejects.toMatchObject({
      code: 'NotLoggedIn',
      message: 'Not logged in.',
    });
  });
});
