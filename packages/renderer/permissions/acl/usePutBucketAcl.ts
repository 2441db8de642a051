import { useChange } from '../../requests/index.ts';

/** Gives a bucket another access control list in place of the one that the user has seen. */
export function usePutBucketAcl() {
  return useChange({
    request: (change: Parameters<typeof api.putBucketAcl>[0]) => api.putBucketAcl(change),
    reason: ({ error, code = 'Unknown' }) => error || `Failed to update bucket ACL. Code: ${code}`,
    touches: ({ bucketName }) => [['bucketAcl', bucketName]],
  });
}
