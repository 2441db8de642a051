import type { NotificationConfiguration } from '@corvane/bridge/bucket-settings/notifications.ts';
import { useChange } from '../../requests/index.ts';
import { type AnyNotification, type Destination, destinations, notificationsTo } from './destinations.ts';
import type { useEventNotifications } from './useEventNotifications.ts';

type Change = Parameters<typeof api.putBucketNotificationConfiguration>[0];

/** Adds and removes notifications of a bucket. Each change ends once they were read again. */
export function useNotificationChanges(
  bucketName: string,
  { refetch }: Pick<ReturnType<typeof useEventNotifications>, 'refetch'>,
) {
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
      // The configuration is being read again already.
      await refetch({ cancelRefetch: false });
    }
  };

  return {
    /** Adds one to those that the bucket has now, whoever has made them. */
    async add(destination: Destination, notification: AnyNotification) {
      const { data } = await refetch({ throwOnError: true });
      const seen = notificationsTo(destination, data!);
      await replace(destination, seen, [...seen, notification]);
    },
    /** Removes one of those that the user sees. */
    async remove(destination: Destination, notification: AnyNotification, seen: readonly AnyNotification[]) {
      const wanted = seen.filter((each) => each !== notification);
      await replace(destination, seen, wanted);
    },
  };
}
