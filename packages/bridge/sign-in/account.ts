import { ask, event, request } from '../declare.ts';

/** The user's account with the makers of the program, which holds no AWS credentials. */
export const accountRequests = {
  getAccountAuthStatus: ask('account-auth:get-status', 'reads'),
  beginAccountLogin: ask('account-auth:begin-login', 'reads'),
  listAccountDevices: ask('account-auth:list-devices', 'reads'),
  /** Takes the device's id. */
  revokeAccountDevice: request<string>('account-auth:revoke-device', 'reads'),
  logoutAccount: ask('account-auth:logout', 'reads'),
};

export const accountEvents = {
  onAccountAuthChanged: event('account-auth:changed'),
};
