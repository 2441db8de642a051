import { useRead } from '../../requests/index.ts';

const minute = 60_000;

/** Counts the objects of a bucket by storage class once `refetch` is called: each time costs listing requests. */
export function useBucketStorageAnalysis(bucketName: string) {
  return useRead({
    key: ['bucketStorageAnalysis', bucketName],
    request: () => api.getBucketStorageAnalysis({ bucketName }),
    reason: 'Storage analysis failed. Try again.',
    isGlobal: true,
    retries: 0,
    staleTime: 10 * minute,
    enabled: false,
  });
}
