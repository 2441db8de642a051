import { useRead } from '../../requests/index.ts';

/** Which web pages may use a bucket from a browser. */
export function useBucketCors(bucketName: string) {
  return useRead({
    key: ['bucketCors', bucketName],
    request: () => api.getBucketCors({ bucketName }),
    reason: 'Could not load CORS rules',
    staleTime: 0,
  });
}
