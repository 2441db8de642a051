/*
 * Finds and inspects the SQS queue that buffers S3 events between the bucket and the function,
 * words the notices about a queue that is used again, and supplies the settings for the queue and
 * its mapping. It changes nothing in AWS itself. An inspection first looks at who reads the queue
 * and fails on a foreign function; messages are counted only if this function is not already live
 * and reading. Those counts can then go into the notices.
 */
import type { EventSourceMappingConfiguration, Lambda } from '@aws-sdk/client-lambda';
import type { QueueAttributeName, SQS } from '@aws-sdk/client-sqs';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { buildSqsQueuePolicy, sqsVisibilityTimeout } from '../../trigger-modes/bufferQueue.ts';
import { type DeployNames, failureQueueOf } from '../deployNames.ts';
import { ifThere } from '../ifThere.ts';

export interface BufferQueueState {
  /**
   * Without the mappings that are being deleted.
   */
  mappings: EventSourceMappingConfiguration[];
  /** The one through which the function reads the queue already. */
  ownMapping: EventSourceMappingConfiguration | undefined;
  /** Whether no function reads it any more, while the bucket has gone on filling it. */
  leftover: boolean;
  /**
   * Missing if the messages were not counted, which is so when the live function already reads the
   * queue.
   */
  approximateMessages?: number;
  inFlightMessages: number;
  /** Whether something else than a function may be reading it. */
  otherConsumer: boolean;
}

export async function findQueueUrl(sqs: SQS, QueueName: string): Promise<string | undefined> {
  return (await ifThere(sqs.getQueueUrl({ QueueName })))?.QueueUrl;
}

/** Whether Corvane has made a queue for this bucket. */
export async function isCorvaneQueueForBucket(
  sqs: SQS,
  QueueUrl: string,
  bucketName: string,
): Promise<boolean> {
  // A queue without tags gives an empty object and so counts as not ours.
  const { Tags = {} } = await sqs.listQueueTags({ QueueUrl });
  return Tags.CreatedBy === 'Corvane' && Tags.S3Bucket === bucketName;
}

/** Looks at a queue that a function is to read again. Fails where another function reads it. */
export async function inspectReusedBufferQueue(
  { lambda, sqs }: { lambda: Lambda; sqs: SQS },
  { bufferQueue, functionArn, targetArn }: DeployNames,
  { queueUrl, functionLive }: { queueUrl: string; functionLive: boolean },
): Promise<BufferQueueState> {
  const { name, arn: EventSourceArn } = bufferQueue;
  const { EventSourceMappings = [] } = await lambda.listEventSourceMappings({ EventSourceArn });
  // One that is just being deleted reads nothing any more.
  const mappings = EventSourceMappings.filter(({ State }) => State !== 'Deleting');
  // A mapping may name the function's own ARN or the target ARN that mappingSettings uses; both
  // are this function.
  const isOwn = ({ FunctionArn }: EventSourceMappingConfiguration) =>
    FunctionArn === targetArn || FunctionArn === functionArn;
  const other = mappings.find((mapping) => mapping.FunctionArn && !isOwn(mapping));
  if (other) {
    throw new Error(
      `SQS queue ${name} is already read by another function (${other.FunctionArn}). Remove that mapping or choose another function name.`,
    );
  }
  const ownMapping = mappings.find((mapping) => mapping.UUID && isOwn(mapping));
  // Here the zero means that nothing was counted, not that the queue is empty.
  if (functionLive && ownMapping) {
    return { mappings, ownMapping, leftover: false, inFlightMessages: 0, otherConsumer: false };
  }
  // The order matters, because the counts are taken apart by position below.
  const counted: QueueAttributeName[] = [
    'ApproximateNumberOfMessages',
    'ApproximateNumberOfMessagesNotVisible',
    'ApproximateNumberOfMessagesDelayed',
  ];
  const { Attributes = {} } = await sqs.getQueueAttributes({ QueueUrl: queueUrl, AttributeNames: counted });
  // SQS returns counts as strings, and a missing one becomes NaN and then 0. With 12 visible, 2 in
  // flight and 3 delayed, approximateMessages is 15, inFlightMessages is 2 and otherConsumer is
  // true.
  const [visible, inFlight, delayed] = counted.map((attribute) => Number(Attributes[attribute]) || 0);
  return {
    mappings,
    ownMapping,
    leftover: true,
    approximateMessages: visible! + delayed!,
    inFlightMessages: inFlight!,
    otherConsumer: inFlight! > 0,
  };
}

export function leftoverQueueNotice(queueName: string, approximateMessages = 0): string {
  return `Reuses existing queue ${queueName}, which holds about ${approximateMessages.toLocaleString('en')} unprocessed S3 event notifications (uploads since a function last read the queue)`;
}

export function leftoverQueuePurgeText(purge: boolean, otherConsumer: boolean, inFlight: number): string {
  // Tested before `purge`, so this text appears even if the user has turned purging on.
  if (otherConsumer) {
    return `${inFlight.toLocaleString('en')} more are being read right now although no Lambda function reads this queue: something may still be reading this queue (a worker, a pipe or another service). Purge queue first is disabled; nothing is deleted.`;
  }
  return purge
    ? 'Purge queue first is on: those unprocessed S3 event notifications are deleted before the function starts reading, so those uploads are never processed (cannot be undone).'
    : 'Purge queue first is off: the new function processes those S3 event notifications.';
}

/**
 * 14 days in seconds, against 4 for the buffer queue. SQS counts the age in a standard queue from
 * when a message was first sent, so the dead-letter queue has to keep messages longer.
 */
export const deadLetterAttributes = { MessageRetentionPeriod: '1209600', SqsManagedSseEnabled: 'true' };

/** Where messages go on which the function has failed five times. */
function deadLetterArnOf(params: DeployParams, names: DeployNames): string {
  // A failure queue from the params goes before the queue named for this deploy.
  return failureQueueOf(params) ?? names.deadLetterQueue.arn;
}

export function bufferAttributes(params: DeployParams, names: DeployNames): Record<string, string> {
  const { accountId, partition } = names;
  const queueArn = names.bufferQueue.arn;
  // SQS takes attributes as strings, hence the conversions. The fallback of 30 seconds must match
  // the function's default timeout, or the visibility timeout would be worked out from another
  // value than the function runs with.
  return {
    VisibilityTimeout: String(sqsVisibilityTimeout(params.timeout || 30)),
    MessageRetentionPeriod: '345600',
    SqsManagedSseEnabled: 'true',
    RedrivePolicy: JSON.stringify({
      deadLetterTargetArn: deadLetterArnOf(params, names),
      maxReceiveCount: 5,
    }),
    Policy: buildSqsQueuePolicy({ queueArn, bucketName: params.bucketName, accountId, partition }),
  };
}

/** How the function reads the queue. */
export function mappingSettings({ sqs }: DeployParams, { bufferQueue, targetArn }: DeployNames) {
  // Partial failures are reported per message: if 1 of 10 fails, only that one goes back to the
  // queue, and after five receives it moves to the dead-letter queue. An undefined batching window
  // leaves the choice to Lambda.
  return {
    EventSourceArn: bufferQueue.arn,
    FunctionName: targetArn,
    BatchSize: sqs?.batchSize ?? 10,
    MaximumBatchingWindowInSeconds: sqs?.maxBatchingWindowSeconds,
    FunctionResponseTypes: ['ReportBatchItemFailures' as const],
    Enabled: true,
  };
}
