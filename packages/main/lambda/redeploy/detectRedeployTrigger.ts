/*
 * Works out by which single route a bucket starts a function: an S3 notification, an EventBridge
 * rule or an SQS queue. Candidates of all three kinds are gathered first, and none or several lead
 * to a refusal. The one left must point at the function itself, and a rule or queue must also bear
 * the name a deploy would give it. It makes no AWS calls and works on what the caller has read.
 */
import type { EventSourceMappingConfiguration } from '@aws-sdk/client-lambda';
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import type { RedeployTrigger } from '@corvane/bridge/lambda/redeploy.ts';
import { triggerResourceName } from '@corvane/bridge/lambda/triggerResourceName.ts';
import { fieldsOf } from '../../requests/isRecord.ts';
import { isOfFunction } from '../deploy/deployNames.ts';
import { notificationFilter } from '../notifications/notificationFilters.ts';
import { triggerFromEventBridgePattern } from './readEventBridgePattern.ts';
import { RedeployRefusal } from './refusal.ts';

/** What starts a function, besides the notifications of buckets. */
export interface FunctionStarts {
  /** `target` is the function, or an alias of it. */
  rules: { name: string; eventPattern?: string | undefined; target: string }[];
  mappings: EventSourceMappingConfiguration[];
}

interface Found extends FunctionStarts {
  functionName: string;
  functionArn: string;
  bucketName: string;
  notification: NotificationConfiguration;
}

/**
 * Gives the queue name of a queue ARN, but the alias of an alias ARN: `…:function:resize:live`
 * becomes `live`. Without an ARN it gives an empty string.
 */
const lastOf = (arn = '') => arn.split(':').at(-1)!;

/** Finds the one trigger by which a bucket starts a function. Fails, with the reason, unless a deploy would make the same again. */
export function detectRedeployTrigger({
  functionName,
  functionArn,
  bucketName,
  notification,
  rules: allRules,
  mappings,
}: Found): RedeployTrigger {
  const routes = (notification.LambdaFunctionConfigurations ?? []).filter(({ LambdaFunctionArn }) =>
    isOfFunction(LambdaFunctionArn, { functionArn }),
  );
  const rules = allRules.filter(({ eventPattern }) => namesBucket(eventPattern, bucketName));
  // A queue counts only if one of the given mappings reads from it. Queues that the bucket fills
  // for other consumers are ignored.
  const queues = (notification.QueueConfigurations ?? []).filter(({ QueueArn }) =>
    mappings.some(({ EventSourceArn }) => EventSourceArn === QueueArn),
  );
  const found = [
    ...routes.map(({ Id }) => `S3 notification ${Id || '(unnamed)'}`),
    ...rules.map(({ name }) => `EventBridge rule ${name}`),
    ...queues.map(({ QueueArn }) => `SQS queue ${lastOf(QueueArn)}`),
  ];
  if (found.length === 0) {
    throw new RedeployRefusal(
      `${functionName} has no trigger from ${bucketName}. Open Lambda Builder from the bucket that triggers it.`,
    );
  }
  // Notifications are counted, not kinds: two S3 notifications for `a/` and `b/` to the same
  // function make two, and are refused.
  if (found.length > 1) {
    throw new RedeployRefusal(
      `${functionName} is invoked from ${bucketName} by ${found.length} triggers (${found.join(', ')}). Redeploy recreates one trigger, so it would drop or duplicate the others; edit them in Triggers Management.`,
    );
  }

  const requireEvents = (events: string[] = [], kind: string) => {
    if (events.length > 0) return [...events];
    throw new RedeployRefusal(`The ${kind} notification for ${functionName} has no events.`);
  };
  // `found` has exactly one entry by now, so just one of these three is defined. The branches
  // below rely on that.
  const [route, rule, queue] = [routes[0], rules[0], queues[0]];
  // Matters only for a queue. With a route or a rule, the target is settled before the mapping is
  // looked at.
  const mapping = mappings.find(({ EventSourceArn }) => EventSourceArn === queue?.QueueArn);
  const target = route?.LambdaFunctionArn ?? rule?.target ?? mapping?.FunctionArn;
  // The ARN must match in full, so one that ends in an alias or version is refused here.
  if (target !== functionArn) {
    throw new RedeployRefusal(
      `${found[0]} calls ${lastOf(target)}, a version or alias of ${functionName}. Redeploy would let it call the unpublished code instead.`,
    );
  }
  if (route) {
    return { mode: 's3', events: requireEvents(route.Events, 'S3'), ...filterOf(route) };
  }
  if (rule) {
    const own = triggerResourceName(functionName, 's3', 64);
    if (rule.name !== own) {
      throw new RedeployRefusal(
        `${functionName} is invoked by EventBridge rule ${rule.name}, which Corvane didn't create (Corvane uses ${own}). Redeploy would add a second rule and invoke the function twice.`,
      );
    }
    // Gives nothing when the pattern doesn't fit the events and key filters that a deploy can
    // write, which leads to the refusal below.
    const trigger = triggerFromEventBridgePattern(rule.eventPattern, bucketName);
    if (trigger) return { mode: 'eventbridge', ...trigger };
    throw new RedeployRefusal(
      `EventBridge rule ${rule.name} was edited outside Corvane (its pattern can't be expressed as Builder events and key filters), so Redeploy can't keep it as it is.`,
    );
  }
  // Neither a route nor a rule was found, so the single entry must be a queue.
  const { QueueArn, Events, Filter } = queue!;
  const own = triggerResourceName(functionName, 's3-events', 80);
  if (lastOf(QueueArn) !== own) {
    throw new RedeployRefusal(
      `${functionName} reads SQS queue ${lastOf(QueueArn)}, which Corvane didn't create (Corvane uses ${own}). Redeploy would create a second queue.`,
    );
  }
  // A batching window of 0 is left out like a missing one, since spreading 0 adds no field.
  return {
    mode: 'sqs',
    events: requireEvents(Events, 'SQS'),
    ...filterOf({ Filter }),
    sqsBatchSize: mapping?.BatchSize,
    ...(mapping?.MaximumBatchingWindowInSeconds && {
      sqsBatchingWindowSeconds: mapping.MaximumBatchingWindowInSeconds,
    }),
  };
}

/**
 * Leaves out an empty prefix or suffix altogether, so the trigger has no blank filters.
 */
function filterOf(entry: Parameters<typeof notificationFilter>[0]) {
  const { prefix, suffix } = notificationFilter(entry);
  return { ...(prefix && { prefix }), ...(suffix && { suffix }) };
}

function namesBucket(pattern: string | undefined, bucketName: string): boolean {
  // A rule without a pattern, such as a schedule, gives an empty text that `JSON.parse` rejects,
  // and so counts as not naming the bucket. `{"detail":{"bucket":{"name":["photos"]}}}` does name
  // `photos`.
  try {
    const { name } = fieldsOf(fieldsOf(fieldsOf(JSON.parse(pattern ?? '')).detail).bucket);
    return Array.isArray(name) && name.includes(bucketName);
  } catch {
    return false;
  }
}
