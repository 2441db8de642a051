/*
 * Plans the buffer queue, the dead-letter queue and the event source mapping of an SQS trigger,
 * and changes none of them. Queues are found by name, and findOwnQueue ends the review with an
 * error if one belongs to something else. Only then is a reused buffer queue inspected for
 * leftover messages and other consumers. The findings go into the planned resources, a warning and
 * the snapshot that becomes part of the review's digest.
 */
import type { EventSourceMappingConfiguration } from '@aws-sdk/client-lambda';
import type { PlannedTriggerResources } from '@corvane/bridge/lambda/deploymentReview.ts';
import { failureQueueOf, type NamedResource } from '../deployNames.ts';
import {
  type BufferQueueState,
  bufferAttributes,
  deadLetterAttributes,
  findQueueUrl,
  inspectReusedBufferQueue,
  isCorvaneQueueForBucket,
  leftoverQueueNotice,
  leftoverQueuePurgeText,
  mappingSettings,
} from '../triggers/bufferQueue.ts';
import type { ReviewState } from './reviewState.ts';

interface QueuePlan {
  resources: PlannedTriggerResources;
  purges: boolean;
  warnings: string[];
  snapshot: unknown;
}

/** Tells which queues stand between the bucket and the function. */
export async function planQueues(state: ReviewState): Promise<QueuePlan> {
  const { params, clients, names, existing } = state;
  const { bufferQueue, deadLetterQueue } = names;
  const queueUrl = await findOwnQueue(state, bufferQueue);
  // Without a queue there is nothing to inspect, and undefined then carries through: no purge, no
  // leftover, no warning and no mapping to update.
  const inspected = queueUrl
    ? await inspectReusedBufferQueue(clients, names, { queueUrl, functionLive: !!existing })
    : undefined;
  const isPurgeWanted = params.sqs?.purgeLeftoverQueue === true;
  // A purge takes three things: leftover messages, the user's wish and no other consumer. If
  // another consumer reads the queue, the wish alone changes nothing, and the warning is given
  // that consumer as well.
  const purges = !!inspected?.leftover && isPurgeWanted && !inspected.otherConsumer;
  const failureQueue = failureQueueOf(params);
  // A failure queue from the settings takes the place of the function's own dead-letter queue.
  // That one is then not looked up, and the plan says reuse instead of create or update.
  const deadLetterUrl = failureQueue ? undefined : await findOwnQueue(state, deadLetterQueue);
  const actionOf = (url: string | undefined) => (url ? 'update' : 'create');
  return {
    resources: {
      queue: {
        ...bufferQueue,
        action: actionOf(queueUrl),
        ...(inspected?.leftover && { leftover: leftoverOf(inspected, purges) }),
        attributes: bufferAttributes(params, names),
      },
      deadLetterQueue: failureQueue
        ? { arn: failureQueue, action: 'reuse' }
        : { ...deadLetterQueue, action: actionOf(deadLetterUrl), attributes: deadLetterAttributes },
      mapping: { ...describeMapping(inspected?.ownMapping), ...mappingSettings(params, names) },
    },
    purges,
    warnings: inspected?.leftover
      ? [
          `${leftoverQueueNotice(bufferQueue.name, inspected.approximateMessages)}. ${leftoverQueuePurgeText(isPurgeWanted, inspected.otherConsumer, inspected.inFlightMessages)}`,
        ]
      : [],
    snapshot: { queueUrl, deadLetterUrl, mappings: inspected?.mappings.map(settingsOf) },
  };
}

async function findOwnQueue(
  { params, clients: { sqs } }: ReviewState,
  { name }: NamedResource,
): Promise<string | undefined> {
  const url = await findQueueUrl(sqs, name);
  // Ownership is checked only for a queue that exists. Undefined therefore means that the name is
  // free, and a returned URL that the queue may be reused.
  if (url && !(await isCorvaneQueueForBucket(sqs, url, params.bucketName))) {
    throw new Error(
      `SQS queue ${name} already exists and was not created by Corvane for ${params.bucketName}; choose another function name.`,
    );
  }
  return url;
}

function leftoverOf(
  { approximateMessages = 0, inFlightMessages, otherConsumer }: BufferQueueState,
  purgeFirst: boolean,
) {
  return { approximateMessages, inFlightMessages, otherConsumer, purgeFirst };
}

function describeMapping(mapping: EventSourceMappingConfiguration | undefined) {
  // Without a UUID there is no mapping to change, so the plan shows just the new settings.
  // Otherwise the old batch values sit under before, where the new settings spread after them
  // cannot overwrite them.
  if (!mapping?.UUID) return {};
  const { UUID, BatchSize, MaximumBatchingWindowInSeconds } = mapping;
  return { action: 'update' as const, UUID, before: { BatchSize, MaximumBatchingWindowInSeconds } };
}

/** All of a mapping that only a change makes another. */
function settingsOf({
  LastModified,
  LastProcessingResult,
  State,
  StateTransitionReason,
  ...settings
}: EventSourceMappingConfiguration) {
  return settings;
}
