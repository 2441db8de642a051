import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** Which events S3 tells of, and for which keys. */
export interface Notification {
  /** A new notification gets its own id. */
  id?: string | undefined;
  /** Such as "s3:ObjectCreated:*". */
  events: string[];
  /** Each rule has the name "prefix" or "suffix". */
  filter?: { name: string; value: string }[] | undefined;
}

export type LambdaNotification = Notification & { lambdaFunctionArn: string };
type QueueNotification = Notification & { queueArn: string };
type TopicNotification = Notification & { topicArn: string };

export interface NotificationConfiguration {
  lambdaConfigurations: LambdaNotification[];
  queueConfigurations: QueueNotification[];
  topicConfigurations: TopicNotification[];
  eventBridgeConfiguration: { enabled: boolean };
}

export const notificationRequests = {
  getBucketNotificationConfiguration: request<{ bucketName: string }, Answer<NotificationConfiguration>>(
    'getBucketNotificationConfiguration',
    'reads',
  ),
  /**
   * Replaces the lists that are given, and keeps the others. EventBridge can be switched on, but not off. `seen` is what the
   * change began with. What comes back as it was seen stays as the bucket has it now. Where the bucket has another list by
   * now in place of one that is to be replaced, nothing is changed, and the answer has the code "SettingsChanged".
   */
  putBucketNotificationConfiguration: request<
    {
      bucketName: string;
      seen: Readonly<Partial<NotificationConfiguration>>;
      configuration: Readonly<Partial<NotificationConfiguration>>;
    },
    Answer
  >('putBucketNotificationConfiguration', 'changes'),
};
