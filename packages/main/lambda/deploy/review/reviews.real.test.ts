import { IAM } from '@aws-sdk/client-iam';
import { Lambda } from '@aws-sdk/client-lambda';
import { PutBucketNotificationConfigurationCommand } from '@aws-sdk/client-s3';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { deployFunction, idleFunction, zipOf } from '../../../../../test/support/deployFunction.ts';
import { TestLambda } from '../../../../../test/support/testLambda.ts';

/** What AWS says of a function in place of the truth. */
let untrue: object | undefined;
const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    {
      match: ({ method, path }) =>
        untrue !== undefined && method === 'GET' && path.endsWith('/functions/thumbs'),
      reply: () => Response.json({ Configuration: { FunctionArn: functionArn, ...untrue } }),
    },
  ],
});
const place = { region: aws.region, credentials: aws.credentials };
let session: TestLambda;
beforeEach(() => {
  session = new TestLambda(aws.credentials);
});
afterEach(() => {
  untrue = undefined;
  vi.useRealTimers();
  session[Symbol.dispose]();
});

const account = '123456789012';
const arnOf = (service: string, name: string) => `arn:aws:${service}:us-east-1:${account}:${name}`;
const functionArn = arnOf('lambda', 'function:thumbs');
const roleName = 'OndrithCorvane-Lambda-thumbs';
const changed = 'AWS resources or session changed after review. Refresh preflight before deployment.';
const expired = 'Deployment review expired or changed. Refresh preflight and confirm the new plan.';
const refusal = (error: string) => ({
  success: false,
  error,
  code: 'PREFLIGHT_REQUIRED',
  progress: [],
  resources: [],
  rollbackStatus: 'not-needed',
});

async function review(params: DeployParams) {
  const found = await session.api.lambdaBuilderPreflight(params);
  if (!found.success) throw new Error(found.error);
  return found;
}

const makeQueue = async (name: string) => {
  const { SQS } = await import('@aws-sdk/client-sqs');
  await new SQS(place).createQueue({ QueueName: name });
  return arnOf('sqs', name);
};
const notify = async (prefix: string, Id = 'theirs') => {
  const QueueArn = await makeQueue('theirs');
  const entry = {
    Id,
    QueueArn,
    Events: ['s3:ObjectCreated:*' as const],
    Filter: { Key: { FilterRules: [{ Name: 'prefix' as const, Value: prefix }] } },
  };
  const NotificationConfiguration = { QueueConfigurations: [entry] };
  await aws
    .client()
    .send(new PutBucketNotificationConfigurationCommand({ Bucket: 'photos', NotificationConfiguration }));
};

test('a first review says what is made, and changes nothing', async () => {
  const { plan, ...told } = await review({ ...idleFunction, environment: { TOKEN: 'secret' } });
  expect(told).toMatchObject({
    accountId: account,
    function: { exists: false, action: 'create', arn: functionArn },
    role: { exists: false, action: 'create', trustsLambda: true },
    trigger: { mode: 's3', conflicts: [], wouldReplaceExisting: false, eventBridgeEnabled: false },
    warnings: [],
    blockers: [],
  });
  const notification = {
    Id: 'corvane-thumbs-s3',
    LambdaFunctionArn: functionArn,
    Events: ['s3:ObjectCreated:*'],
    Filter: { Key: { FilterRules: [{ Name: 'prefix', Value: 'my+photos/' }] } },
  };
  expect(plan).toMatchObject({
    roleName,
    roleAction: 'create role',
    inlinePolicyAction: 'apply',
    managedPolicies: ['arn:aws:iam::aws:policy/service-role/AWSLambdaBasicExecutionRole'],
    invokePermission: {
      principal: 's3.amazonaws.com',
      sourceAccount: account,
      sourceArn: 'arn:aws:s3:::photos',
    },
    notifications: { bucket: 'photos', before: {}, after: { LambdaFunctionConfigurations: [notification] } },
    configuration: { environment: ['TOKEN'] },
  });
  expect(JSON.stringify(plan)).not.toContain('secret');
  expect(aws.requests(({ method, service }) => service === 'lambda' && method !== 'GET')).toEqual([]);
});

