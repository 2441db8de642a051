import { useEffect } from 'react';
import {
  credentialsStore,
  hasExpired,
  regionStore,
  savedAccountsStore,
  showActualSession,
  switchToSavedAccount,
} from '../../connections/index.ts';
import { useToast } from '../../ui/index.ts';
import { whenStoreLoaded } from '../whenStoreLoaded.ts';
import { endBusy } from './busy.ts';

type Push = ReturnType<typeof useToast>['push'];

let begun = false;

/** Signs in as the user was signed in when the program ended, once for each time the window loads. */
export function useAutoSignIn(): void {
  const { push } = useToast();
  useEffect(() => {
    if (begun) return;
    begun = true;
    void signInAgain(push);
  }, [push]);
}

/** Takes up the session that the main process has, or else begins the last one anew. */
export async function signInAgain(push: Push): Promise<void> {
  await Promise.all([whenStoreLoaded(credentialsStore), whenStoreLoaded(savedAccountsStore)]);
  try {
    const { session } = await api.getAwsSessionStatus();
    // There is one already when only the window was loaded again.
    if (session?.authMethod) await showRunningSession();
    else await beginLastSession(push);
  } catch (error) {
    push({ variant: 'error', title: 'Profile Load Error', message: (error as Error).message });
  }
  // Nobody, when the sign-in was refused or there is nothing to sign in with.
  await showActualSession();
  endBusy();
}

async function showRunningSession(): Promise<void> {
  await showActualSession();
  const { buckets, setBuckets } = credentialsStore.getState();
  if (buckets.length > 0) return;
  const reply = await api.refreshBuckets();
  if (reply.success) setBuckets(reply.buckets);
}

async function beginLastSession(push: Push): Promise<void> {
  const account = savedAccountsStore.getState().getActiveAccount();
  if (account && account.authMethod !== 'accessKey') {
    // The stored keys belong to somebody whom the user has left since.
    if (!hasExpired(account)) await switchToSavedAccount(account);
    return;
  }
  const { accessKeyId, hasStoredSecret, region, setBuckets } = credentialsStore.getState();
  if (!accessKeyId || !hasStoredSecret || !region) return;

  const reply = await api.secureStoreActivateCredentials();
  if (reply.success) {
    setBuckets(reply.buckets);
    regionStore.getState().setRegion(region);
    api.resumePendingUploads().catch((error) => {
      console.warn('[App] Failed to resume pending uploads:', error);
    });
  } else {
    push({
      variant: 'error',
      title: 'Reauthentication required',
      message: reply.error || 'Stored AWS credentials are no longer available.',
    });
  }
}
