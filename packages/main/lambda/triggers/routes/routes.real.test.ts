/*
 * Runs the trigger request against a test AWS with a bucket that tells two queue entries, a topic
 * and EventBridge. The first read must follow them to the function 'resize'. Then two lookups are
 * made to fail, and the second read must still answer, with warnings in place of what it couldn't
 * see. The steps build on each other, so their order matters.
 */
import { EventBridge } from '@aws-sdk/client-eventbridge';
import { Lambda } from '@aws-sdk/client-lambda';
import { PutBucketNotificationConfigurationCommand } from '@aws-sdk/client-s3';
import { SQS } from '@aws-sdk/client-sqs';
import { expect, test } from 'vitest';
import type { AwsRequest } from '../../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const place = { region: aws.region, credentials: aws.credentials, endpoint: aws.endpoint };
/**
 * Only the first colon is replaced, which puts region and account after the service: 'sqs:uploads'
 * becomes 'arn:aws:sqs:us-east-1:123456789012:uploads'.
 */
const arn = (rest: string) => `arn:aws:${rest.replace(':', ':us-east-1:123456789012:')}`;

test("finds what a bucket's events start by way of queues, topics and rules, and says what it could not see", async () => {
  const functionArn = await makeFunction(aws.client(), { FunctionName: 'resize' });
  await new SQS(place).createQueue({ QueueName: 'uploads' });
  const EventSourceArn = arn('sqs:uploads');
  await new Lambda(place).createEventSourceMapping({ FunctionName: functionArn, EventSourceArn });
  const events = new EventBridge(place);
  const putRule = async (Name: string, detail: object) => {
    const EventPattern = JSON.stringify({ source: ['aws.s3'], 'detail-type': ['Object Created'], detail });
    await events.putRule({ Name, EventPattern });
    await events.putTargets({ Rule: Name, Targets: [{ Id: 'a', Arn: functionArn }] });
  };
  const key = [{ prefix: 'images/' }, { suffix: '.png' }];
  // Differs from the next rule in the bucket name. The expected list of routes must match in
  // length, so 'others' turning up in it would fail the test.
  await putRule('ours', { bucket: { name: ['photos'] }, object: { key } });
  await putRule('others', { bucket: { name: ['films'] } });
  // Both entries use one queue with different prefixes, to show that they stay two routes but cost
  // one lookup.
  const queue = (Id: string, prefix: string) => ({
    Id,
    QueueArn: EventSourceArn,
    Events: ['s3:ObjectCreated:*' as const],
    Filter: { Key: { FilterRules: [{ Name: 'prefix' as const, Value: prefix }] } },
  });
  const news = { Id: 'news', TopicArn: arn('sns:news'), Events: ['s3:ObjectRemoved:*' as const] };
  // The empty EventBridgeConfiguration is what turns EventBridge on. Without it the rules would
  // not be looked at.
  await aws.client().send(
    new PutBucketNotificationConfigurationCommand({
      Bucket: 'photos',
      NotificationConfiguration: {
        QueueConfigurations: [queue('one', 'a/'), queue('two', 'b+c/')],
        TopicConfigurations: [news],
        EventBridgeConfiguration: {},
      },
    }),
  );

  using session = new TestLambda(aws.credentials);
  const read = () =>
    session.api.lambdaBuilderGetS3NotificationConfig({
      bucketName: 'photos',
      region: 'us-east-1',
      includeRoutes: true,
    });
  const consumers = [{ arn: functionArn, kind: 'lambda' }];
  const ofQueue = { kind: 'sqs', destinationArn: EventSourceArn, consumers };
  // The prefix written as 'b+c/' is expected back as 'b c/', so a plus in a stored filter must be
  // read as a space.
  expect(await read()).toMatchObject({
    routeWarnings: [],
    eventRoutes: [
      { ...ofQueue, id: 'one', prefix: 'a/' },
      { ...ofQueue, id: 'two', prefix: 'b c/' },
      { kind: 'sns', id: 'news', events: news.Events, consumers: [] },
      {
        kind: 'eventbridge',
        id: 'ours',
        events: ['Object Created'],
        keyFilter: 'starts with images/ or ends with .png',
        matchesAllBuckets: false,
        consumers,
      },
    ],
  });
  const isLookup = ({ method, path }: AwsRequest) =>
    method === 'GET' && path.includes('event-source-mappings');
  // Counted before the second read, which makes lookups of its own. A count of two would mean that
  // the shared queue was asked about twice.
  expect(aws.requests(isLookup)).toHaveLength(1);

  const refusal = { status: 403, code: 'AccessDeniedException', message: 'No' };
  // From here on, listing mappings and listing rules are both refused, while reading the bucket's
  // own configuration still works.
  aws.fault(isLookup, refusal);
  aws.fault('ListRules', refusal);
  // One warning covers both entries of the queue. The rule's route is gone altogether, whereas the
  // queue routes stay and are marked as unknown.
  expect(await read()).toMatchObject({
    routeWarnings: [
      "Couldn't list the functions reading queue uploads: AccessDeniedException",
      "Couldn't list EventBridge rules in us-east-1: AccessDeniedException",
    ],
    eventRoutes: [
      { id: 'one', consumersUnknown: true },
      { id: 'two', consumersUnknown: true },
      { id: 'news' },
    ],
  });
});
