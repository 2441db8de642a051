/*
 * Asks for one bucket's Region through `useRead`, keyed by bucket name, with the caller's options
 * applied last.
 */
import { type ReadOptions, useRead } from '../requests/index.ts';

/** Where a bucket is. */
export function useBucketRegion(bucketName: string, options?: ReadOptions) {
  return useRead({
    key: ['bucketRegion', bucketName],
    request: () => api.getBucketRegion({ bucketName }),
    ...options,
  });
}
