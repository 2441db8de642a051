/*
 * Runs a search by text or by vector and keeps its latest outcome, either the vectors found or the
 * problem. The presence of a text key selects both the request and the costs under review, so the
 * two tests must stay alike.
 */
import type { FoundVectors, TextQuery, VectorQuery } from '@corvane/bridge/workbench/vectors.ts';
import { useState } from 'react';
import { ReviewDeclined, useChange, useSingleFlight } from '../../../../requests/index.ts';

/** Searches an index, once the user has accepted what that costs. */
export function useVectorQuery() {
  const [outcome, setOutcome] = useState<FoundVectors | { problem: unknown }>();
  const query = useChange({
    request: (input: VectorQuery | TextQuery) =>
      'text' in input ? api.zavuVectorsQueryText(input) : api.zavuVectorsQuery(input),
    name: 'Search',
    // A question of 40 characters is reviewed as textCharacters 40, a vector as one request
    // whatever its length.
    review: (input) => {
      const place = { region: input.region, resource: `${input.bucketName}/${input.indexName}` };
      return 'text' in input
        ? { operation: 's3-vector-query', ...place, usage: { textCharacters: input.text.length } }
        : { operation: 's3-vector-raw-query', ...place, usage: { requestCount: 1 } };
    },
  });
  const { run: search, isPending: isSearching } = useSingleFlight(async (input: VectorQuery | TextQuery) => {
    try {
      setOutcome(await query(input));
    } catch (problem) {
      // Declining the review leaves the previous outcome on show; any other failure replaces it.
      if (!(problem instanceof ReviewDeclined)) setOutcome({ problem });
    }
  });
  return { outcome, search, isSearching };
}
