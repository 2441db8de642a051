/*
 * Runs a search with a vector and keeps its latest outcome, either the vectors found or the
 * problem. The call passes through the cost review of useChange, and useSingleFlight supplies the
 * pending state.
 */
import type { StoredVector, VectorQuery } from '@corvane/bridge/workbench/vectors.ts';
import { useState } from 'react';
import { ReviewDeclined, useChange, useSingleFlight } from '../../../requests/index.ts';

export interface Found {
  vectors: (StoredVector & { distance?: number | undefined })[];
  distanceMetric: string;
}

/** Searches an index, once the user has accepted what that costs. */
export function useVectorQuery() {
  const [outcome, setOutcome] = useState<Found | { problem: unknown }>();
  const query = useChange({
    request: (input: VectorQuery) => api.zavuVectorsQuery(input),
    name: 'Search',
    // The usage is one request, whatever the input holds.
    review: ({ region, bucketName, indexName }) => ({
      operation: 's3-vector-raw-query',
      region,
      resource: `${bucketName}/${indexName}`,
      usage: { requestCount: 1 },
    }),
  });
  const { run: search, isPending: isSearching } = useSingleFlight(async (input: VectorQuery) => {
    try {
      setOutcome(await query(input));
    } catch (problem) {
      // A declined review is no failure, so the earlier outcome stays; other errors take its
      // place.
      if (!(problem instanceof ReviewDeclined)) setOutcome({ problem });
    }
  });
  return { outcome, search, isSearching };
}
