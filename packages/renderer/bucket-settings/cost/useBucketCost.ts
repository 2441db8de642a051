import { type ReadOptions, useRead } from '../../requests/index.ts';

/** What a bucket's storage costs in a month, asked at most once an hour, as AWS counts the sizes once a day. */
export function useBucketCost(bucketName: string, { enabled = true }: ReadOptions = {}) {
  return useRead({
    key: ['bucketCost', bucketName],
    request: () => api.getBucketCost({ bucketName }),
    reason: 'Failed to fetch cost',
    retries: 1,
    staleTime: 60 * 60_000,
    enabled,
  });
}
