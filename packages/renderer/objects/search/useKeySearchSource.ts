import { useEffect, useRef, useState } from 'react';
import { useMetadataTables } from '../../bucket-settings/index.ts';
import { useIsAws } from '../../connections/index.ts';
import { useLocalIndexStatus } from '../../hooks/useLocalIndexStatus.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import {
  chooseSearchSource,
  coversBucket,
  isMetadataTableActive,
  type SearchRoute,
} from './chooseSearchSource.ts';
import { type KeySearchOutcome, searchLive } from './searchLive.ts';
import { searchLocalIndex } from './searchLocalIndex.ts';
import { useMetadataSearch } from './useMetadataSearch.ts';

const minute = 60_000;

/** What came of the search for a text, and where it looked. */
export interface KeySearch extends KeySearchOutcome, Pick<SearchRoute, 'source'> {
  pattern: string;
}

const nothing: KeySearchOutcome = { results: [], truncated: false };

/** Finds out where a search in the bucket looks, and searches there. Whoever leaves ends the search. */
export function useKeySearchSource(bucketName: string) {
  const [choice, setChoice] = useState({ preferLive: false, allowStaleIndex: false });
  const [isIndexGone, setIsIndexGone] = useState(false);
  const isAws = useIsAws();
  // Queries may change something, so a read-only profile has none.
  const mayQuery = !useReadOnlyProfileGuard() && isAws;

  // Where these cannot be read, the search does without them.
  const index = useLocalIndexStatus(bucketName, { enabled: isAws, staleTime: minute });
  const localIndex = isAws && index.isSuccess && !isIndexGone ? index.data.status : undefined;
  const isIndexFresh = coversBucket(localIndex) && localIndex.fresh;
  const tables = useMetadataTables(bucketName, {
    // Asking S3 for them costs a request.
    enabled: mayQuery && !index.isLoading && !isIndexFresh,
    staleTime: 10 * minute,
  });
  const metadata = mayQuery && tables.isSuccess ? tables.data : undefined;
  const route = chooseSearchSource({ localIndex, metadata, ...choice });
  const searchMetadata = useMetadataSearch(metadata);

  const running = useRef<AbortController>(undefined);
  const { end } = useSteady({ end: () => running.current?.abort(new Error('The search was ended.')) });
  useEffect(() => end, [end]);

  const find = async (pattern: string, signal: AbortSignal): Promise<KeySearchOutcome> => {
    if (route.source === 'live') return await searchLive(bucketName, pattern, signal);
    if (route.source === 's3-metadata') return await searchMetadata(bucketName, pattern, signal);
    const allowStale = choice.allowStaleIndex;
    const found = await searchLocalIndex({ bucketName, pattern, allowStale });
    // The next source is searched by itself, as soon as it is shown.
    if (!found) setIsIndexGone(true);
    return found ?? nothing;
  };

  return {
    route,
    localIndex,
    isResolving: index.isLoading || tables.isLoading,
    /** The search lists the bucket, although it could do without. */
    canUseIndex: route.source === 'live' && (coversBucket(localIndex) || isMetadataTableActive(metadata)),
    searchLiveInstead: () => setChoice({ preferLive: true, allowStaleIndex: false }),
    useIndex: () => setChoice({ preferLive: false, allowStaleIndex: !isIndexFresh }),
    /** Ends the search that runs. */
    end,
    /** Ends the search before. */
    async search(pattern: string): Promise<KeySearch> {
      end();
      running.current = new AbortController();
      const { source } = route;
      return { ...(await find(pattern, running.current.signal)), pattern, source };
    },
  };
}
