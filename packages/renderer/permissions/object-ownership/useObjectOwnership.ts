import { useChange, useRead } from '../../requests/index.ts';

/** To whom new objects of a bucket belong, and so whether its ACLs have an effect. */
export function useObjectOwnership(bucketName: string) {
  return useRead({
    key: ['bucketOwnership', bucketName],
    request: () => api.getBucketOwnershipControls({ bucketName }),
    reason: 'Unable to read Object Ownership.',
    staleTime: 0,
    retries: 0,
  });
}

/** Lets the ACLs of a bucket have an effect again. */
export function useEnableBucketAcls() {
  return useChange({
    request: (change: Parameters<typeof api.enableBucketAcls>[0]) => api.enableBucketAcls(change),
    reason: 'Unable to enable ACLs.',
    touches: ({ bucketName }) => [
      ['bucketOwnership', bucketName],
      ['bucketAcl', bucketName],
    ],
  });
}
