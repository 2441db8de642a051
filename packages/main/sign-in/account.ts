import type { AccountAuthStatus } from '@corvane/bridge/sign-in/account.ts';

/** No build has an account service yet. */
export function getAccountAuthStatus(): AccountAuthStatus {
  return { available: false, authenticated: false };
}
