import type {
  Notification,
  NotificationConfiguration,
} from '@corvane/bridge/bucket-settings/notifications.ts';

/** What S3 can tell of events, with the names of its list in a bucket's configuration and of the ARN in there. */
export const destinations = {
  lambda: {
    label: 'Lambda',
    thing: 'a Lambda function',
    list: 'lambdaConfigurations',
    arn: 'lambdaFunctionArn',
  },
  sqs: { label: 'SQS', thing: 'an SQS queue', list: 'queueConfigurations', arn: 'queueArn' },
  sns: { label: 'SNS', thing: 'an SNS topic', list: 'topicConfigurations', arn: 'topicArn' },
} as const;

export type Destination = keyof typeof destinations;
type ArnField = (typeof destinations)[Destination]['arn'];

/** A notification with the ARN of its destination. */
export type AnyNotification = Notification & { [Field in ArnField]?: string };

/** The notifications of a bucket that go to one kind of destination. */
export function notificationsTo(
  destination: Destination,
  found: NotificationConfiguration,
): readonly AnyNotification[] {
  return found[destinations[destination].list];
}

/** What an ARN belongs to, in any partition. */
export function destinationOf(arn: string): Destination | undefined {
  const service = /^arn:[^:]+:(lambda|sqs|sns):/.exec(arn.trim())?.[1];
  return service as Destination | undefined;
}
