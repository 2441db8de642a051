import { type SignInResult, signInCancelled } from '@corvane/bridge/connections/signIn.ts';
import { useEffect } from 'react';
import {
  credentialsStore,
  hasExpired,
  offlineWait,
  regionStore,
  requestProfileAuthentication,
  type SavedAccount,
  type SwitchResult,
  savedAccountsStore,
  showActualSession,
  signInOrStay,
  signInToSavedAccount,
  untilSessionSettles,
} from '../../connections/index.ts';
import { refreshBucketList } from '../../objects/index.ts';
import { useToast } from '../../ui/index.ts';
import { whenStoreLoaded } from '../../window/index.ts';

type Push = ReturnType<typeof useToast>['push'];

let begun: Promise<void> | undefined;

/** Signs in as the user was signed in when the program ended, once for each time the window loads. */
export function useAutoSignIn(): void {
  const { push } = useToast();
  useEffect(() => {
    begun ??= signInAgain(push);
  }, [push]);
}

/** Settles once the window knows its accounts and who is signed in, and no sign-in runs. */
export async function untilSignedIn(): Promise<void> {
  await Promise.all([whenStoreLoaded(credentialsStore), whenStoreLoaded(savedAccountsStore), begun]);
  await untilSessionSettles();
}

/** Takes up the session that the main process has, or else begins the last one anew. */
export async function signInAgain(push: Push): Promise<void> {
  await Promise.all([whenStoreLoaded(credentialsStore), whenStoreLoaded(savedAccountsStore)]);
  let listed: string[] | undefined;
  try {
    const { session } = await api.getAwsSessionStatus();
    // There is one already when only the window was loaded again.
    if (!session?.authMethod) listed = await beginLastSession(push);
  } catch (error) {
    push({ variant: 'error', title: 'Profile Load Error', message: (error as Error).message });
  }
  // Nobody, when the sign-in was refused or there is nothing to sign in with.
  await showActualSession();
  const { accessKeyId, buckets, setBuckets } = credentialsStore.getState();
  if (!accessKeyId || buckets.length > 0) return;
  // Another list is there already when the user has switched to another account meanwhile.
  if (listed && buckets === credentialsStore.getInitialState().buckets) setBuckets(listed);
  else await refreshBucketList();
}

/** Answers the buckets of the session that has begun, if one has. */
async function beginLastSession(push: Push): Promise<string[] | undefined> {
  const account = savedAccountsStore.getState().getActiveAccount();
  const reply = await signInAsLastTime();
  if (reply?.success) {
    regionStore.getState().setRegion(credentialsStore.getState().region);
    resumeUploads();
    return reply.buckets;
  }
  if (reply?.isOffline && account) {
    push({
      variant: 'warning',
      title: 'No network',
      message: `Corvane signs in to ${account.label} once it is back. ${reply.error}`,
    });
    signInOnceOnline(account.id).catch((error) => {
      console.warn('[App] Failed to sign in once online:', error);
    });
  } else if (reply && reply.error !== signInCancelled)
    push({
      variant: 'error',
      title: 'Reauthentication required',
      message: reply.error || 'Stored AWS credentials are no longer available.',
    });
  return undefined;
}

function resumeUploads(): void {
  api.resumePendingUploads().catch((error) => {
    console.warn('[App] Failed to resume pending uploads:', error);
  });
}

/** Tries to sign in until the network is back, unless the user has signed in meanwhile. */
async function signInOnceOnline(accountId: string): Promise<void> {
  let result: SwitchResult | undefined;
  do {
    await new Promise((resolve) => setTimeout(resolve, offlineWait));
    await untilSessionSettles();
    const { session } = await api.getAwsSessionStatus();
    const account = savedAccountsStore.getState().accounts.find(({ id }) => id === accountId);
    if (session?.authMethod || !account || hasExpired(account)) return;
    result = await signInOrAsk(account);
  } while (result && !result.success && (result.isOffline || result.error === signInCancelled));
  if (result?.success) resumeUploads();
}

/** Undefined when there is nothing to sign in with, and when a sign-in dialog has opened: that says enough. */
async function signInAsLastTime(): Promise<SignInResult<string[] | undefined> | SwitchResult | undefined> {
  const account = savedAccountsStore.getState().getActiveAccount();
  // The stored keys belong to somebody whom the user has left since.
  if (account && account.authMethod !== 'accessKey')
    return hasExpired(account) ? undefined : await signInOrAsk(account);
  const { accessKeyId, hasStoredSecret, region } = credentialsStore.getState();
  if (accessKeyId && hasStoredSecret && region)
    return signInOrStay(() => api.secureStoreActivateCredentials());
  // Without a keyring no keys are stored, but those of a profile stand in the AWS files.
  return account?.profileName ? await signInOrAsk(account) : undefined;
}

/** Undefined when the account's sign-in dialog has opened. */
async function signInOrAsk(account: SavedAccount): Promise<SwitchResult | undefined> {
  const result = await signInToSavedAccount(account);
  if (result.success || result.hasStayed || !result.reauthenticationRequired) return result;
  requestProfileAuthentication(account.authMethod, account);
  return undefined;
}
