/*
 * Reads a bucket's region, with one cached answer for each bucket name.
 */
import { useRead } from '../requests/index.ts';

/** Where a bucket is. */
export function useBucketRegion(bucketName: string) {
  return useRead({
    key: ['bucketRegion', bucketName],
    request: () => api.getBucketRegion({ bucketName }),
  });
}
