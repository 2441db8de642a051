/*
 * Reads a bucket's policy under the same key that `bucketPolicyChanges.ts` names in `touches` for
 * its changes.
 */
import { useRead } from '../../requests/index.ts';

/** The text of a bucket's policy. */
export function useGetBucketPolicy(bucketName: string) {
  return useRead({
    key: ['bucketPolicy', bucketName],
    request: () => api.getBucketPolicy({ bucketName }),
    reason: 'Failed to get bucket policy.',
    staleTime: 0,
    retries: 1,
  });
}