test('two reviews of the same state agree, also of a function that is there with all its settings', async () => {
  const params: DeployParams = {
    ...idleFunction,
    publishVersion: true,
    aliasName: 'live',
    reservedConcurrency: 5,
    maxRetryAttempts: 1,
  };
  for (const triggerMode of ['eventbridge', 'sqs'] as const) {
    const settings = { ...params, functionName: `thumbs-${triggerMode}`, prefix: triggerMode, triggerMode };
    expect(await deployFunction(session, settings)).toMatchObject({ success: true });
    const { snapshotDigest, blockers } = await review(settings);
    expect(blockers).toEqual([]);
    expect((await review(settings)).snapshotDigest).toBe(snapshotDigest);
  }
});

test.each<[string, () => unknown]>([
  ['a notification', () => notify('other/')],
  [
    'a tag of the role',
    () => new IAM(place).tagRole({ RoleName: roleName, Tags: [{ Key: 'Team', Value: 'films' }] }),
  ],
  [
    'a setting of the function',
    () => new Lambda(place).updateFunctionConfiguration({ FunctionName: 'thumbs', MemorySize: 512 }),
  ],
])('%s that changes after the review stops the deploy', async (_, change) => {
  await deployFunction(session, idleFunction);
  expect(await deployFunction(session, idleFunction, change)).toEqual(refusal(changed));
});

test('only what was reviewed can be deployed, once, by the same window, and not for long', async () => {
  const { api } = session;
  const { preflightToken } = await review(idleFunction);
  const deploy = (more: object = {}) =>
    api.lambdaBuilderDeployWorkflow({ ...idleFunction, preflightToken, ...more });
  expect(await deploy({ codeZipBase64: zipOf('exports.handler = steal;') })).toEqual(refusal(expired));
  expect(await deploy({ environment: { A1: 'x' } })).toEqual(refusal(expired));
  expect(await deploy({ reuseRoleArn: 'arn:aws:iam::123456789012:role/admin' })).toMatchObject({
    success: false,
  });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 300_001 });
  expect(await deploy()).toEqual(refusal(expired));
  vi.useRealTimers();
  expect(await deploy({ deployId: 'mine' })).toMatchObject({ success: true });
  expect(await deploy()).toEqual(refusal(expired));

  const first = await review(idleFunction);
  await review(idleFunction);
  expect(await deploy({ preflightToken: first.preflightToken })).toEqual(refusal(expired));
  const steps = session.events.map(
    ([, step]) => step as { deployId: string; stepId: string; status: string },
  );
  expect(new Set(steps.map(({ deployId }) => deployId))).toEqual(new Set(['mine']));
  expect(steps.filter(({ status }) => status === 'completed').map(({ stepId }) => stepId)).toEqual([
    'account',
    'package',
    'role',
    'function',
    'config',
    'permission',
    'trigger',
  ]);
});

test('one bucket has one deploy at a time, and the review of the second still holds', async () => {
  const held = Promise.withResolvers<void>();
  const other = { ...idleFunction, functionName: 'index', prefix: 'other/' };
  const { preflightToken: first } = await review(idleFunction);
  aws.fault({ service: 'iam', operation: 'CreateRole' }, { delay: held.promise, times: 1 });
  const running = session.api.lambdaBuilderDeployWorkflow({
    ...idleFunction,
    preflightToken: first,
  });
  await vi.waitFor(() => expect(aws.requests('CreateRole')).toHaveLength(1), { timeout: 10_000 });
  const { preflightToken, blockers } = await review(other);
  expect(blockers).toEqual([expect.stringContaining('is already running')]);
  const second = () => session.api.lambdaBuilderDeployWorkflow({ ...other, preflightToken });
  expect(await second()).toMatchObject({ error: expect.stringContaining('is already running') });
  held.resolve();
  expect(await running).toMatchObject({ success: true });
});

