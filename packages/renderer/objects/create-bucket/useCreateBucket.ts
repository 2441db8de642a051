import type { NewBucketOptions } from '@corvane/bridge/objects/createBucket.ts';
import { useChange } from '../../requests/index.ts';
import { listingsOf } from '../listing/cachedListings.ts';

interface NewBucket {
  bucketName: string;
  /** Empty on a server that has none. */
  region: string;
  s3Options: NewBucketOptions;
}

/** Makes a bucket. The reply of a `RequestFailure` tells whether there is one all the same. */
export function useCreateBucket() {
  return useChange({
    request: (bucket: NewBucket) => api.createBucket(bucket),
    reason: ({ error, code }) => `${error || 'Unknown error'}${code ? ` (Code: ${code})` : ''}`,
    // There may have been another one of that name.
    touches: ({ bucketName }) => listingsOf(bucketName),
  });
}
