import { ask, request } from '../declare.ts';
import type { Failure } from '../failure.ts';
import type { SignInResult } from './signIn.ts';

/** A profile of the user's AWS files that has access keys of its own. */
export interface AwsProfile {
  profileName: string;
  hasCredentials: true;
  region?: string;
}

export interface NewAwsProfile {
  profileName: string;
  accessKey: string;
  secretKey: string;
  region: string;
  sessionToken?: string | undefined;
}

interface CodedFailure extends Failure {
  code?: string;
}

/** The profiles in the AWS files that the user shares with the AWS CLI. */
export const awsProfileRequests = {
  createAwsProfile: request<NewAwsProfile, { success: true } | CodedFailure>('createAwsProfile', 'reads'),
  fetchAwsProfiles: ask<{ success: true; profiles: AwsProfile[] } | CodedFailure>(
    'fetchAwsProfiles',
    'reads',
  ),
  loginWithAwsProfile: request<{ profileName: string; region?: string | undefined }, SignInResult>(
    'loginWithAwsProfile',
    'reads',
  ),
  deleteAwsProfile: request<{ profileName: string }, { success: true; deactivated: boolean } | CodedFailure>(
    'deleteAwsProfile',
    'reads',
  ),
};
