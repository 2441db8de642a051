/*
 * Shows how many lifecycle rules, replication rules and notification targets a bucket has. Each
 * comes from a hook of its own and goes to its own ReadProperty, so one can fail or be unsupported
 * without the others. A count of zero is put into words, such as "No rules", by countOr.
 */
import {
  ReadProperty,
  useEventNotifications,
  useLifecycleRules,
  useReplicationRules,
} from '../../bucket-settings/index.ts';
import { countOr } from '../../text/formatNumbers.ts';

/** What S3 does by itself with a bucket's objects. */
export function RuleProperties({ bucketName }: { bucketName: string }) {
  const lifecycle = useLifecycleRules(bucketName);
  const replication = useReplicationRules(bucketName);
  const notifications = useEventNotifications(bucketName);
  return (
    <>
      <ReadProperty
        label="Lifecycle"
        what="the lifecycle rules"
        permission="s3:GetLifecycleConfiguration"
        capability="lifecycle"
        reading={lifecycle}
      >
        {({ rules }) => countOr('No rules', rules.length, 'rule')}
      </ReadProperty>
      <ReadProperty
        label="Replication"
        what="the replication rules"
        permission="s3:GetReplicationConfiguration"
        capability="replication"
        reading={replication}
      >
        {({ rules }) => countOr('Not configured', rules.length, 'rule')}
      </ReadProperty>
      <ReadProperty
        label="Notifications"
        what="the event notifications"
        permission="s3:GetBucketNotification"
        capability="notifications"
        reading={notifications}
      >
        {({ lambdaConfigurations, queueConfigurations, topicConfigurations, eventBridgeConfiguration }) => {
          // Each configuration in the three lists counts as one target, however many events it
          // has. EventBridge is a switch and not a list, so it adds 1 or 0: one function, two
          // queues, no topic and EventBridge on make 4.
          const lists = [lambdaConfigurations, queueConfigurations, topicConfigurations];
          return countOr('None', lists.flat().length + Number(eventBridgeConfiguration.enabled), 'target');
        }}
      </ReadProperty>
    </>
  );
}
