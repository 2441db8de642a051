/*
 * Signs in with a profile of the AWS files and shows the result under a saved account, which is
 * added if none uses that profile yet. The sign-in is handed to changeAccount as a callback,
 * together with the account it leads to. The stores change only after the main process has
 * accepted the profile.
 */
import type { AwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { usesAwsProfile } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { changeAccount } from './accountSwitch.ts';
import { signInOrStay } from './actualSession.ts';
import { type SwitchResult, showAccount } from './switchToSavedAccount.ts';

type Profile = Pick<AwsProfile, 'profileName' | 'region'>;

/** Switches to the account whose keys are in a profile of the user's AWS files, and keeps it as a saved account. */
export async function switchToAwsProfile(profile: Profile): Promise<SwitchResult> {
  const { profileName: label } = profile;
  // Undefined for a profile that has no saved account yet.
  const id = savedAccountsStore.getState().accounts.find((one) => usesAwsProfile(one, label))?.id;
  return await changeAccount({ id, label }, () => signInWithProfile(profile));
}

async function signInWithProfile({ profileName, region = 'us-east-1' }: Profile): Promise<SwitchResult> {
  const reply = await signInOrStay(() => api.loginWithAwsProfile({ profileName, region }));
  if (!reply.success) return { success: false, error: reply.error };

  const account = { label: profileName, profileName, authMethod: 'accessKey', region } as const;
  const { accounts, addAccount } = savedAccountsStore.getState();
  // Looked up after the sign-in, so a refused profile adds no account. One that is found keeps its
  // saved region, even if this session uses another.
  const id = accounts.find((one) => usesAwsProfile(one, profileName))?.id ?? addAccount(account);
  credentialsStore.getState().setManagedSession({ credentialType: 'accessKey', region });
  showAccount({ ...account, id }, reply.buckets);
  return { success: true, buckets: reply.buckets };
}
