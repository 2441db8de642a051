import { useRead } from '../../requests/index.ts';

/** Whom S3 tells of what happens in a bucket. */
export function useEventNotifications(bucketName: string) {
  return useRead({
    key: ['eventNotifications', bucketName],
    request: () => api.getBucketNotificationConfiguration({ bucketName }),
    reason: 'Could not load event notifications',
    staleTime: 0,
  });
}
