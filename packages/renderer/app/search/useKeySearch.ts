import type { FoundObject, SkippedBucket } from '@corvane/bridge/objects/bucketSearch.ts';
import { messageOf } from '../../messageOf.ts';
import { useTypedSearch } from '../../window/index.ts';

/** What is known of the last search. */
export type KeySearch =
  | { state: 'none' }
  | { state: 'searching' }
  | { state: 'failed'; reason: string }
  | { state: 'done'; pattern: string; results: FoundObject[]; skippedBuckets: SkippedBucket[] };

const none: KeySearch = { state: 'none' };
const searching: KeySearch = { state: 'searching' };
const maxResultsPerBucket = 50;

/** Searches all buckets for the query a moment after it was typed. `searchNow` does so at once, and again. */
export function useKeySearch(query: string): [search: KeySearch, searchNow: () => void] {
  const { found = none, isSearching, searchNow } = useTypedSearch(query, findKeys);
  return [isSearching ? searching : found, searchNow];
}

async function findKeys(pattern: string): Promise<KeySearch> {
  const failed = (reason: string): KeySearch => ({ state: 'failed', reason: reason || 'Search failed' });
  try {
    const reply = await api.tier4SearchAcrossBuckets({ pattern, maxResultsPerBucket });
    if (!reply.success) return failed(reply.error);
    const { results, skippedBuckets } = reply;
    return { state: 'done', pattern, results, skippedBuckets };
  } catch (error) {
    return failed(messageOf(error, ''));
  }
}
