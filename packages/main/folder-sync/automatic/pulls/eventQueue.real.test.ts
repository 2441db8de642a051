/*
 * Follows changes in a test bucket through its notifications and an SQS queue to the pulls they
 * cause. The first test uses the harness that only logs pulls, and checks which paths are named;
 * the second lets a file really arrive in a folder. Both wait for the first full pull before they
 * change anything, and end once the queue is empty.
 */
import { existsSync, readFileSync } from 'node:fs';
import {
  CopyObjectCommand,
  DeleteObjectCommand,
  PutBucketNotificationConfigurationCommand,
} from '@aws-sdk/client-s3';
import { CreateQueueCommand, GetQueueAttributesCommand, SQSClient } from '@aws-sdk/client-sqs';
import { expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { testBucket } from '../../../testing/testBucket.ts';
import { TestFolderSync } from '../../testFolderSync.ts';
import { TestAutomaticSyncs } from '../testAutomaticSyncs.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { put } = testBucket(aws);
const queue = new SQSClient(aws);

/** Makes a queue that hears of all that happens in the bucket. */
async function makeQueue(): Promise<void> {
  await queue.send(new CreateQueueCommand({ QueueName: 'events' }));
  const QueueConfigurations = [
    {
      QueueArn: 'arn:aws:sqs:us-east-1:123456789012:events',
      Events: ['s3:ObjectCreated:*' as const, 's3:ObjectRemoved:*' as const],
    },
  ];
  const NotificationConfiguration = { QueueConfigurations };
  await aws
    .client()
    .send(new PutBucketNotificationConfigurationCommand({ Bucket: 'photos', NotificationConfiguration }));
}

/** How many messages are in the queue, also hidden ones. */
async function countMessages(): Promise<number> {
  const { Attributes = {} } = await queue.send(
    new GetQueueAttributesCommand({
      QueueUrl: 'https://sqs.us-east-1.amazonaws.com/123456789012/events',
      AttributeNames: ['All'],
    }),
  );
  // Received messages are only hidden until they are deleted, so both numbers have to be added: 0
  // means that all were removed. A missing attribute gives NaN, which never passes for 0.
  const { ApproximateNumberOfMessages, ApproximateNumberOfMessagesNotVisible } = Attributes;
  return Number(ApproximateNumberOfMessages) + Number(ApproximateNumberOfMessagesNotVisible);
}

test('what another computer changes is pulled as soon as the queue tells of it', async () => {
  await makeQueue();
  const syncs = new TestAutomaticSyncs();
  onTestFinished(() => syncs[Symbol.dispose]());
  syncs.session.signIn(aws.credentials);
  // Keys go to no other host than that of AWS.
  const remoteEventQueueUrl = 'https://elsewhere.invalid/123456789012/events';
  syncs.automatic.arm(syncs.add('photos', { autoSync: false, remoteEventQueueUrl }));
  const pull = 'automatic pull of photos';
  // Each attempt empties the log, so the one that passes has seen this pull and nothing else
  // beside it.
  await expect.poll(() => syncs.takeLog()).toEqual([pull]);

  await put('copy/a ä+b', 'new');
  await expect.poll(() => syncs.takeLog()).toEqual([`${pull} a ä+b`]);
  // CopySource has to be URL-encoded, unlike Key: the space becomes %20, ä becomes %C3%A4 and the
  // plus sign %2B.
  const copy = { Bucket: 'photos', Key: 'copy/c', CopySource: 'photos/copy/a%20%C3%A4%2Bb' };
  await aws.client().send(new CopyObjectCommand(copy));
  await expect.poll(() => syncs.takeLog()).toEqual([`${pull} c`]);
  // Lies outside the profile's prefix, so it must cause no pull, though its message has to leave
  // the queue too.
  await put('elsewhere/d', 'new');
  await aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key: 'copy/c' }));
  await expect.poll(() => syncs.takeLog()).toEqual([`${pull} c`]);
  await expect.poll(countMessages).toBe(0);
  expect(syncs.takeLog()).toEqual([]);
});

test('a file that another computer saves is in the folder at once, and no other is looked for', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeQueue();
  sync.automatic.arm(
    sync.store.profiles.updateProfile('photos', {
      autoSync: false,
      remoteEventQueueUrl: 'https://sqs.us-east-1.amazonaws.com/123456789012/events',
    })!,
  );
  await expect.poll(() => aws.requests('ListObjectsV2').length).toBe(1);
  // The listener is at work from here on, so the file below can only come by way of a message.
  await expect.poll(() => aws.requests('ReceiveMessage').length).toBeGreaterThan(0);
  await put('copy/days/1', 'Lisbon');
  const path = `${sync.folder}/days/1`;
  // Looks for the file first, because reading it before it has arrived would throw.
  await expect.poll(() => existsSync(path) && readFileSync(path, 'utf8')).toBe('Lisbon');
  const lists = aws.requests('ListObjectsV2').map(({ query }) => query.prefix);
  // The full pull lists the whole prefix once; the one caused by the message lists just the path
  // it names.
  expect(lists).toEqual(['copy/', 'copy/days/1']);
  await expect.poll(countMessages).toBe(0);
});
