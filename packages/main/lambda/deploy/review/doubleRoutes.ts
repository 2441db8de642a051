/*
 * Looks for routes of the other kind that already bring overlapping events to the function: bucket
 * notifications when the chosen trigger is EventBridge, EventBridge rules otherwise. Both searches
 * only read, and yield short route descriptions that findDoubleRoutes turns into sentences for
 * planTrigger's blockers. An empty list means that none was found, or that the caller may not look
 * at rules.
 */
import type { EventBridge } from '@aws-sdk/client-eventbridge';
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { KeyFilter } from '@corvane/bridge/lambda/notificationConflicts.ts';
import { isText } from '../../../requests/inputs.ts';
import { fieldsOf } from '../../../requests/isRecord.ts';
import { findBucketNotificationConflicts } from '../../notifications/notificationConflicts.ts';
import { notificationFiltersOverlap } from '../../notifications/notificationFilters.ts';
import { isAccessDenied } from '../../roles/accessDenied.ts';
import { eventBridgeDetailTypes, splitWildcard } from '../../trigger-modes/eventBridgePattern.ts';
import { eventPatternTargetsBucket } from '../../triggers/routes/eventPatternTargetsBucket.ts';
import type { DeployClients } from '../deployClients.ts';
import { type DeployNames, isOfFunction } from '../deployNames.ts';
import { ifThere } from '../ifThere.ts';

/**
 * Finds the ways of another kind on which the same events reach the function already: it would run twice for each. Those of the
 * same kind are found as conflicts.
 */
export async function findDoubleRoutes(
  clients: Pick<DeployClients, 'eventBridge' | 'lambda'>,
  params: DeployParams,
  names: DeployNames,
  notifications: NotificationConfiguration,
): Promise<string[]> {
  // Direct S3 and SQS triggers both start from a bucket notification, so they count as one kind
  // here, as does a missing triggerMode.
  const routes =
    params.triggerMode === 'eventbridge'
      ? await findNotifications(clients, params, names, notifications)
      : await findRules(clients.eventBridge, params, names);
  return routes.map(
    (route) =>
      `${route} already calls ${params.functionName} for such events, so that each would run it twice. Remove that trigger first, or choose other events or keys.`,
  );
}

async function findNotifications(
  { lambda }: Pick<DeployClients, 'lambda'>,
  params: DeployParams,
  names: DeployNames,
  notifications: NotificationConfiguration,
): Promise<string[]> {
  const overlapping = findBucketNotificationConflicts(notifications, params);
  // The function's own buffer queue counts without asking Lambda, so a notification to it is a
  // route even while no mapping reads from it.
  const queues = new Set([names.bufferQueue.arn]);
  // Other queues count only if the function has a mapping that reads them. Lambda is asked just
  // when an overlapping notification goes to a queue at all.
  if (overlapping.some(({ kind }) => kind === 'sqs')) {
    const which = { FunctionName: names.functionArn };
    const found = await ifThere(lambda.listEventSourceMappings(which));
    for (const { EventSourceArn } of found?.EventSourceMappings ?? []) queues.add(EventSourceArn ?? '');
  }
  return overlapping
    .filter(({ destinationArn }) => isOfFunction(destinationArn, names) || queues.has(destinationArn))
    .map(({ id }) => `Notification "${id}" of ${params.bucketName}`);
}

async function findRules(
  eventBridge: EventBridge,
  params: DeployParams,
  { functionArn, targetArn }: DeployNames,
): Promise<string[]> {
  try {
    // A rule may aim at either ARN, so both are looked up; where they are equal, the set leaves
    // one request.
    const lists = [...new Set([functionArn, targetArn])].map((TargetArn) =>
      eventBridge.listRuleNamesByTarget({ TargetArn }),
    );
    // A rule that aims at both ARNs comes back in both lists, and the set has it described once.
    const ruleNames = new Set((await Promise.all(lists)).flatMap(({ RuleNames = [] }) => RuleNames));
    const rules = await Promise.all(
      [...ruleNames].map((Name) => ifThere(eventBridge.describeRule({ Name }))),
    );
    return rules.flatMap((rule) =>
      rule?.State !== 'DISABLED' && matchesEvents(rule?.EventPattern, params)
        ? [`EventBridge rule ${rule?.Name}`]
        : [],
    );
  } catch (error) {
    // Who may not look at rules can still deploy without one.
    if (isAccessDenied(error)) return [];
    throw error;
  }
}

/** Whether a rule can fire for the events and keys of these settings. */
function matchesEvents(eventPattern: string | undefined, params: DeployParams): boolean {
  const { matches, detailTypes } = eventPatternTargetsBucket(eventPattern, params.bucketName);
  if (!matches) return false;
  // Replication events take no part in the comparison: of s3:ObjectCreated:* and s3:Replication:*,
  // only the first is turned into detail types.
  const events = params.events.filter((event) => !event.startsWith('s3:Replication'));
  const own = eventBridgeDetailTypes(events);
  // A pattern without detail types is not ruled out here. Otherwise one shared type is enough to
  // go on to the keys.
  if (detailTypes.length > 0 && !detailTypes.some((type) => own.includes(type))) return false;
  const { key } = fieldsOf(fieldsOf(JSON.parse(eventPattern!).detail).object);
  // Without a list of keys the rule sets no condition on them, so it matches. The entries of a
  // list are alternatives, of which one overlap is enough.
  return (
    !Array.isArray(key) || key.flatMap(filtersOf).some((filter) => notificationFiltersOverlap(filter, params))
  );
}

/** The keys that a rule wants, as far as prefix and suffix can say that. */
function filtersOf(key: unknown): KeyFilter[] {
  // An exact key becomes its own prefix and suffix. The filter can be wider than the rule: for
  // a.csv it also fits a.csv/a.csv, which begins and ends the same way.
  if (isText(key)) return [{ prefix: key, suffix: key }];
  const { prefix, suffix, wildcard } = fieldsOf(key);
  if (isText(wildcard)) return [splitWildcard(wildcard) ?? { prefix: wildcard, suffix: wildcard }];
  if (isText(prefix)) return [{ prefix }];
  return isText(suffix) ? [{ suffix }] : [];
}
