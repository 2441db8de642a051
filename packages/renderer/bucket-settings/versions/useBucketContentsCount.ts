import { type ReadOptions, useRead } from '../../requests/index.ts';

/** So many versions and delete markers are counted at most. */
export const VERSION_COUNT_LIMIT = 1_000;
const VERSION_COUNT_GC_MS = 30_000;

/** Counts the versions and delete markers that a bucket holds, anew for each look at it. */
export function useBucketContentsCount(bucketName: string, options?: ReadOptions) {
  return useRead({
    key: ['bucketContentsCount', bucketName],
    request: () => api.listObjectVersions({ bucketName, maxKeys: VERSION_COUNT_LIMIT }),
    reason: "Could not list the bucket's contents",
    select: ({ versions, deleteMarkers, isTruncated }) => ({
      versions: versions.length,
      deleteMarkers: deleteMarkers.length,
      complete: !isTruncated,
    }),
    staleTime: 0,
    gcTime: VERSION_COUNT_GC_MS,
    retries: 0,
    ...options,
  });
}
