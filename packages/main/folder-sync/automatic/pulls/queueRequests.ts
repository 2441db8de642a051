import {
  DeleteMessageBatchCommand,
  type Message,
  ReceiveMessageCommand,
  SQSClient,
} from '@aws-sdk/client-sqs';
import { withinTime } from '../../../async/withinTime.ts';
import { type AwsServices, awsClientSettings, holdClient } from '../../../connections/index.ts';

/** A queue to which buckets send what happens to their objects. */
export interface Queue {
  url: string;
  region: string;
}

export type QueueRequests = typeof import('./queueRequests.ts');

/** In milliseconds. The queue answers within 10 seconds; nothing else tells of a connection that is dead. */
const longestSilence = 30_000;

/** Waits some seconds for messages. Those that come are hidden from others for a minute. */
export async function receiveMessages(
  services: AwsServices,
  { url, region }: Queue,
  signal: AbortSignal,
): Promise<Message[]> {
  const command = new ReceiveMessageCommand({
    QueueUrl: url,
    MaxNumberOfMessages: 10,
    WaitTimeSeconds: 10,
    VisibilityTimeout: 60,
    MessageSystemAttributeNames: ['ApproximateReceiveCount'],
  });
  const { Messages = [] } = await ask(services, region, signal, (client) =>
    client.send(command, { abortSignal: signal }),
  );
  return Messages;
}

/** Removes messages for good, and answers how many could not be removed. */
export async function deleteMessages(
  services: AwsServices,
  { url, region }: Queue,
  signal: AbortSignal,
  receiptHandles: string[],
): Promise<number> {
  const Entries = receiptHandles.map((ReceiptHandle, index) => ({ Id: String(index), ReceiptHandle }));
  const command = new DeleteMessageBatchCommand({ QueueUrl: url, Entries });
  const { Failed = [] } = await ask(services, region, signal, (client) =>
    client.send(command, { abortSignal: signal }),
  );
  return Failed.length;
}

/** Each request has a client of its own, as the keys may have been renewed since the last one. */
async function ask<Reply>(
  services: AwsServices,
  region: string,
  signal: AbortSignal,
  send: (client: SQSClient) => Promise<Reply>,
): Promise<Reply> {
  signal.throwIfAborted();
  const checkSignIn = holdClient(services);
  const settings = await awsClientSettings(services);
  // The keys go to AWS, whichever host a queue's address names.
  const client = new SQSClient({ ...settings, region, useQueueUrlAsEndpoint: false });
  try {
    checkSignIn();
    return await withinTime(send(client), longestSilence, 'The queue does not answer.');
  } finally {
    client.destroy();
  }
}
