import { Lambda } from '@aws-sdk/client-lambda';
import {
  GetBucketNotificationConfigurationCommand,
  PutBucketNotificationConfigurationCommand,
} from '@aws-sdk/client-s3';
import { SQS } from '@aws-sdk/client-sqs';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { deployFunction, idleFunction } from '../../../../test/support/deployFunction.ts';
import { readAccount } from '../../../../test/support/readAccount.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const other = { accessKeyId: 'AKIACORVANEOTHERTEST', secretAccessKey: 'other+secret' };
const aws = await startAwsForTests({ bucket: { Bucket: 'photos' }, accessKeys: [other] });
const place = { region: aws.region, credentials: aws.credentials };
const lambda = new Lambda(place);
let session: TestLambda;
beforeEach(() => {
  session = new TestLambda(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const FunctionName = 'thumbs';
const refused = { status: 403, code: 'AccessDenied', message: 'You may not do that' };
const readRoutes = async () => {
  const command = new GetBucketNotificationConfigurationCommand({ Bucket: 'photos' });
  const { $metadata, ...found } = await aws.client().send(command);
  return found;
};

/** What somebody else adds to whatever the bucket has at that moment. */
const addRoute = async () => {
  const { QueueUrl } = await new SQS(place).createQueue({ QueueName: 'theirs' });
  const QueueArn = `arn:aws:sqs:us-east-1:123456789012:${QueueUrl!.split('/').at(-1)}`;
  const theirs = { Id: 'theirs', QueueArn, Events: ['s3:ObjectRemoved:*' as const] };
  const found = await readRoutes();
  const QueueConfigurations = [...(found.QueueConfigurations ?? []), theirs];
  const NotificationConfiguration = { ...found, QueueConfigurations };
  await aws
    .client()
    .send(new PutBucketNotificationConfigurationCommand({ Bucket: 'photos', NotificationConfiguration }));
};

test.each<[string, Partial<DeployParams>, string]>([
  ['a notification', {}, 'PutBucketNotificationConfiguration'],
  ['a queue', { triggerMode: 'sqs' }, 'PutBucketNotificationConfiguration'],
  ['a rule', { triggerMode: 'eventbridge' }, 'PutRule'],
])('what somebody adds while %s is set up survives', async (_, more, operation) => {
  const params = { ...idleFunction, ...more };
  const isTheirs = ({ Id }: { Id?: string | undefined }) => Id === 'theirs';
  // In the moment before the function's own is written, and after it.
  aws.fault({ method: 'POST', path: /policy|code|functions$|mappings/ }, { times: 1, meanwhile: addRoute });
  expect(await deployFunction(session, params)).toMatchObject({ success: true });
  expect((await readRoutes()).QueueConfigurations?.some(isTheirs)).toBe(true);
  expect(aws.requests(operation)).not.toEqual([]);
});

test('a deploy that fails at its end leaves what others have added since', async () => {
  aws.fault({ path: /event-source-mappings/, method: 'POST' }, { ...refused, meanwhile: addRoute });
  const result = await deployFunction(session, { ...idleFunction, triggerMode: 'sqs' });
  expect(result).toMatchObject({ success: false, rollbackStatus: 'completed', manualCleanup: [] });
  const { QueueConfigurations, ...others } = await readRoutes();
  expect(others).toEqual({});
  expect(QueueConfigurations).toMatchObject([{ Id: 'theirs' }]);
});

test('a rollback waits until the connection is back', async () => {
  const before = await readAccount(aws.client(), 'photos');
  /** For longer than a client tries by itself. */
  const loseConnection = () => aws.fault({}, { cutRequestAfter: 0, times: 4 });
  aws.fault('PutBucketNotificationConfiguration', { ...refused, meanwhile: loseConnection, times: 1 });
  expect(await deployFunction(session, idleFunction)).toMatchObject({
    success: false,
    rollbackStatus: 'completed',
  });
  expect(await readAccount(aws.client(), 'photos')).toEqual(before);
});

test.each<[string, (session: TestLambda) => unknown, string]>([
  ['signs out', (user) => user.logOut(), 'Stopped because you signed out.'],
  ['goes to another account', (user) => user.signIn(other), 'Stopped because you went to another account.'],
  ['closes the program', (user) => user.work.suspend(), 'Stopped because Corvane was closed.'],
])('a deploy is taken back when the user %s', async (_, leave, error) => {
  const before = await readAccount(aws.client(), 'photos');
  const held = Promise.withResolvers<void>();
  aws.fault({ path: /recursion-config/ }, { delay: held.promise, times: 1 });
  const running = deployFunction(session, idleFunction);
  await vi.waitFor(() => expect(aws.requests({ path: /recursion-config/ })).toHaveLength(1), {
    timeout: 10_000,
  });
  expect(session.work.describeWork()).toMatchObject([
    { phrase: 'deployments of functions', ifLeft: expect.stringContaining('taken back') },
  ]);
  const left = leave(session);
  held.resolve();
  expect(await running).toMatchObject({ success: false, error, rollbackStatus: 'completed' });
  await left;
  expect(await readAccount(aws.client(), 'photos')).toEqual(before);
});

test('a permission that serves already is not added again, and stays at a rollback', async () => {
  await deployFunction(session, idleFunction);
  const readPolicy = async () => (await lambda.getPolicy({ FunctionName })).Policy;
  const policy = await readPolicy();
  expect(await deployFunction(session, idleFunction)).toMatchObject({ success: true });
  aws.fault('PutBucketNotificationConfiguration', refused);
  const failed = await deployFunction(session, { ...idleFunction, prefix: 'new/' });
  expect(failed).toMatchObject({ success: false, rollbackStatus: 'completed' });
  expect(await readPolicy()).toBe(policy);
});

test('a version that was there before stays, and so do settings that nobody has named', async () => {
  const params: DeployParams = {
    ...idleFunction,
    publishVersion: true,
    aliasName: 'live',
    maxRetryAttempts: 1,
    ephemeralStorageMb: 1024,
  };
  await deployFunction(session, params);
  const { maxRetryAttempts, ephemeralStorageMb, ...others } = params;
  const next = { ...others, maxEventAgeSeconds: 600 };
  const review = await session.api.lambdaBuilderPreflight(next);
  expect(review).toMatchObject({ warnings: ['The function keeps its ephemeral storage of 1,024 MB.'] });

  const before = await readAccount(aws.client(), 'photos');
  aws.fault('PutBucketNotificationConfiguration', refused);
  expect(await deployFunction(session, { ...next, prefix: 'new/' })).toMatchObject({
    rollbackStatus: 'completed',
  });
  expect(await readAccount(aws.client(), 'photos')).toEqual(before);
  aws.reset();
  expect(await deployFunction(session, next)).toMatchObject({ success: true });
  const Qualifier = 'live';
  expect(await lambda.getFunctionEventInvokeConfig({ FunctionName, Qualifier })).toMatchObject({
    MaximumRetryAttempts: 1,
    MaximumEventAgeInSeconds: 600,
  });
  expect((await lambda.getFunctionConfiguration({ FunctionName })).EphemeralStorage).toEqual({ Size: 1024 });
});

test('what a queue has kept since its function was deleted is told, and purged when the user wants that', async () => {
  const params: DeployParams = { ...idleFunction, triggerMode: 'sqs' };
  expect(await deployFunction(session, params)).toMatchObject({ success: true });
  const sqs = new SQS(place);
  const { EventSourceMappings } = await lambda.listEventSourceMappings({});
  await lambda.deleteEventSourceMapping({ UUID: EventSourceMappings![0]!.UUID });
  await lambda.deleteFunction({ FunctionName });
  const { QueueUrl } = await sqs.getQueueUrl({ QueueName: 'corvane-thumbs-s3-events' });
  await sqs.purgeQueue({ QueueUrl });
  await sqs.sendMessage({ QueueUrl, MessageBody: '{}' });

  const kept =
    'Reuses existing queue corvane-thumbs-s3-events, which holds about 1 unprocessed S3 event notifications';
  const review = await session.api.lambdaBuilderPreflight(params);
  expect(review).toMatchObject({
    warnings: [expect.stringMatching(`${kept}.*Purge queue first is off`)],
    plan: { triggerResources: { queue: { action: 'update', leftover: { approximateMessages: 1 } } } },
  });
  const purging = { ...params, sqs: { purgeLeftoverQueue: true } };
  const result = await deployFunction(session, purging);
  expect(result.warnings?.at(-1)).toMatch(kept);
  expect(result.warnings?.at(-1)).toContain('purged before the function started');
});
