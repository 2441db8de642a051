import { useRead } from '../../requests/index.ts';

/** Who may do what by a bucket's access control list. */
export function useGetBucketAcl(bucketName: string) {
  return useRead({
    key: ['bucketAcl', bucketName],
    request: () => api.getBucketAcl({ bucketName }),
    reason: 'Failed to get bucket ACL.',
    staleTime: 0,
    retries: 1,
  });
}
