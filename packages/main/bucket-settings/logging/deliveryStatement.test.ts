/*
 * Checks, without any request, how a statement for log delivery is built, recognised among others,
 * added to a policy and compared. `wanted` is built once and is the yardstick of the tests below;
 * `general` is a much wider statement that the table varies by one member at a time. Both are
 * shared, so a test must not change them.
 */
import { expect, test } from 'vitest';
import {
  buildLoggingDeliveryStatement,
  comparable,
  grantsLogDelivery,
  mergeLoggingDeliveryStatement,
} from './deliveryStatement.ts';

/**
 * The dot and the dash are there to be dropped from the Sid, and `aws-cn` shows that both ARNs
 * take the given partition.
 */
const wanted = buildLoggingDeliveryStatement({
  sourceBucket: 'web.logs-2',
  targetBucket: 't1',
  targetPrefix: 'logs/2024/',
  accountId: '123456789012',
  partition: 'aws-cn',
});
const Principal = { Service: ['ec2.amazonaws.com', 'logging.s3.amazonaws.com'] };
/**
 * Without a condition there is nothing that could fail to be met.
 */
const general = { Effect: 'Allow', Principal, Action: 's3:*', Resource: 'arn:aws-cn:s3:::t1/*' };

test('lets S3 write the logs of one bucket of one account below a prefix', () => {
  expect(wanted).toEqual({
    Sid: 'S3ServerAccessLogsweblogs2',
    Effect: 'Allow',
    Principal: { Service: 'logging.s3.amazonaws.com' },
    Action: 's3:PutObject',
    Resource: 'arn:aws-cn:s3:::t1/logs/2024/*',
    Condition: {
      ArnLike: { 'aws:SourceArn': 'arn:aws-cn:s3:::web.logs-2' },
      StringEquals: { 'aws:SourceAccount': '123456789012' },
    },
  });
});

test.each<[boolean, string, unknown]>([
  [true, 'the statement itself', wanted],
  [true, 'all actions on the whole bucket', general],
  [true, 'a folder above', { ...general, Resource: ['x', 'arn:aws-cn:s3:::t?/l*gs/*'] }],
  [false, 'a folder beside', { ...general, Resource: 'arn:aws-cn:s3:::t1/logs/2023/*' }],
  [false, 'a folder below', { ...general, Resource: 'arn:aws-cn:s3:::t1/logs/2024/web/*' }],
  [false, 'one object', { ...general, Resource: 'arn:aws-cn:s3:::t1/logs/2024/' }],
  [false, 'other actions', { ...general, Action: ['s3:Get*', 's3:PutObjectAcl'] }],
  [false, 'a denial', { ...general, Effect: 'Deny' }],
  [false, 'all but some objects', { ...general, NotResource: 'arn:aws-cn:s3:::t1/logs/*' }],
  [false, 'everybody', { ...general, Principal: '*' }],
  [false, 'no statement', null],
  [
    true,
    'this account',
    { ...general, Condition: { StringEquals: { 'aws:SourceAccount': ['123456789012'] } } },
  ],
  [true, 'like buckets', { ...general, Condition: { ArnLike: { 'aws:SourceArn': 'arn:aws-cn:s3:::web*' } } }],
  [
    false,
    'another bucket',
    { ...general, Condition: { ArnLike: { 'aws:SourceArn': 'arn:aws-cn:s3:::web' } } },
  ],
  [
    false,
    'a bucket that is called "web*"',
    { ...general, Condition: { StringEquals: { 'aws:SourceArn': 'arn:aws-cn:s3:::web*' } } },
  ],
  [false, 'another condition', { ...general, Condition: { Bool: { 'aws:SecureTransport': 'true' } } }],
  [
    false,
    'all but this',
    { ...general, Condition: { ArnNotLike: { 'aws:SourceArn': 'arn:aws-cn:s3:::web*' } } },
  ],
])('counts as permission: %s, for %s', (counts, _, statement) => {
  expect(grantsLogDelivery(statement, wanted)).toBe(counts);
});

test('looks at a pattern made to take for ever only once', () => {
  // The closing star gets the pattern past the check of its end and into the matcher. The folder
  // has two letters "a", not 5000, so the answer is no; a matcher that tries every way to split
  // the text would hang here.
  const Resource = `${'*a'.repeat(5000)}*`;
  expect(grantsLogDelivery({ ...general, Resource }, wanted)).toBe(false);
});

test('adds a statement to a policy, all of which stays', () => {
  // The same Sid forces another name: counting starts at 2, and that goes behind the 2 which the
  // name already ends in.
  const other = { Sid: wanted.Sid, Effect: 'Deny' };
  const old = { Id: 'old', Statement: other, Version: '2008-10-17' };
  const first = mergeLoggingDeliveryStatement(old, wanted);
  expect(first.added).toEqual({ ...wanted, Sid: 'S3ServerAccessLogsweblogs22' });
  // Compared as text, so that the order of the members counts as well.
  expect(JSON.stringify(first.policy)).toBe(
    JSON.stringify({ Id: 'old', Statement: [other, first.added], Version: '2008-10-17' }),
  );
  const second = mergeLoggingDeliveryStatement(first.policy, wanted);
  expect(second.policy.Statement).toEqual([other, first.added, second.added]);
  expect(second.added.Sid).toBe('S3ServerAccessLogsweblogs23');
  expect(mergeLoggingDeliveryStatement(null, wanted).policy).toEqual({
    Version: '2012-10-17',
    Statement: [wanted],
  });
});

test('knows a statement again that is written in another way', () => {
  const { Sid, Condition, ...rest } = wanted;
  const stored = { Condition, ...rest, Action: ['s3:PutObject'], Sid };
  expect(comparable(stored)).toEqual(comparable(wanted));
  expect(comparable({ ...stored, Action: ['s3:PutObject', 's3:GetObject'] })).not.toEqual(comparable(wanted));
});
