/*
 * Deploys a function with its role and triggers to a test AWS, cleans it up and checks both the
 * answer and what is left standing. Before each test the bucket gets two routes to `resize`, one
 * to another function, a topic and EventBridge, so that a cleanup that takes too much shows up.
 * The tests then cover a full cleanup and its repetition, roles that must stay, leftovers that are
 * only named, and steps that fail.
 */
import { EventBridge } from '@aws-sdk/client-eventbridge';
import { IAM } from '@aws-sdk/client-iam';
import { Lambda } from '@aws-sdk/client-lambda';
import {
  GetBucketNotificationConfigurationCommand,
  type NotificationConfiguration,
  PutBucketNotificationConfigurationCommand,
} from '@aws-sdk/client-s3';
import { SQS } from '@aws-sdk/client-sqs';
import type { CleanupAsked, CleanupResult } from '@corvane/bridge/lambda/cleanup.ts';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const s3 = aws.client();
const place = { region: aws.region, credentials: aws.credentials };
const [iam, lambda] = [new IAM(place), new Lambda(place)];
const resize = 'arn:aws:lambda:us-east-1:123456789012:function:resize';
const resizeRole = { roleName: 'resize-role', region: 'us-east-1' };

/**
 * Each route has a prefix of its own, made from its id, because S3 refuses overlapping filters for
 * the same event.
 */
const route = (Id: string, LambdaFunctionArn: string) => ({
  Id,
  LambdaFunctionArn,
  Events: ['s3:ObjectCreated:*' as const],
  Filter: { Key: { FilterRules: [{ Name: 'prefix' as const, Value: `${Id}/` }] } },
});
/**
 * Replaces the bucket's whole notification configuration. The destinations are not validated,
 * since the setup names a topic that it does not create.
 */
const write = (NotificationConfiguration: NotificationConfiguration) =>
  s3.send(
    new PutBucketNotificationConfigurationCommand({
      Bucket: 'photos',
      SkipDestinationValidation: true,
      NotificationConfiguration,
    }),
  );
/**
 * Drops the metadata, which differs with each response, so that two reads can be compared as a
 * whole.
 */
const read = async () => {
  const command = new GetBucketNotificationConfigurationCommand({ Bucket: 'photos' });
  const { $metadata, ...found } = await s3.send(command);
  return found;
};
/**
 * Any rejection counts as absent, not just a missing resource.
 */
const isThere = (what: Promise<unknown>) => what.then(Boolean, () => false);
/**
 * Answers for the function first and its role second, so `[false, true]` means that only the role
 * is left.
 */
const stand = async () => [
  await isThere(lambda.getFunction({ FunctionName: 'resize' })),
  await isThere(iam.getRole({ RoleName: 'resize-role' })),
];

let api: TestLambda['api'];
beforeEach(async () => {
  const session = new TestLambda(aws.credentials);
  onTestFinished(() => session[Symbol.dispose]());
  ({ api } = session);
  const role = await api.lambdaBuilderCreateExecutionRole({ ...resizeRole, bucketName: 'photos' });
  await api.lambdaBuilderDeployFunction({
    functionName: 'resize',
    region: 'us-east-1',
    runtime: 'nodejs24.x',
    handler: 'index.handler',
    roleArn: 'roleArn' in role ? role.roleArn : '',
    code: 'export const handler = () => {}',
  });
  const other = await makeFunction(s3, { FunctionName: 'other', bucket: 'photos' });
  const news = {
    Id: 'news',
    TopicArn: 'arn:aws:sns:us-east-1:123456789012:news',
    Events: ['s3:ObjectRemoved:*' as const],
  };
  // Route `b` goes to the alias `live` of `resize` and has to be recognised as its own; `c`
  // belongs to `other`.
  await write({
    LambdaFunctionConfigurations: [route('a', resize), route('b', `${resize}:live`), route('c', other)],
    TopicConfigurations: [news],
    EventBridgeConfiguration: {},
  });
  // Forgets the requests of the setup, which made a role, so that a test can check that the
  // cleanup itself sent none to IAM.
  aws.reset();
});

const clean = async (more: Partial<CleanupAsked> = {}) =>
  (await api.lambdaBuilderCleanupWorkflow({
    functionName: 'resize',
    bucketName: 'photos',
    region: 'us-east-1',
    ...more,
  })) as CleanupResult;

