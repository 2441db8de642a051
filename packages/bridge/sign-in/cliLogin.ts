import { ask, request } from '../declare.ts';

/** Signing in through the browser with the AWS CLI. */
export const cliLoginRequests = {
  checkCLIVersion: ask('auth/cli/checkVersion', 'reads'),
  startCLILogin: request('auth/cli/startLogin', 'reads'),
  checkCLILoginStatus: request('auth/cli/status', 'reads'),
  getCLICredentials: request('auth/cli/getCredentials', 'reads'),
  logoutCLI: ask('auth/cli/logout', 'reads'),
};
