/*
 * Turns a bucket's notification configuration into the answer that the bridge expects. Function
 * entries are given in full, queues and topics as counts, and EventBridge as on or off. When
 * routes are asked for, the same configuration is handed on to find them, so both parts of the
 * answer describe one reading.
 */
import type { BucketTriggers } from '@corvane/bridge/lambda/triggers.ts';
import { readNotifications } from '../../bucket-settings/index.ts';
import type { HeldAws } from '../holdAws.ts';
import { checkLambdaTriggerTargets } from '../notifications/checkTriggerTargets.ts';
import { notificationFilter } from '../notifications/notificationFilters.ts';
import { collectBucketEventRoutes } from './routes/collectBucketEventRoutes.ts';

interface Asked {
  bucketName: string;
  bucketRegion: string;
  includeRoutes?: boolean | undefined;
}

/** Reads what a bucket's events start: the functions that it calls itself, and the rest when asked for. */
export async function readTriggers(
  aws: HeldAws,
  { bucketName, bucketRegion, includeRoutes }: Asked,
): Promise<BucketTriggers> {
  const notification = await readNotifications(aws.s3(), bucketName);
  // Missing ids, ARNs and events get defaults, so these fields are never undefined in the answer.
  const lambdaTriggers = (notification.LambdaFunctionConfigurations ?? []).map((entry) => ({
    id: entry.Id ?? '',
    functionArn: entry.LambdaFunctionArn ?? '',
    events: [...(entry.Events ?? [])],
    ...notificationFilter(entry),
  }));
  // S3 turns EventBridge on with an empty object, hence the test against undefined and not for
  // content.
  const triggers: BucketTriggers = {
    lambdaTriggers,
    queueConfigurations: notification.QueueConfigurations?.length ?? 0,
    topicConfigurations: notification.TopicConfigurations?.length ?? 0,
    eventBridgeEnabled: notification.EventBridgeConfiguration !== undefined,
    bucketRegion,
  };
  // Ends here without the lookups at other services, which take more calls and more permissions.
  if (!includeRoutes) return triggers;
  const [{ routes, warnings }, lambdaTargets] = await Promise.all([
    collectBucketEventRoutes({ bucketName, bucketRegion, notification }, aws),
    checkLambdaTriggerTargets(lambdaTriggers, aws.lambda),
  ]);
  return { ...triggers, eventRoutes: routes, routeWarnings: warnings, lambdaTargets };
}