test('a function goes with its triggers and its own role, and nothing else', async () => {
  const before = await read();
  expect(await clean({ roleName: 'resize-role' })).toMatchObject({
    success: true,
    successes: [
      "Remove function's S3 notifications",
      'Delete Lambda function',
      'Delete owned IAM role and policies',
    ],
    manualCleanup: [],
    rollbackStatus: 'completed',
    removedTriggerIds: ['a', 'b'],
    removedOrphanTriggerIds: [],
  });
  expect(await stand()).toEqual([false, false]);
  // Without `a` and `b` only `c` remains. The comparison with `before` also proves that the topic
  // and EventBridge were kept.
  const LambdaFunctionConfigurations = before.LambdaFunctionConfigurations!.slice(2);
  expect(await read()).toEqual({ ...before, LambdaFunctionConfigurations });
  // A second cleanup succeeds as well: what is already absent counts as done.
  expect((await clean({ roleName: 'resize-role' })).successes).toEqual([
    "Remove function's S3 notifications",
    'Delete Lambda function (already absent)',
    'Delete owned IAM role and policies (already absent)',
  ]);
});

test("another function's role stays, also when it is called like this one's", async () => {
  const Tags = [{ Key: 'CorvaneFunction', Value: 'other' }];
  // The role keeps its name, but its tag now gives it to `other`. The tag decides, so the function
  // goes and the role stays.
  await iam.tagRole({ RoleName: 'resize-role', Tags });
  expect((await clean({ roleName: 'resize-role' })).successes.at(-1)).toBe(
    'Retain role resize-role (resize-role is not a role Corvane created for resize; it was left unchanged)',
  );
  expect(await stand()).toEqual([false, true]);
  // Here the role that is asked for is not the one that the function runs as, which is reason
  // enough to keep it.
  expect((await clean({ functionName: 'other', roleName: 'resize-role' })).successes.at(-1)).toContain(
    'The function runs as role other-role, not resize-role',
  );
  expect(await stand()).toEqual([false, true]);
});

test('what a bucket still fills or nobody needs any more is named', async () => {
  await new EventBridge(place).putRule({ Name: 'corvane-resize-s3', EventPattern: '{"source":["aws.s3"]}' });
  await new SQS(place).createQueue({ QueueName: 'corvane-resize-s3-events' });
  const QueueArn = 'arn:aws:sqs:us-east-1:123456789012:corvane-resize-s3-events';
  // This write also removes the three routes of the setup, leaving the queue as the only
  // destination.
  await write({ QueueConfigurations: [{ QueueArn, Events: ['s3:ObjectCreated:*'] }] });
  const { success, manualCleanup } = await clean();
  // Leftovers do not make a cleanup fail; they are listed for the user to remove.
  expect(success).toBe(true);
  expect(manualCleanup.map(({ type, identifier }) => [type, identifier])).toEqual([
    ['role', 'arn:aws:iam::123456789012:role/resize-role'],
    ['rule', 'arn:aws:events:us-east-1:123456789012:rule/corvane-resize-s3'],
    ['notification', `s3://photos → ${QueueArn}`],
    ['queue', QueueArn],
  ]);
  // No role was asked for, so the function's role is named from what Lambda tells, without a
  // request to IAM.
  expect(aws.requests({ service: 'iam' })).toEqual([]);
});

test('after a step that fails all that depends on it stays, and is named', async () => {
  const before = await read();
  // Trigger `c` starts `other`, so the first step refuses. The function and the role then add an
  // error each, which makes three.
  const asked = { roleName: 'resize-role', triggerId: 'c' };
  expect(await clean(asked)).toMatchObject({
    success: false,
    rollbackStatus: 'incomplete',
    errors: [expect.stringContaining('belongs to another function'), expect.any(String), expect.any(String)],
    manualCleanup: [{ type: 'notification' }, { type: 'function' }, { type: 'role' }],
  });
  // The refusal comes before anything is written, so even the function's own routes are still
  // there.
  expect(await read()).toEqual(before);
  aws.fault(({ method, service }) => method === 'DELETE' && service === 'lambda', {
    status: 403,
    code: 'AccessDeniedException',
    message: 'No',
  });
  // Now the triggers can be removed but the function cannot, so there are two errors: one for the
  // function and one for the role that it still needs.
  expect(await clean({ roleName: 'resize-role' })).toMatchObject({
    errors: [
      `Delete Lambda function (${resize}): No`,
      expect.stringContaining('role and policies were retained'),
    ],
  });
  expect(await stand()).toEqual([true, true]);
});
