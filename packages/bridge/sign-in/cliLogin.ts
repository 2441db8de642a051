import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';

/** Which login is meant: each profile name has its own, and no name stands for that of earlier versions. */
interface CliProfile {
  profileName?: string | undefined;
}

interface CliLoginTarget extends CliProfile {
  region: string;
}

type CliLoginStatus =
  /** While `pending`, the user has not finished in the browser. */
  { success: true; authenticated: boolean; pending?: true } | (Failure & { authenticated: false });

export interface CliSignIn {
  success: true;
  session: { credentialType: 'cli'; region: string; profileName: string };
  /** The buckets' names; none when the identity may not list them. */
  buckets: string[];
  /** In milliseconds. */
  expiresAt?: number;
  accountId: string;
  userId: string;
  arn: string;
}

export interface CliSignInRefusal extends Failure {
  /** The profile's login now belongs to somebody else. */
  code?: 'CliIdentityChanged';
  reauthenticationRequired?: true;
}

/** Signing in through the browser with the AWS CLI. */
export const cliLoginRequests = {
  checkCLIVersion: ask<{ success: true; version: string } | Failure>('auth/cli/checkVersion', 'reads'),
  /** Answers as soon as the address to sign in at is known. */
  startCLILogin: request<CliLoginTarget, { success: true; url?: string } | Failure>(
    'auth/cli/startLogin',
    'reads',
  ),
  checkCLILoginStatus: request<CliProfile, CliLoginStatus>('auth/cli/status', 'reads'),
  /** Makes the login the session. */
  getCLICredentials: request<CliLoginTarget, CliSignIn | CliSignInRefusal>(
    'auth/cli/getCredentials',
    'reads',
  ),
  logoutCLI: ask<Done>('auth/cli/logout', 'reads'),
};
