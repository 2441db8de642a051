import { useSyncExternalStore } from 'react';
import { useStore } from 'zustand';
import { authMethodStore, credentialsStore } from '../../connections/index.ts';
import { bucketListStore, useRefreshing } from './bucketListStore.ts';

/** What there is to show of the connection's buckets. */
export type BucketList =
  | { state: 'listed'; buckets: string[] }
  | { state: 'loading' | 'signed-out' | 'empty' }
  | { state: 'failed'; reason: string; isOffline: boolean };

/** The connection's buckets, or why there are none. */
export function useBucketList(): BucketList {
  const { buckets, accessKeyId, hasStoredSecret } = useStore(credentialsStore);
  const wasSignedIn = useStore(authMethodStore, (state) => state.currentMethod !== null);
  const isRefreshing = useRefreshing();
  const failure = useStore(bucketListStore, (state) => state.failure);
  const { onFinishHydration, hasHydrated } = credentialsStore.persist;
  const isKnown = useSyncExternalStore(onFinishHydration, hasHydrated);

  if (buckets.length > 0) return { state: 'listed', buckets };
  // The failure stays while the list is tried again, which happens every few seconds without a network.
  if (accessKeyId && failure?.buckets === buckets) {
    const { reason, isOffline } = failure;
    return { state: 'failed', reason, isOffline };
  }
  if (isRefreshing || !isKnown) return { state: 'loading' };
  // No list has come yet: it does with the sign-in that runs at the start.
  const isFirst = buckets === credentialsStore.getInitialState().buckets;
  if (isFirst && (wasSignedIn || (accessKeyId && hasStoredSecret))) return { state: 'loading' };
  return { state: isFirst || !accessKeyId ? 'signed-out' : 'empty' };
}
