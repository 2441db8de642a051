import { type AnyNotification, type Destination, destinationOf, destinations } from './destinations.ts';

/** What the user has filled in for a new notification. */
export interface NotificationDraft {
  destination: Destination;
  arn: string;
  events: readonly string[];
  prefix: string;
  suffix: string;
}

/** What a new notification begins with, apart from its destination. */
export const emptyDraft = { arn: '', events: ['s3:ObjectCreated:*'], prefix: '', suffix: '' };

/** What is wrong with a draft, by field. */
export function faultsOf({ destination, arn, events }: NotificationDraft): { arn?: string; events?: string } {
  const isFitting = destinationOf(arn) === destination;
  return {
    ...(!isFitting && { arn: `This is not the ARN of ${destinations[destination].thing}` }),
    ...(!arn.trim() && { arn: 'ARN is required' }),
    ...(!events.length && { events: 'At least one event is required' }),
  };
}

/** The notification that a draft asks for. */
export function notificationOf(draft: NotificationDraft): AnyNotification {
  const rules = (['prefix', 'suffix'] as const).map((name) => ({ name, value: draft[name] }));
  const filter = rules.filter(({ value }) => value);
  return {
    [destinations[draft.destination].arn]: draft.arn.trim(),
    events: [...draft.events],
    ...(filter.length && { filter }),
  };
}
