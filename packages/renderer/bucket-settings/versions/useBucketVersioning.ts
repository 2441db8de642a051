import { hashKey, type QueryKey } from '@tanstack/react-query';
import { type ReadOptions, useRead } from '../../requests/index.ts';

/** The query keys of buckets with a change under way, which reads the status itself until S3 tells the new one. */
export const versioningWritesInFlight = new Set<QueryKey>();

/** Whether a bucket keeps the versions of its objects. */
export function useBucketVersioning(bucketName: string, options?: ReadOptions) {
  return useRead({
    key: ['bucketVersioning', bucketName],
    request: () => api.getBucketVersioning({ bucketName }),
    reason: 'Could not load versioning status',
    staleTime: 0,
    retries: 0,
    refetchOnWindowFocus: ({ queryHash }) =>
      !versioningWritesInFlight.values().some((key) => hashKey(key) === queryHash),
    ...options,
  });
}
