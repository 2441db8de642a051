import type { NewBucketOptions } from '@corvane/bridge/objects/createBucket.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useChange } from '../../requests/index.ts';
import { forgetBucket } from '../bucket-list/forgetBucket.ts';
import { listingsOf } from '../listing/cachedListings.ts';

interface NewBucket {
  bucketName: string;
  /** Empty on a server that has none. */
  region: string;
  s3Options: NewBucketOptions;
}

/** Makes a bucket. The reply of a `RequestFailure` tells whether there is one all the same. */
export function useCreateBucket() {
  const queryClient = useQueryClient();
  return useChange({
    request(bucket: NewBucket) {
      // There may have been another one of that name, which was deleted elsewhere.
      forgetBucket(queryClient, bucket.bucketName);
      return api.createBucket(bucket);
    },
    reason: ({ error, code }) => `${error || 'Unknown error'}${code ? ` (Code: ${code})` : ''}`,
    touches: ({ bucketName }) => listingsOf(bucketName),
  });
}
