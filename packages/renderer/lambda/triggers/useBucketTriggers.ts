import type { LambdaNotification } from '@corvane/bridge/bucket-settings/notifications.ts';
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useEventNotifications } from '../../bucket-settings/index.ts';
import { dataOf, type ReadOptions, useRead } from '../../requests/index.ts';

/** Reads which functions a bucket calls itself. */
export function useDirectTriggers(bucketName: string, options?: ReadOptions) {
  const reading = useEventNotifications(bucketName, options);
  return { reading, triggers: (dataOf(reading)?.lambdaConfigurations ?? []).map(triggerOf) };
}

/** Reads all that a bucket's events start: the functions that it calls itself, and what lies behind queues, topics and rules. */
export function useBucketTriggers(bucketName: string) {
  // Where notifications are changed, both are read again, as their keys begin alike.
  const { reading: direct, triggers } = useDirectTriggers(bucketName);
  const reading = useRead({
    key: ['eventNotifications', bucketName, 'routes'],
    request: ({ region }) =>
      api.lambdaBuilderGetS3NotificationConfig({ bucketName, region, includeRoutes: true }),
    reason: 'Failed to fetch event routes',
    staleTime: 0,
    retries: 0,
  });
  const { eventRoutes = [], routeWarnings = [], lambdaTargets = [] } = dataOf(reading) ?? {};
  return {
    /** Of the bucket's own triggers. */
    direct,
    triggers,
    eventRoutes,
    routeWarnings: reading.error
      ? [
          ...routeWarnings,
          `Couldn't check SQS, SNS and EventBridge routes: ${messageOf(reading.error, 'Unknown error')}`,
        ]
      : routeWarnings,
    /** The functions that are gone, and those of which AWS does not tell. */
    lambdaTargets,
    areRoutesLoading: reading.isFetching,
    refetch() {
      void direct.refetch();
      void reading.refetch();
    },
  };
}

function triggerOf({ id = '', lambdaFunctionArn, events, filter = [] }: LambdaNotification): DirectTrigger {
  const partOf = (side: string) => filter.find(({ name }) => name === side)?.value;
  return { id, functionArn: lambdaFunctionArn, events, prefix: partOf('prefix'), suffix: partOf('suffix') };
}
