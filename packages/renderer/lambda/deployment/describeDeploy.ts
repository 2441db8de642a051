/*
 * Composes three lines of text that sum up a deployment: the function's settings, the events with
 * their filters, and what happens to the role, the delivery and any leftover messages. The
 * settings come from the request, and the leftover messages from the review. The last line is
 * joined from fragments that bring their own punctuation.
 */
import type { DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { formatCount } from '../../text/formatNumbers.ts';

/** What the user reads before a deployment costs anything. */
export function describeDeploy(request: DeployParams, review: DeploymentReview): string[] {
  const { runtime, memorySize, timeout, enableXray, events, prefix, suffix, existingRoleArn, roleName } =
    request;
  const role = existingRoleArn
    ? `Uses existing IAM role ${existingRoleArn} without changing it`
    : `Creates or reuses IAM role ${roleName}`;
  // Missing or empty filters are dropped before joining: one event with the prefix in/ and no
  // suffix gives '1 S3 event type(s) · prefix in/'. A request without a trigger mode counts as s3.
  return [
    `${runtime} · ${memorySize} MB · ${timeout}s timeout · X-Ray tracing ${enableXray ? 'active' : 'off'}`,
    [`${events.length} S3 event type(s)`, prefix && `prefix ${prefix}`, suffix && `suffix ${suffix}`]
      .filter(Boolean)
      .join(' · '),
    `${role}${deliveries[request.triggerMode ?? 's3']}${leftovers(review)}`,
  ];
}

/**
 * Each text continues the sentence about the role, so it opens with a comma and closes with a full
 * stop.
 */
const deliveries = {
  s3: ', deploys code, grants invoke permission, and updates the bucket notification.',
  sqs: ', deploys code, and creates or updates an SQS queue plus dead-letter queue (SQS requests are billed separately).',
  eventbridge:
    ', deploys code, and creates an EventBridge rule (S3 events to EventBridge are billed per event).',
};

function leftovers({ plan }: DeploymentReview): string {
  // A plan without a queue gives an empty object here, so no leftover is found and nothing is
  // added to the sentence.
  const { name, leftover } = plan.triggerResources.queue ?? {};
  if (!leftover) return '';
  const fate = leftover.purgeFirst
    ? 'purges them first, so those uploads are never processed'
    : 'the new function processes them';
  // The leading space separates this from the full stop before it. The count is approximate and is
  // worded so.
  return ` Reuses existing queue ${name}, which holds about ${formatCount(leftover.approximateMessages)} unprocessed S3 event notifications; ${fate}.`;
}
