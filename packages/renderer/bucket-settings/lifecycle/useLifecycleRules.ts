import { useRead } from '../../requests/index.ts';

/** What happens to a bucket's objects as they grow old. */
export function useLifecycleRules(bucketName: string) {
  return useRead({
    key: ['lifecycleRules', bucketName],
    request: () => api.getBucketLifecycleConfiguration({ bucketName }),
    reason: 'Could not load lifecycle rules',
    staleTime: 0,
  });
}
