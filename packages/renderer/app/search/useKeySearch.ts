import type { FoundObject, SkippedBucket } from '@corvane/bridge/objects/bucketSearch.ts';
import { answerOf } from '../../answerOf.ts';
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
  try {
    const request = api.tier4SearchAcrossBuckets({ pattern, maxResultsPerBucket });
    const { results, skippedBuckets } = await answerOf(request);
    return { state: 'done', pattern, results, skippedBuckets };
  } catch (error) {
    return { state: 'failed', reason: messageOf(error, 'Search failed') };
  }
}
