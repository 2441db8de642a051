import type { LambdaFunctionConfiguration, NotificationConfiguration } from '@aws-sdk/client-s3';
import type {
  KeyFilter,
  NotificationConflict,
  NotificationKind,
} from '@corvane/bridge/lambda/notificationConflicts.ts';
import { notificationFilter, notificationFiltersOverlap, s3EventsOverlap } from './notificationFilters.ts';

/** A notification that is to be made. */
export interface ProposedNotification extends KeyFilter {
  events: readonly string[];
}

/** A notification that is to be replaced, and so does not count. */
export interface IgnoredNotification {
  kind: NotificationKind;
  id: string;
}

type Entry = Partial<Pick<LambdaFunctionConfiguration, 'Id' | 'LambdaFunctionArn' | 'Events' | 'Filter'>>;

/** What is known of a notification, as conflicts tell it. */
export function describeNotification(entry: Entry): Omit<NotificationConflict, 'kind' | 'destinationArn'> {
  return {
    id: entry.Id ?? 'unknown',
    functionArn: entry.LambdaFunctionArn ?? 'unknown',
    events: [...(entry.Events ?? [])],
    filter: notificationFilter(entry),
  };
}

/** Those of a list that could fire for the same event on the same object as a new one. */
export function findLambdaNotificationConflicts(entries: readonly Entry[], proposed: ProposedNotification) {
  return entries
    .filter(
      (entry) =>
        entry.Events?.some((event) => proposed.events.some((other) => s3EventsOverlap(event, other))) &&
        notificationFiltersOverlap(notificationFilter(entry), proposed),
    )
    .map(describeNotification);
}

/** A bucket's notifications by their kind, each with what it tells in the place of a function. */
export function notificationsByKind(found: NotificationConfiguration): [NotificationKind, Entry[]][] {
  return [
    ['lambda', found.LambdaFunctionConfigurations ?? []],
    [
      'sqs',
      (found.QueueConfigurations ?? []).map((entry) => ({ ...entry, LambdaFunctionArn: entry.QueueArn })),
    ],
    [
      'sns',
      (found.TopicConfigurations ?? []).map((entry) => ({ ...entry, LambdaFunctionArn: entry.TopicArn })),
    ],
  ];
}

/** All notifications of a bucket with which S3 would refuse a new one. */
export function findBucketNotificationConflicts(
  found: NotificationConfiguration,
  proposed: ProposedNotification,
  ignored: readonly IgnoredNotification[] = [],
): NotificationConflict[] {
  return notificationsByKind(found).flatMap(([kind, entries]) => {
    const isIgnored = ({ Id }: Entry) => ignored.some((each) => each.kind === kind && each.id === Id);
    const counted = entries.filter((entry) => !isIgnored(entry));
    return findLambdaNotificationConflicts(counted, proposed).map((conflict) => ({
      ...conflict,
      kind,
      destinationArn: conflict.functionArn,
    }));
  });
}

const labels = { lambda: 'Lambda', sqs: 'SQS queue', sns: 'SNS topic' };

/** A notification in one line, such as `"audit" (SQS queue audit; ObjectRemoved:* on *.csv)`. */
export function describeNotificationConflict({
  id,
  kind,
  destinationArn,
  events,
  filter,
}: NotificationConflict): string {
  const name = destinationArn.split(':').at(-1) || destinationArn;
  const told = events.map((event) => event.replace(/^s3:/, '')).join(', ');
  const { prefix = '', suffix = '' } = filter;
  const keys = prefix || suffix ? `${prefix}*${suffix}` : 'all keys';
  return `"${id}" (${labels[kind]} ${name}; ${told} on ${keys})`;
}

/** Why S3 would refuse a new notification, and what the user can do. */
export function notificationConflictMessage(conflicts: readonly NotificationConflict[]): string {
  const others =
    conflicts.length === 1 ? 'an existing notification' : `${conflicts.length} existing notifications`;
  const lines = conflicts.map(describeNotificationConflict).join('; ');
  return `This trigger overlaps ${others}: ${lines}. S3 allows only one notification per event for any object key. Narrow the prefix or suffix, choose different events, or remove the other notification first.`;
}
