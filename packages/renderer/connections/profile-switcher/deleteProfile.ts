import type { AwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { showActualSession, signOut } from '../session/actualSession.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { type SsoProfile, ssoProfilesStore } from '../stores/ssoProfilesStore.ts';

/** What the user wants to delete: a profile of IAM Identity Center, or one of the AWS files. */
export type Deletable = { sso: SsoProfile } | { accessKey: AwsProfile };

/** Whether the session is the profile's, and ends with it. */
export function isOfSession(profile: Deletable): boolean {
  const { currentMethod } = authMethodStore.getState();
  if ('sso' in profile)
    return currentMethod === 'sso' && ssoProfilesStore.getState().activeProfileId === profile.sso.id;
  const { profileName, endpointUrl } = credentialsStore.getState();
  return currentMethod === 'accessKey' && !endpointUrl && profileName === profile.accessKey.profileName;
}

/** Deletes a profile of IAM Identity Center, and signs out first when it is the session's. */
export async function deleteSsoProfile(sso: SsoProfile): Promise<void> {
  if (isOfSession({ sso })) await signOut();
  ssoProfilesStore.getState().removeProfile(sso.id);
}

/**
 * Deletes a profile from the user's AWS files, with the saved accounts that got their keys from it. Answers why those
 * could not be forgotten for good, if so.
 */
export async function deleteAwsProfile({ profileName }: AwsProfile): Promise<string | undefined> {
  await answerOf(api.deleteAwsProfile({ profileName }));
  let warning: string | undefined;
  try {
    await savedAccountsStore.getState().removeAccessKeyProfile(profileName);
  } catch (error) {
    warning = messageOf(error, String(error));
  }
  // The main process has signed out when the session was the profile's.
  await showActualSession();
  return warning;
}
