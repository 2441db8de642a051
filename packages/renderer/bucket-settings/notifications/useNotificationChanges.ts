import type { NotificationConfiguration } from '@corvane/bridge/bucket-settings/notifications.ts';
import { useState } from 'react';
import { useChange } from '../../requests/index.ts';
import { type AnyNotification, type Destination, destinations, notificationsTo } from './destinations.ts';
import type { useEventNotifications } from './useEventNotifications.ts';

type Change = Parameters<typeof api.putBucketNotificationConfiguration>[0];

/**
 * Adds and removes notifications of a bucket. While `isChanging`, no other change may begin: S3 replaces them all at once,
 * so the later one could undo the first.
 */
export function useNotificationChanges(
  bucketName: string,
  { refetch }: Pick<ReturnType<typeof useEventNotifications>, 'refetch'>,
) {
  const [isChanging, setIsChanging] = useState(false);
  const put = useChange({
    request: (change: Change) => api.putBucketNotificationConfiguration(change),
    reason: 'Could not change the event notifications',
    touches: () => [['eventNotifications', bucketName]],
  });

  const replace = async (
    destination: Destination,
    seen: readonly AnyNotification[],
    wanted: readonly AnyNotification[],
  ) => {
    // All that is not sent stays as the bucket has it by then.
    const only = (notifications: readonly AnyNotification[]) =>
      ({ [destinations[destination].list]: notifications }) as Partial<NotificationConfiguration>;
    try {
      await put({ bucketName, seen: only(seen), configuration: only(wanted) });
    } finally {
      // It is being read again already.
      await refetch({ cancelRefetch: false });
    }
  };
  const hold = async (change: () => Promise<void>) => {
    setIsChanging(true);
    await change().finally(() => setIsChanging(false));
  };

  return {
    isChanging,
    /** Adds one to those that the bucket has now, whoever has made them. */
    add: (destination: Destination, notification: AnyNotification) =>
      hold(async () => {
        const { data } = await refetch({ throwOnError: true });
        const seen = notificationsTo(destination, data!);
        await replace(destination, seen, [...seen, notification]);
      }),
    /** Removes one of those that the user sees. */
    remove: (destination: Destination, notification: AnyNotification, seen: readonly AnyNotification[]) =>
      hold(() =>
        replace(
          destination,
          seen,
          seen.filter((each) => each !== notification),
        ),
      ),
  };
}

export type NotificationChanges = ReturnType<typeof useNotificationChanges>;
