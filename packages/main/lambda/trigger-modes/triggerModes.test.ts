/*
 * Checks the pure functions behind the ways a bucket can start a function: the EventBridge
 * pattern, the queue policy and timeout, the key filter and the backfill event. None of them needs
 * AWS, so inputs are compared directly with the values they produce.
 */
import { expect, test } from 'vitest';
import { buildBackfillEvent } from './backfillEvent.ts';
import { buildSqsQueuePolicy, sqsVisibilityTimeout } from './bufferQueue.ts';
import { buildEventBridgePattern, eventBridgeDetailTypes } from './eventBridgePattern.ts';
import { keyMatchesFilter } from './keyMatchesFilter.ts';

// Two events with one counterpart give it once, and results are sorted whatever the order asked.
// 's3:ObjectRestore:*' fits none of the narrower beginnings and falls through to the general entry
// with all three types. Events without a counterpart give an empty list, not an error.
test.each([
  [['s3:ObjectCreated:*', 's3:ObjectCreated:Put'], ['Object Created']],
  [
    ['s3:ObjectRestore:*', 's3:ObjectTagging:Delete'],
    ['Object Restore Completed', 'Object Restore Expired', 'Object Restore Initiated', 'Object Tags Deleted'],
  ],
  [['s3:ObjectTagging:*'], ['Object Tags Added', 'Object Tags Deleted']],
  [
    ['s3:LifecycleExpiration:Delete', 's3:LifecycleTransition', 's3:IntelligentTiering'],
    ['Object Access Tier Changed', 'Object Deleted', 'Object Storage Class Changed'],
  ],
  [['s3:ObjectAcl:Put', 's3:ReducedRedundancyLostObject'], []],
])('EventBridge tells of %j as %j', (events, detailTypes) => {
  expect(eventBridgeDetailTypes(events)).toEqual(detailTypes);
});

test('EventBridge does not tell of replication', () => {
  // A single replication event fails the whole list, though the other one could be translated.
  // Dropping it would leave a trigger that silently misses events.
  const events = ['s3:ObjectCreated:*', 's3:Replication:OperationFailedReplication'];
  expect(() => eventBridgeDetailTypes(events)).toThrow(
    'Replication events are not delivered to EventBridge; use the direct S3 trigger.',
  );
});

// Only a filter with both ends needs a wildcard, and there stars and backslashes of the key are
// escaped. The prefix a*\b and the suffix * become a\*\\b*\*, in which just the star between them
// is free. Without either end the pattern has no object part.
test.each([
  ['my photos/', '.jpg', { wildcard: 'my photos/*.jpg' }],
  ['a*\\b', '*', { wildcard: 'a\\*\\\\b*\\*' }],
  ['my photos/', '', { prefix: 'my photos/' }],
  [undefined, '.jpg', { suffix: '.jpg' }],
  ['', '', undefined],
])('a rule for the keys from %j to %j', (prefix, suffix, matcher) => {
  expect(
    buildEventBridgePattern({ bucketName: 'b', events: ['s3:ObjectCreated:*'], prefix, suffix }),
  ).toEqual({
    source: ['aws.s3'],
    'detail-type': ['Object Created'],
    detail: { bucket: { name: ['b'] }, ...(matcher && { object: { key: [matcher] } }) },
  });
});

test('only the events of one bucket of this account come into the queue', () => {
  const queueArn = 'arn:aws-cn:sqs:cn-north-1:123456789012:q';
  const policy = buildSqsQueuePolicy({
    queueArn,
    bucketName: 'b',
    accountId: '123456789012',
    partition: 'aws-cn',
  });
  // Compared as text, so the order of the fields counts too. The partition of the bucket ARN has
  // to be aws-cn like that of the queue, or the condition would never match.
  expect(policy).toBe(
    '{"Version":"2012-10-17","Statement":[{"Sid":"AllowS3BucketNotifications","Effect":"Allow",' +
      '"Principal":{"Service":"s3.amazonaws.com"},"Action":"sqs:SendMessage",' +
      '"Resource":"arn:aws-cn:sqs:cn-north-1:123456789012:q","Condition":{' +
      '"ArnLike":{"aws:SourceArn":"arn:aws-cn:s3:::b"},"StringEquals":{"aws:SourceAccount":"123456789012"}}}]}',
  );
  // Six times the function's timeout, within bounds: 3 gives 18 and is raised to 30, 30 gives 180,
  // 900 gives 5400, and 10,000 gives 60,000 and is cut to the 12 hours that SQS allows.
  expect([3, 30, 900, 10_000].map(sqsVisibilityTimeout)).toEqual([30, 180, 5400, 43_200]);
});

// Case counts, and a missing end matches everything. In 'aba' prefix and suffix share the b, which
// is allowed because each end is checked by itself.
test.each([
  ['photos/a.jpg', 'photos/', '.jpg', true],
  ['Photos/a.jpg', 'photos/', '', false],
  ['photos/a.png', undefined, '.jpg', false],
  ['aba', 'ab', 'ba', true],
  ['', undefined, undefined, true],
])('whether %j lies between %j and %j', (key, prefix, suffix, matches) => {
  expect(keyMatchesFilter(key, prefix, suffix)).toBe(matches);
});

test('a function gets an older object as a new one', () => {
  const { Records } = buildBackfillEvent({
    bucketName: 'b',
    region: 'cn-north-1',
    partition: 'aws-cn',
    key: 'my photos/1+1=é.jpg',
    size: 5,
    eTag: '"abc"',
  });
  // The time is that of the call, so only its form can be checked. No version was given, and the
  // object has no versionId.
  expect(Records).toEqual([
    {
      eventVersion: '2.1',
      eventSource: 'aws:s3',
      awsRegion: 'cn-north-1',
      eventTime: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
      eventName: 'ObjectCreated:Put',
      userIdentity: { principalId: 'CORVANE-BACKFILL' },
      requestParameters: { sourceIPAddress: '127.0.0.1' },
      responseElements: { 'x-amz-request-id': 'CORVANE-BACKFILL', 'x-amz-id-2': 'CORVANE-BACKFILL' },
      s3: {
        s3SchemaVersion: '1.0',
        configurationId: 'corvane-backfill',
        bucket: {
          name: 'b',
          ownerIdentity: { principalId: 'CORVANE-BACKFILL' },
          arn: 'arn:aws-cn:s3:::b',
        },
        object: { key: 'my+photos/1%2B1%3D%C3%A9.jpg', size: 5, eTag: 'abc', sequencer: '0' },
      },
    },
  ]);
});
