import { useRead } from '../../requests/index.ts';

/** Whether a bucket keeps the versions of its objects. */
export function useBucketVersioning(bucketName: string) {
  return useRead({
    key: ['bucketVersioning', bucketName],
    request: () => api.getBucketVersioning({ bucketName }),
    reason: 'Could not load versioning status',
    staleTime: 0,
    retries: 0,
  });
}
