import { type ReadOptions, useRead } from '../../requests/index.ts';

/** Whom S3 tells of what happens in a bucket. */
export function useEventNotifications(bucketName: string, options: ReadOptions = {}) {
  return useRead({
    key: ['eventNotifications', bucketName],
    request: () => api.getBucketNotificationConfiguration({ bucketName }),
    reason: 'Could not load event notifications',
    staleTime: 0,
    ...options,
  });
}
