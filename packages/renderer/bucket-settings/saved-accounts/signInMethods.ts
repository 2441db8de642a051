import type { AuthMethod } from '../../connections/index.ts';

/** What the ways to sign in are called. */
export const signInMethods: Readonly<Record<AuthMethod, string>> = {
  accessKey: 'Access key',
  sso: 'SSO',
  cli: 'CLI',
};