test('a bucket elsewhere, and a server of the user’s own, are refused', async () => {
  expect(await session.api.lambdaBuilderPreflight({ ...idleFunction, region: 'eu-west-1' })).toEqual({
    success: false,
    code: 'InvalidParameter',
    error:
      'Bucket photos is in us-east-1. Deploy its function there: S3 and EventBridge call no function of another Region.',
  });
  session.signIn(aws.credentials, aws.endpoint);
  expect(await session.api.lambdaBuilderPreflight(idleFunction)).toMatchObject({ success: false });
  session.signOut();
  expect(await session.api.lambdaBuilderPreflight(idleFunction)).toMatchObject({ error: 'No credentials' });
});

test.each<[string, Partial<DeployParams>, (() => unknown) | Partial<DeployParams>, string]>([
  ['a notification for the same files', {}, () => notify('my+photos/'), '"theirs" (SQS queue theirs'],
  ['the same with a queue', { triggerMode: 'sqs' }, () => notify('my+photos/2026/'), '"theirs" (SQS queue'],
  ['its own notification behind a rule', { triggerMode: 'eventbridge' }, {}, 'would run it twice'],
  ['its own rule beside a notification', {}, { triggerMode: 'eventbridge' }, 'would run it twice'],
  [
    'its own queue behind a rule',
    { triggerMode: 'eventbridge' },
    { triggerMode: 'sqs' },
    'would run it twice',
  ],
  [
    'events that EventBridge does not have',
    { triggerMode: 'eventbridge', events: ['s3:ObjectCreated:*', 's3:ObjectAcl:Put'] },
    {},
    's3:ObjectAcl:Put cannot start a function through EventBridge',
  ],
])('%s is named in the review and keeps all as it is', async (_, more, before, blocker) => {
  if (typeof before === 'function') await before();
  else await deployFunction(session, { ...idleFunction, ...before });
  const params = { ...idleFunction, ...more };
  expect((await review(params)).blockers.join()).toContain(blocker);
  aws.reset();
  const result = await deployFunction(session, params);
  expect(result).toMatchObject({ code: 'PREFLIGHT_REQUIRED', rollbackStatus: 'not-needed' });
  expect(result.error).toContain(blocker);
  expect(aws.requests(({ method, service }) => service === 'lambda' && method !== 'GET')).toEqual([]);
});

test('the function’s own trigger is to be replaced only where it becomes another one', async () => {
  await deployFunction(session, idleFunction);
  const planned = async (prefix: string) => {
    const { blockers, trigger } = await review({ ...idleFunction, prefix });
    return { blockers, replaces: trigger.wouldReplaceExisting };
  };
  expect(await planned('my photos/')).toEqual({ blockers: [], replaces: false });
  expect(await planned('my photos/2026/')).toEqual({ blockers: [], replaces: true });
});

test.each([
  ['larger than 50 MB', { CodeSize: 60 * 1024 ** 2 }],
  ['container image', { PackageType: 'Image' }],
])(
  'a function whose package no rollback could bring back is left alone: %s',
  async (reason, configuration) => {
    await deployFunction(session, idleFunction);
    untrue = configuration;
    expect((await review(idleFunction)).blockers).toEqual([expect.stringContaining(reason)]);
  },
);

test('a rule that calls another function is left alone', async () => {
  const params: DeployParams = { ...idleFunction, triggerMode: 'eventbridge' };
  await deployFunction(session, params);
  const { EventBridge } = await import('@aws-sdk/client-eventbridge');
  const other = arnOf('lambda', 'function:other');
  const Targets = [{ Id: 'corvane-lambda', Arn: other }];
  await new EventBridge(place).putTargets({ Rule: 'corvane-thumbs-s3', Targets });
  expect((await review(params)).blockers).toEqual([expect.stringContaining(`another function (${other})`)]);
});
