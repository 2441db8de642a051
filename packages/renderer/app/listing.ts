import type { Api } from '@corvane/bridge/api.ts';

/** What this feature asks of the main process. */
export type AppApi = Pick<Api, 'getAppVersion' | 'refreshBuckets'>;

export type BucketsReply = Awaited<ReturnType<AppApi['refreshBuckets']>>;

/** What is known of the connection's buckets. */
export type Listing =
  | { state: 'loading' }
  | { state: 'disconnected' }
  | { state: 'failed'; reason: string }
  /** `stale` says why the last refresh failed. */
  | { state: 'listed'; buckets: string[]; stale?: string };

/** What is known after a reply: a list once read stays when a refresh fails, but not when the session is gone. */
export function afterReply(before: Listing, reply: BucketsReply, unknownError: string): Listing {
  if (reply.success) return { state: 'listed', buckets: reply.buckets };
  if (reply.error === 'No active AWS session.') return { state: 'disconnected' };
  const reason = reply.error || unknownError;
  return before.state === 'listed' ? { ...before, stale: reason } : { state: 'failed', reason };
}

/** The buckets whose names contain the filter, in any case. */
export function matching(buckets: string[], filter: string): string[] {
  const wanted = filter.trim().toLowerCase();
  return wanted ? buckets.filter((name) => name.toLowerCase().includes(wanted)) : buckets;
}

/** The row a key leads to in a list of `count` rows, or undefined when the key does not move. */
export function step(key: string, row: number, count: number): number | undefined {
  if (count === 0) return undefined;
  switch (key) {
    case 'ArrowDown':
      return Math.min(row + 1, count - 1);
    case 'ArrowUp':
      return Math.max(row - 1, 0);
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    default:
      return undefined;
  }
}
