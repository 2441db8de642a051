/*
 * Checks which notifications of a bucket collide with a proposed one, and how that is put into
 * words, without a call to S3. One fixture, `found`, goes through the conflict search with
 * different proposals, and the conflicts of the second test then feed the message. The last test
 * writes a prefix in the form S3 keeps and reads it back.
 */
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import {
  findBucketNotificationConflicts,
  notificationConflictMessage,
  type ProposedNotification,
} from './notificationConflicts.ts';
import { notificationFilter, toNotificationFilter } from './notificationFilters.ts';

/**
 * For Lambda the name carries `function:` in front; the messages show just what follows the last
 * colon.
 */
const arn = (kind: string, name: string) => `arn:aws:${kind}:eu-west-1:123456789012:${name}`;
/**
 * Both rules are present even when empty, and an empty prefix or suffix admits all keys.
 */
const filter = (prefix = '', suffix = '') => ({
  // As S3 answers it.
  Key: {
    FilterRules: [
      { Name: 'Prefix' as never, Value: prefix },
      { Name: 'Suffix' as never, Value: suffix },
    ],
  },
});
/**
 * `idle` has no events, so it can never conflict, not even with a proposal for all keys. The
 * prefix of `my news` is encoded and has to be read as `my news/ü/` before it is compared.
 */
const found: NotificationConfiguration = {
  EventBridgeConfiguration: {},
  LambdaFunctionConfigurations: [
    {
      Id: 'logs',
      LambdaFunctionArn: arn('lambda', 'function:logs'),
      Events: ['s3:ObjectCreated:Put'],
      Filter: filter('logs/'),
    },
    { Id: 'idle', LambdaFunctionArn: arn('lambda', 'function:idle'), Events: undefined },
  ],
  QueueConfigurations: [
    {
      Id: 'audit',
      QueueArn: arn('sqs', 'audit'),
      Events: ['s3:ObjectRemoved:*'],
      Filter: filter('', '.csv'),
    },
  ],
  TopicConfigurations: [
    {
      Id: 'my news',
      TopicArn: arn('sns', 'news'),
      Events: ['s3:ObjectCreated:*'],
      Filter: filter('my+news/%C3%BC/'),
    },
  ],
};

// A conflict needs an overlap of events, prefixes and suffixes at once. `logs/2024/` starts with
// `logs/` and `ObjectCreated:*` covers `ObjectCreated:Put`, so `logs` is found, while
// `ObjectCreated:Copy` on `logs/` shares no event with it.
test.each<[string, ProposedNotification, string[]]>([
  ['another folder', { events: ['s3:ObjectCreated:*'], prefix: 'images/' }, []],
  ['a folder within', { events: ['s3:ObjectCreated:*'], prefix: 'logs/2024/' }, ['logs']],
  ['a folder around, as typed', { events: ['s3:ObjectCreated:Copy'], prefix: 'my news/' }, ['my news']],
  ['another event', { events: ['s3:ObjectCreated:Copy'], prefix: 'logs/' }, []],
  ['all events but with another end', { events: ['s3:ObjectRemoved:Delete'], suffix: '.png' }, []],
  ['an end within an end', { events: ['s3:ObjectRemoved:Delete'], suffix: 'csv' }, ['audit']],
  ['all keys', { events: ['s3:ObjectCreated:*', 's3:ObjectRemoved:*'] }, ['logs', 'audit', 'my news']],
])('finds with which notifications S3 would refuse one for %s', (_, proposed, ids) => {
  // The order counts too: Lambda functions come first, then queues, then topics.
  expect(findBucketNotificationConflicts(found, proposed).map(({ id }) => id)).toEqual(ids);
});

test('only the notification that is replaced does not count, and the others are named as people know them', () => {
  const proposed = { events: ['s3:ObjectCreated:*', 's3:ObjectRemoved:*'] };
  // An id is ignored only together with its kind: `audit` is a queue, so the entry that calls it a
  // Lambda function leaves it in the result.
  const ignored = [
    { kind: 'lambda' as const, id: 'logs' },
    { kind: 'lambda' as const, id: 'audit' },
  ];
  const conflicts = findBucketNotificationConflicts(found, proposed, ignored);
  expect(conflicts[0]).toEqual({
    id: 'audit',
    kind: 'sqs',
    functionArn: arn('sqs', 'audit'),
    destinationArn: arn('sqs', 'audit'),
    events: ['s3:ObjectRemoved:*'],
    filter: { prefix: '', suffix: '.csv' },
  });
  expect(notificationConflictMessage(conflicts)).toBe(
    'This trigger overlaps 2 existing notifications: "audit" (SQS queue audit; ObjectRemoved:* on *.csv); "my news" (SNS topic news; ObjectCreated:* on my news/ü/*). S3 allows only one notification per event for any object key. Narrow the prefix or suffix, choose different events, or remove the other notification first.',
  );
  expect(notificationConflictMessage(conflicts.slice(0, 1))).toMatch(
    /^This trigger overlaps an existing notification: /,
  );
});

// A space becomes `+`, so a real plus has to become `%2B`, or reading back would turn it into a
// space. The slash stays as it is.
test.each([
  ['my photos/', 'my+photos/'],
  ['50% off+more/', '50%25+off%2Bmore/'],
  ['Bücher & more=all/', 'B%C3%BCcher+%26+more%3Dall/'],
])('writes %s as AWS matches it, and reads it back', (prefix, value) => {
  const written = toNotificationFilter({ prefix });
  expect(written).toEqual({ Key: { FilterRules: [{ Name: 'prefix', Value: value }] } });
  expect(notificationFilter({ Filter: written })).toEqual({ prefix });
});
