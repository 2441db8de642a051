import { hashKey, type QueryKey } from '@tanstack/react-query';
import { useRead } from '../../requests/index.ts';

/** The keys of the readings that a change is under way for. S3 may tell the old status for a while. */
export const versioningWritesInFlight = new Set<QueryKey>();

/** Whether a bucket keeps the versions of its objects. */
export function useBucketVersioning(bucketName: string) {
  return useRead({
    key: ['bucketVersioning', bucketName],
    request: () => api.getBucketVersioning({ bucketName }),
    reason: 'Could not load versioning status',
    staleTime: 0,
    retries: 0,
    refetchOnWindowFocus: ({ queryHash }) =>
      !versioningWritesInFlight.values().some((key) => hashKey(key) === queryHash),
  });
}
