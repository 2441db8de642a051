import type { BucketNames } from '@corvane/bridge/connections/signIn.ts';
import { createStore, useStore } from 'zustand';
import { credentialsStore, offlineWait, untilSessionSettles } from '../../connections/index.ts';

interface BucketListState {
  /** The list that is being read again. After a switch that is not the connection's any more. */
  refreshed: string[] | undefined;
  /** Why the last refresh failed, and which list it was to replace. */
  failure: { reason: string; isOffline: boolean; buckets: string[] } | undefined;
}

/** What happens to the connection's list of buckets; the list itself is in `credentialsStore`. */
export const bucketListStore = createStore<BucketListState>()(() => ({
  refreshed: undefined,
  failure: undefined,
}));

/** Whether the connection's buckets are being read again. */
export function useRefreshing(): boolean {
  const buckets = useStore(credentialsStore, (state) => state.buckets);
  return useStore(bucketListStore, ({ refreshed }) => refreshed === buckets);
}

let refreshes = 0;
let latest: Promise<string | undefined>;

/**
 * Reads the connection's buckets again. Answers why that failed, if it did; the list stays as it was then. Of several
 * refreshes at once the one that began last counts, whichever answers first: only that knows of the latest change.
 */
export function refreshBucketList(): Promise<string | undefined> {
  refreshes += 1;
  latest = refresh(refreshes);
  return latest;
}

async function refresh(turn: number): Promise<string | undefined> {
  // Before the session settles, these would be the buckets of somebody whom the window does not show yet.
  await untilSessionSettles();
  const { buckets, setBuckets } = credentialsStore.getState();
  bucketListStore.setState({ refreshed: buckets });
  const reply = await api
    .refreshBuckets()
    .catch((error: Error): BucketNames => ({ success: false, error: error.message }));
  if (turn !== refreshes) return latest;
  const reason = reply.success ? undefined : reply.error || 'Unknown error';
  const isOffline = !reply.success && reply.isOffline === true;
  const failure = reason ? { reason, isOffline, buckets } : undefined;
  bucketListStore.setState({ refreshed: undefined, failure });

  // Someone signed in meanwhile and brought another list: this reply is of the connection before.
  if (credentialsStore.getState().buckets !== buckets) return undefined;
  if (reply.success) setBuckets(reply.buckets);
  else if (isOffline)
    setTimeout(() => {
      const isLatest = bucketListStore.getState().failure === failure;
      if (isLatest && credentialsStore.getState().buckets === buckets) void refreshBucketList();
    }, offlineWait);
  return reason;
}
