import { createStore } from 'zustand';
import { credentialsStore } from '../../connections/index.ts';

interface BucketListState {
  isRefreshing: boolean;
  /** Why the last refresh failed, and which list it was to replace. */
  failure: { reason: string; buckets: string[] } | undefined;
}

/** What happens to the connection's list of buckets; the list itself is in `credentialsStore`. */
export const bucketListStore = createStore<BucketListState>()(() => ({
  isRefreshing: false,
  failure: undefined,
}));

/** Reads the connection's buckets again. Answers why that failed, if it did; the list stays as it was then. */
export async function refreshBucketList(): Promise<string | undefined> {
  const { buckets, setBuckets } = credentialsStore.getState();
  bucketListStore.setState({ isRefreshing: true });
  const reply = await api
    .refreshBuckets()
    .catch((error: Error) => ({ success: false as const, error: error.message }));
  const reason = reply.success ? undefined : reply.error || 'Unknown error';
  bucketListStore.setState({ isRefreshing: false, failure: reason ? { reason, buckets } : undefined });

  // Someone signed in meanwhile and brought another list: this reply is of the connection before.
  if (credentialsStore.getState().buckets !== buckets) return undefined;
  if (reply.success) setBuckets(reply.buckets);
  return reason;
}
