/*
 * Connects the bridge's requests about AWS profiles to the functions that do the work, all on the
 * one `folder` from the dependencies. Signing in reads the keys from the files and hands them to
 * the `loginWithCredentials` that the caller supplies.
 */
import { awsProfileRequests } from '@corvane/bridge/connections/awsProfiles.ts';
import type { LoginCredentialsRequest, SignInResult } from '@corvane/bridge/connections/signIn.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandlers } from '../../requests/bridge.ts';
import { fetchAwsProfiles, loginWithAwsProfile } from './accessKeyProfiles.ts';
import { createAwsProfile } from './createProfile.ts';
import { deleteAwsProfileSafely, type ProfileDeletion } from './deleteProfile.ts';

export interface AwsProfileDependencies extends ProfileDeletion {
  /** The sign-in with access keys. */
  loginWithCredentials(request: LoginCredentialsRequest): Promise<SignInResult>;
}

/** Answers the requests about the profiles in the AWS files that the user shares with the AWS CLI. */
export function registerAwsProfiles(requests: RequestRegistry, deps: AwsProfileDependencies): void {
  const { folder } = deps;
  registerHandlers(
    requests,
    awsProfileRequests,
  )({
    createAwsProfile: (profile) => createAwsProfile(folder, profile),
    fetchAwsProfiles: () => fetchAwsProfiles(folder),
    loginWithAwsProfile: (request) =>
      loginWithAwsProfile(folder, request, (keys) => deps.loginWithCredentials(keys)),
    // Deleting takes all of `deps` rather than just the folder, since it also has to deal with
    // accounts, transfers, syncs and the session.
    deleteAwsProfile: ({ profileName }) => deleteAwsProfileSafely(profileName, deps),
  });
}
