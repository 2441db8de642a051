import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Trash2 } from 'lucide-react';
import { Badge, ExactName, IconButton } from '../../ui/index.ts';
import { SettingCard } from '../setting/SettingCard.tsx';
import { type AnyNotification, type Destination, destinations } from './destinations.ts';

interface Props {
  destination: Destination;
  notification: AnyNotification;
  isHeld: boolean;
  onRemove: () => void;
}

/** One notification: whom S3 tells of what, and for which objects. */
export function NotificationCard({ destination, notification, isHeld, onRemove }: Props) {
  const { label, arn } = destinations[destination];
  const { id, events, filter = [] } = notification;
  return (
    <SettingCard
      title={
        <>
          <Badge variant="info">{label}</Badge>
          {id && <ExactName name={id} />}
        </>
      }
      actions={
        <IconButton label={`Delete ${label} notification`} disabled={isHeld} onClick={onRemove}>
          <Trash2 aria-hidden />
        </IconButton>
      }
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
        <p className="text-muted">
          Filters: {filter.map(({ name, value }) => `${name}=${visibleName(value)}`).join(', ')}
        </p>
      )}
    </SettingCard>
  );
}
