import type { AwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { usesAwsProfile } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { signInOrStay } from './actualSession.ts';
import { type SwitchResult, showAccount } from './switchToSavedAccount.ts';

/**
 * Signs in with the keys that a profile has in the user's AWS files, and keeps it as a saved account. When that
 * fails, the user stays signed in as before.
 */
export async function switchToAwsProfile({
  profileName,
  region = 'us-east-1',
}: Pick<AwsProfile, 'profileName' | 'region'>): Promise<SwitchResult> {
  const reply = await signInOrStay(() => api.loginWithAwsProfile({ profileName, region }));
  if (!reply.success) return { success: false, error: reply.error };

  const account = { label: profileName, profileName, authMethod: 'accessKey', region } as const;
  const { accounts, addAccount } = savedAccountsStore.getState();
  const id = accounts.find((one) => usesAwsProfile(one, profileName))?.id ?? addAccount(account);
  credentialsStore.getState().setManagedSession({ credentialType: 'accessKey', region });
  showAccount({ ...account, id }, reply.buckets);
  return { success: true, buckets: reply.buckets };
}
