import { type ReadOptions, useRead } from '../../requests/index.ts';

/** How many unfinished uploads are counted at most. */
const MULTIPART_COUNT_LIMIT = 1_000;

/** Counts the uploads in parts that were begun in a bucket and never finished, anew for each look at it. */
export function useUnfinishedUploadCount(bucketName: string, options: ReadOptions) {
  return useRead({
    key: ['emptyBucketMultipartCount', bucketName],
    request: () => api.listMultipartUploads({ bucketName, maxUploads: MULTIPART_COUNT_LIMIT }),
    reason: 'Could not list multipart uploads',
    select: ({ uploads, isTruncated }) => ({ count: uploads.length, more: Boolean(isTruncated) }),
    staleTime: 0,
    retries: 0,
    ...options,
  });
}
