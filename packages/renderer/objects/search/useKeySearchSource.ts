import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useMetadataTables } from '../../bucket-settings/index.ts';
import { credentialsStore } from '../../connections/index.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { chooseSearchSource, isMetadataTableActive, type SearchRoute } from './chooseSearchSource.ts';
import { type KeySearchOutcome, searchLive } from './searchLive.ts';
import { useMetadataSearch } from './useMetadataSearch.ts';

const tenMinutes = 600_000;

/** What came of the search for a text, and where it looked. */
export interface KeySearch extends KeySearchOutcome, Pick<SearchRoute, 'source'> {
  pattern: string;
}

/** Finds out where a search in the bucket looks, and searches there. Whoever leaves ends the search. */
export function useKeySearchSource(bucketName: string) {
  const [preferLive, setPreferLive] = useState(false);
  const isAws = useStore(credentialsStore, ({ endpointUrl }) => !endpointUrl);
  // Queries may change something, so a read-only profile has none.
  const mayQuery = !useReadOnlyProfileGuard() && isAws;
  const tables = useMetadataTables(bucketName, { enabled: mayQuery, staleTime: tenMinutes });
  // Where they cannot be read, the search lists the bucket.
  const metadata = mayQuery && tables.isSuccess ? tables.data : undefined;
  const route = chooseSearchSource({ metadata, preferLive });
  const searchMetadata = useMetadataSearch(metadata);

  const running = useRef<AbortController>(undefined);
  const { end } = useSteady({ end: () => running.current?.abort(new Error('The search was ended.')) });
  useEffect(() => end, [end]);

  return {
    route,
    isResolving: tables.isLoading,
    /** The user has chosen to do without the index that there is. */
    canUseIndex: preferLive && isMetadataTableActive(metadata),
    setPreferLive,
    /** Ends the search that runs. */
    end,
    /** Ends the search before. */
    async search(pattern: string): Promise<KeySearch> {
      end();
      running.current = new AbortController();
      const { source } = route;
      const find = source === 'live' ? searchLive : searchMetadata;
      return { ...(await find(bucketName, pattern, running.current.signal)), pattern, source };
    },
  };
}
