import { ask, event, request } from '../declare.ts';

/** How the user's account with the makers of the program stands. */
export interface AccountAuthStatus {
  /** Whether this build has an account service to sign in to. */
  available: boolean;
  authenticated: boolean;
  email?: string;
}

/** The user's account with the makers of the program, which holds no AWS credentials. */
export const accountRequests = {
  getAccountAuthStatus: ask<AccountAuthStatus>('account-auth:get-status', 'reads'),
  /** Nobody can sign in to the account, so this is refused, and so are the two for its devices. */
  beginAccountLogin: ask<never>('account-auth:begin-login', 'reads'),
  listAccountDevices: ask<never>('account-auth:list-devices', 'reads'),
  /** Takes the device's id. */
  revokeAccountDevice: request<string, never>('account-auth:revoke-device', 'reads'),
  logoutAccount: ask<AccountAuthStatus>('account-auth:logout', 'reads'),
};

export const accountEvents = {
  onAccountAuthChanged: event<AccountAuthStatus>('account-auth:changed'),
};
