import type { PrivateIndexPlanSummary } from '@corvane/bridge/local-index/privateSearch.ts';
import type { Answer } from '../../answers/answerOf.ts';
import { useEffectiveRegion } from '../../connections/index.ts';
import { countRun, useChange, useRead } from '../../requests/index.ts';

export const mostResults = 100;

/** What counts the files of a bucket while they are indexed. */
export const indexingOf = (bucketName: string) => `indexing of ${bucketName}`;

/** How much of a bucket is indexed. */
export type PrivateIndex = Answer<Awaited<ReturnType<typeof api.privateSearchStats>>>;

/** What depends on the index of a bucket. */
const keyOf = (bucketName: string) => ['privateSearch', bucketName];

/** How many texts of a bucket the user has indexed. */
export function usePrivateIndex(bucketName: string) {
  return useRead({
    key: keyOf(bucketName),
    request: () => api.privateSearchStats({ bucket: bucketName }),
    reason: 'The index could not be read',
    staleTime: 0,
  });
}

/** The texts that have all words of a query. What was looked for is forgotten with the screen. */
export function useWordSearch(bucketName: string, query: string) {
  return useRead({
    key: [...keyOf(bucketName), query],
    request: () => api.privateSearchSearch({ bucket: bucketName, query, limit: mostResults }),
    reason: 'Search failed',
    enabled: query.trim() !== '',
    staleTime: 0,
    gcTime: 0,
  });
}

/** Indexes a folder in two steps, each after its review, and forgets the index of its bucket. */
export function usePrivateIndexChanges(bucketName: string, prefix: string) {
  const region = useEffectiveRegion();
  const operation = 's3-private-index';
  const resource = `s3://${bucketName}/${prefix}`;
  const touches = () => [keyOf(bucketName)];
  return {
    plan: useChange({
      request: () => api.privateSearchPlan({ region, bucket: bucketName, prefix }),
      reason: 'The folder could not be listed',
      name: 'Indexing',
      review: () => ({
        operation,
        region,
        resource,
        usage: { requestCount: 100, bytes: 0 },
        details: ['Lists up to 100,000 objects. Nothing is read of them yet.'],
      }),
    }),
    build: useChange({
      request: ({ id: planId, objectCount }: PrivateIndexPlanSummary) =>
        countRun(indexingOf(bucketName), objectCount, (runId) =>
          api.privateSearchBuild({ planId, confirm: true, runId }),
        ),
      reason: 'The folder could not be indexed',
      touches,
      name: 'Indexing',
      review: ({ objectCount, totalBytes }) => ({
        operation,
        region,
        resource,
        usage: { objectCount, bytes: totalBytes },
        details: ['Reads each of these text files once.'],
      }),
    }),
    clear: useChange({
      request: () => api.privateSearchClear({ bucket: bucketName, confirm: true }),
      reason: 'The index could not be cleared',
      touches,
    }),
  };
}
