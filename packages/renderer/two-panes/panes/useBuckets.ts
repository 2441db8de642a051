import { useRead } from '../../requests/index.ts';

export type Buckets = ReturnType<typeof useBuckets>;

/** The names of the buckets that the panes can show, read once for both. */
export function useBuckets() {
  return useRead({
    key: ['twoPaneBuckets'],
    request: () => api.tier4ListAllBuckets(),
    isGlobal: true,
    retries: 0,
    staleTime: 0,
    gcTime: 0,
    select: ({ buckets }) => buckets.map(({ name }) => name),
  });
}
