/*
 * Draws one notification of any destination type as a card with its ARN, events and filters. The
 * destination picks an entry that gives both the label and the name of the ARN field, so one
 * component serves all types. Removing is left to the parent.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Badge, ExactName } from '../../ui/index.ts';
import { CardButton } from '../setting/CardButton.tsx';
import { Fact, Facts } from '../setting/Facts.tsx';
import { SettingCard } from '../setting/SettingCard.tsx';
import { type AnyNotification, type Destination, destinations } from './destinations.ts';

interface Props {
  destination: Destination;
  notification: AnyNotification;
  /**
   * While true, the delete button is disabled, so that no second change starts.
   */
  isHeld: boolean;
  onRemove: () => void;
}

/** One notification: whom S3 tells of what, and for which objects. */
export function NotificationCard({ destination, notification, isHeld, onRemove }: Props) {
  // Here arn is the name of a field, not an ARN: for a topic it is topicArn, which is then looked
  // up in the notification.
  const { label, arn } = destinations[destination];
  // A notification without filters gets an empty list, and the row for them is left out.
  const { id, events, filter = [] } = notification;
  return (
    <SettingCard
      name={id && <ExactName name={id} />}
      badges={<Badge variant="info">{label}</Badge>}
      actions={<CardButton label={`Delete ${label} notification`} disabled={isHeld} onClick={onRemove} />}
    >
      <ExactName name={notification[arn] ?? ''} />
      <ul aria-label="Events" className="flex flex-wrap gap-1">
        {events.map((event) => (
          <li key={event}>
            <Badge variant="outline">{event}</Badge>
          </li>
        ))}
      </ul>
      {filter.length > 0 && (
        <Facts>
          <Fact name="Filters">
            {filter.map(({ name, value }) => `${name}=${visibleName(value)}`).join(', ')}
          </Fact>
        </Facts>
      )}
    </SettingCard>
  );
}
