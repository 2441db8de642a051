import { ask, request } from '../declare.ts';

/** Signing in through IAM Identity Center. */
export const identityCenterRequests = {
  startSSOAuth: request('auth/sso/start', 'reads'),
  pollSSOToken: request('auth/sso/poll', 'reads'),
  cancelSSOAuth: request('auth/sso/cancel', 'reads'),
  refreshSSOToken: ask('auth/sso/refresh', 'reads'),
  listSSOAccounts: ask('auth/sso/listAccounts', 'reads'),
  listSSORoles: request('auth/sso/listRoles', 'reads'),
  resolveSSOCredentials: request('auth/sso/resolveCredentials', 'reads'),
  checkSSOStatus: ask('auth/sso/status', 'reads'),
  logoutSSO: ask('auth/sso/logout', 'reads'),
  getAwsSessionStatus: ask('auth/session/status', 'reads'),
};
