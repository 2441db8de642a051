/*
 * Lists a bucket's event notifications for Lambda, SQS and SNS together, with a form to add one
 * and a way to remove each. One reading of the configuration feeds the list and also the change
 * functions, which refetch through it. The entries keep the array they were taken from, so a
 * removal works from what the user saw, while an addition starts from a fresh reading. The draft
 * is held here and passed down to the form.
 */
import type { NotificationConfiguration } from '@corvane/bridge/bucket-settings/notifications.ts';
import { Bell } from 'lucide-react';
import { InlineNotice } from '../../ui/index.ts';
import { ChangeableList } from '../setting/ChangeableList.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useDraft } from '../setting/useDraft.ts';
import { useListChanges } from '../setting/useListChanges.ts';
import { type AnyNotification, type Destination, destinations, notificationsTo } from './destinations.ts';
import { NotificationCard } from './NotificationCard.tsx';
import { NotificationForm } from './NotificationForm.tsx';
import { emptyDraft, type NotificationDraft, notificationOf } from './notificationDraft.ts';
import { useEventNotifications } from './useEventNotifications.ts';
import { useNotificationChanges } from './useNotificationChanges.ts';

/** Whom S3 tells of what happens in a bucket. */
export function NotificationsSection({ bucketName }: { bucketName: string }) {
  const reading = useEventNotifications(bucketName);
  const { add, remove } = useNotificationChanges(bucketName, reading);
  // emptyDraft has no destination, so the first one is given here. A new draft thus begins with
  // Lambda and the single event s3:ObjectCreated:*.
  const [draft, changeDraft] = useDraft<NotificationDraft>({ destination: 'lambda', ...emptyDraft });
  const changes = useListChanges({
    async add() {
      await add(draft.destination, notificationOf(draft));
      // Reached only when the addition went through, so a failed one leaves what was typed.
      changeDraft(emptyDraft);
      return { title: 'Added', message: 'Notification added' };
    },
    // The notification must be the very object that is in seen: the removal filters by identity,
    // and a copy would match nothing.
    async remove({ destination, notification, seen }: Listed) {
      await remove(destination, notification, seen);
      return { title: 'Deleted', message: 'Notification removed' };
    },
  });
  return (
    <SettingReading
      reading={reading}
      what="event notifications"
      permission="s3:GetBucketNotification"
      capability="notifications"
      loadingText="Loading notifications..."
    >
      {(found) => (
        <ChangeableList
          title="Event Notifications"
          addLabel="Add Notification"
          icon={Bell}
          nothing="No event notifications configured."
          notice={
            found.eventBridgeConfiguration.enabled && (
              <InlineNotice>
                <strong>EventBridge:</strong> Amazon EventBridge notifications are enabled for this bucket.
              </InlineNotice>
            )
          }
          items={listOf(found)}
          changes={changes}
          form={<NotificationForm draft={draft} onChange={changeDraft} {...changes.form} />}
        >
          {(listed, index) => (
            <NotificationCard
              key={`${listed.destination} ${listed.notification.id ?? index}`}
              destination={listed.destination}
              notification={listed.notification}
              isHeld={changes.isChanging}
              onRemove={() => changes.remove(listed)}
            />
          )}
        </ChangeableList>
      )}
    </SettingReading>
  );
}

interface Listed {
  destination: Destination;
  notification: AnyNotification;
  /** All that go to the same kind of destination. */
  seen: readonly AnyNotification[];
}

/**
 * Follows the key order of destinations: lambda, sqs, sns. Two Lambda notifications and one for
 * SNS give three entries, where the first two share one seen array of two and the last has an
 * array of one.
 */
function listOf(found: NotificationConfiguration): Listed[] {
  return (Object.keys(destinations) as Destination[]).flatMap((destination) => {
    const seen = notificationsTo(destination, found);
    return seen.map((notification) => ({ destination, notification, seen }));
  });
}
