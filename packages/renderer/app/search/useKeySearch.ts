import type { FoundObject, SkippedBucket } from '@corvane/bridge/objects/bucketSearch.ts';
import { useEffect } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useTypedSearch } from '../../window/index.ts';

/** What is known of the last search. */
export type KeySearch =
  | { state: 'none' }
  | { state: 'searching' }
  | { state: 'failed'; reason: string }
  | {
      state: 'done';
      pattern: string;
      results: FoundObject[];
      skippedBuckets: SkippedBucket[];
      /** There are more results than one search may find. */
      isCutShort: boolean;
    };

const none: KeySearch = { state: 'none' };
const searching: KeySearch = { state: 'searching' };
export const maxResultsPerBucket = 50;

/**
 * Searches all buckets for the query a moment after it was typed, until the search is closed. `searchNow` does so at once, and
 * again.
 */
export function useKeySearch(query: string): [search: KeySearch, searchNow: () => void] {
  const { found = none, isSearching, searchNow } = useTypedSearch(query, findKeys);
  // Otherwise it would go on through all buckets, and AWS bills each page. It needs no answer.
  useEffect(() => () => void api.tier4EndSearch().catch(() => {}), []);
  return [isSearching ? searching : found, searchNow];
}

async function findKeys(pattern: string): Promise<KeySearch> {
  try {
    const request = api.tier4SearchAcrossBuckets({ pattern, maxResultsPerBucket });
    const { results, skippedBuckets, globalLimitReached: isCutShort } = await answerOf(request);
    return { state: 'done', pattern, results, skippedBuckets, isCutShort };
  } catch (error) {
    return { state: 'failed', reason: messageOf(error, 'Search failed') };
  }
}
