import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';
import type { CompatibleProfile, EndpointConfig } from './compatibleEndpoints.ts';

/** How the user signed in. */
export type AuthMode = 'accessKey' | 'sso' | 'cli';

/** Keys to sign in with, to AWS or to a compatible server. */
export interface LoginCredentialsRequest {
  accessKeyId: string;
  secretAccessKey: string;
  sessionToken?: string | undefined;
  /** The Region to sign in to; for a compatible server the one to sign with. */
  regionType: string;
  /** The session's label. */
  profileName?: string | undefined;
  /** The endpoint of a compatible server; AWS unless given. */
  endpointUrl?: string | undefined;
  /** Unless false, a compatible server gets the bucket in the path. */
  forcePathStyle?: boolean | undefined;
}

/** Why a sign-in has failed that the user has cancelled: nobody needs to be told. */
export const signInCancelled = 'The sign-in was cancelled.';

export type SignInResult<Buckets = string[]> =
  | {
      success: true;
      buckets: Buckets;
      compatibleEndpoint?: EndpointConfig;
      compatibleProfile?: CompatibleProfile;
    }
  | (Failure & {
      buckets?: string[];
      /** The keys are not kept here or no longer accepted: only new ones help. */
      reauthenticationRequired?: true;
    });

export type BucketNames = { success: true; buckets: string[] } | Failure;

export interface LogoutResult {
  success: boolean;
  /** The session was cleared; false when something before that failed and it was kept. */
  signedOut: boolean;
  mode: 'account';
  error?: string;
}

/** Signing in with keys, and out again. */
export const keySignInRequests = {
  loginWithCredentials: request<LoginCredentialsRequest, SignInResult>('loginWithCredentials', 'reads'),
  refreshBuckets: ask<BucketNames>('refreshBuckets', 'reads'),
  /** Ends every sign-in that has not succeeded yet, of whatever kind. The session stays as it is. */
  cancelSignIn: ask<Done>('cancelSignIn', 'reads'),
  logoutSession: ask<LogoutResult>('session:logout', 'reads'),
};
