/*
 * Gathers the indirect ways from a bucket's events to what they start, as one list with warnings.
 * Queue readers and EventBridge rules are looked up side by side, then joined to the queue and
 * topic entries of the configuration.
 */
import type { HeldAws } from '../../holdAws.ts';
import { notificationFilter } from '../../notifications/notificationFilters.ts';
import type { EventRoutes, RouteSource } from './eventRoutes.ts';
import { findQueueConsumers } from './queueConsumers.ts';
import { findRuleRoutes } from './ruleRoutes.ts';

/** Finds what a bucket's events start besides the functions that it calls itself: by way of queues, topics and rules. */
export async function collectBucketEventRoutes(source: RouteSource, aws: HeldAws): Promise<EventRoutes> {
  const { QueueConfigurations = [], TopicConfigurations = [] } = source.notification;
  const queueArns = QueueConfigurations.flatMap(({ QueueArn }) => QueueArn ?? []);
  // Two entries may send different prefixes to one queue. The Set makes that a single lookup,
  // whose result both entries share below.
  const [queues, rules] = await Promise.all([
    findQueueConsumers([...new Set(queueArns)], source.bucketRegion, aws),
    findRuleRoutes(source, aws),
  ]);
  const routeOf = (
    kind: 'sqs' | 'sns',
    entry: (typeof QueueConfigurations)[number] & (typeof TopicConfigurations)[number],
  ) => ({
    kind,
    id: entry.Id ?? 'unknown',
    destinationArn: entry.QueueArn ?? entry.TopicArn ?? 'unknown',
    events: [...(entry.Events ?? [])],
    ...notificationFilter(entry),
  });
  // Queues come first, then topics, then rules. A topic's subscribers are not looked up, so its
  // consumers are an empty list without a warning.
  return {
    routes: [
      ...QueueConfigurations.map((entry) => ({
        ...routeOf('sqs', entry as never),
        ...(queues.get(entry.QueueArn ?? '')?.found ?? { consumers: [] }),
      })),
      ...TopicConfigurations.map((entry) => ({ ...routeOf('sns', entry as never), consumers: [] })),
      ...rules.routes,
    ],
    warnings: [...[...queues.values()].flatMap(({ warning }) => warning ?? []), ...rules.warnings],
  };
}
