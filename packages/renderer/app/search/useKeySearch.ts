import type { FoundObject, SkippedBucket } from '@corvane/bridge/objects/bucketSearch.ts';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { messageOf } from '../../messageOf.ts';

/** What is known of the last search. */
export type KeySearch =
  | { state: 'none' }
  | { state: 'searching' }
  | { state: 'failed'; reason: string }
  | { state: 'done'; pattern: string; results: FoundObject[]; skippedBuckets: SkippedBucket[] };

const typingPause = 300;
const maxResultsPerBucket = 50;

/** Searches all buckets for the query a moment after it was typed. `searchNow` does so at once, and again. */
export function useKeySearch(query: string): [search: KeySearch, searchNow: () => void] {
  const [search, setSearch] = useState<KeySearch>({ state: 'none' });
  const latest = useRef<{ pattern: string }>(undefined);

  const start = async (pattern: string) => {
    const started = { pattern };
    latest.current = started;
    setSearch({ state: 'searching' });
    const outcome = await findKeys(pattern);
    // A late reply must not take the place of a newer search.
    if (latest.current === started) setSearch(outcome);
  };

  const startUnlessSearched = useEffectEvent((pattern: string) => {
    if (latest.current?.pattern !== pattern) start(pattern);
  });
  const pattern = query.trim();
  useEffect(() => {
    if (!pattern) return;
    const timer = setTimeout(startUnlessSearched, typingPause, pattern);
    return () => clearTimeout(timer);
  }, [pattern]);

  return [search, () => pattern && start(pattern)];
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
