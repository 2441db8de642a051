import type { NotificationConfiguration } from '@corvane/bridge/bucket-settings/notifications.ts';
import { Bell } from 'lucide-react';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { InlineNotice } from '../../ui/index.ts';
import { AddButton } from '../setting/AddButton.tsx';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingList } from '../setting/SettingList.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { type AnyNotification, type Destination, destinations, notificationsTo } from './destinations.ts';
import { NotificationCard } from './NotificationCard.tsx';
import { NotificationForm } from './NotificationForm.tsx';
import { emptyDraft, type NotificationDraft } from './notificationDraft.ts';
import { useEventNotifications } from './useEventNotifications.ts';
import { type NotificationChanges, useNotificationChanges } from './useNotificationChanges.ts';

/** Whom S3 tells of what happens in a bucket. */
export function NotificationsSection({ bucketName }: { bucketName: string }) {
  const reading = useEventNotifications(bucketName);
  const changes = useNotificationChanges(bucketName, reading);
  return (
    <SettingReading
      reading={reading}
      what="event notifications"
      permission="s3:GetBucketNotification"
      capability="notifications"
      loadingText="Loading notifications..."
    >
      {(found) => (
        <SettingChanges>
          <Notifications found={found} changes={changes} />
        </SettingChanges>
      )}
    </SettingReading>
  );
}

interface Props {
  found: NotificationConfiguration;
  changes: NotificationChanges;
}

function Notifications({ found, changes }: Props) {
  const [isAdding, setIsAdding] = useState(false);
  const [draft, setDraft] = useState<NotificationDraft>({ destination: 'lambda', ...emptyDraft });
  const addButton = useRef<HTMLButtonElement>(null);
  const close = () => {
    flushSync(() => setIsAdding(false));
    addButton.current?.focus();
  };
  const removal = useSettingChange(
    async (destination: Destination, notification: AnyNotification, seen: readonly AnyNotification[]) => {
      await changes.remove(destination, notification, seen);
      // The button that had the focus is gone.
      addButton.current?.focus();
      return { title: 'Deleted', message: 'Notification removed' };
    },
  );

  const cards = (Object.keys(destinations) as Destination[]).flatMap((destination) => {
    const seen = notificationsTo(destination, found);
    return seen.map((notification, index) => (
      <NotificationCard
        key={`${destination} ${notification.id ?? index}`}
        destination={destination}
        notification={notification}
        isHeld={changes.isChanging}
        onRemove={() => removal.run(destination, notification, seen)}
      />
    ));
  });
  return (
    <SettingList
      title="Event Notifications"
      count={cards.length}
      actions={
        <AddButton ref={addButton} isOpen={isAdding} onClick={() => setIsAdding(!isAdding)}>
          Add Notification
        </AddButton>
      }
      icon={Bell}
      nothing="No event notifications configured."
      notice={
        found.eventBridgeConfiguration.enabled && (
          <InlineNotice>
            <strong>EventBridge:</strong> Amazon EventBridge notifications are enabled for this bucket.
          </InlineNotice>
        )
      }
      form={
        isAdding && (
          <NotificationForm
            draft={draft}
            onDraft={setDraft}
            changes={changes}
            onAdded={() => {
              setDraft({ ...draft, ...emptyDraft });
              close();
            }}
            onCancel={close}
          />
        )
      }
    >
      <ul className="grid gap-2">{cards}</ul>
    </SettingList>
  );
}
