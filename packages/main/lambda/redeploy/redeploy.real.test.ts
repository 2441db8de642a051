/*
 * Takes functions through deployment, loading back and a second deployment over the app's own API,
 * against the AWS environment that startAwsForTests provides. The first tests deploy, read the
 * plan back and turn it into new parameters with paramsOf. The later ones make a function directly
 * and alter its triggers or runtime through the AWS clients, to see which cases are refused and in
 * what words. The full load and the check in advance are compared there, since both have to give
 * the same reason.
 */
import { hash } from 'node:crypto';
import { EventBridge } from '@aws-sdk/client-eventbridge';
import { Lambda } from '@aws-sdk/client-lambda';
import {
  type Event,
  GetBucketNotificationConfigurationCommand,
  PutBucketNotificationConfigurationCommand,
} from '@aws-sdk/client-s3';
import type { DeployParams, TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import type { RedeployPlan } from '@corvane/bridge/lambda/redeploy.ts';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';
import { makeZip } from '../../testing/testZip.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const place = { region: aws.region, credentials: aws.credentials };
const lambda = new Lambda(place);
const photos = { bucketName: 'photos', region: 'us-east-1' };
const functionArn = 'arn:aws:lambda:us-east-1:123456789012:function:resize';

let api: TestLambda['api'];
// Every test gets a session of its own, disposed of when it ends; the AWS side is started once for
// the file.
beforeEach(() => {
  const session = new TestLambda(aws.credentials);
  onTestFinished(() => session[Symbol.dispose]());
  ({ api } = session);
});

/**
 * With a space in the prefix and a filter on both ends of the key, a loss on the way back shows up
 * when the triggers are compared.
 */
const resize: DeployParams = {
  ...photos,
  functionName: 'resize',
  runtime: 'nodejs24.x',
  handler: 'index.handler',
  events: ['s3:ObjectCreated:*'],
  prefix: 'my photos/',
  suffix: '.jpg',
  timeout: 60,
  environment: { SIZE: '100' },
};

/**
 * The token from the preflight goes into the deployment, so the two calls belong together and get
 * the same parameters. Either failure is thrown, which keeps a test from going on with a function
 * that was not deployed.
 */
async function deploy(params: DeployParams): Promise<void> {
  const review = await api.lambdaBuilderPreflight(params);
  if (!review.success) throw new Error(review.error);
  const { preflightToken } = review;
  const result = await api.lambdaBuilderDeployWorkflow({ ...params, preflightToken });
  if (!result.success) throw new Error(result.error);
}

const prepare = () => api.lambdaBuilderPrepareRedeploy({ ...photos, functionArn });
/**
 * Throws on failure, unlike prepare, so tests that expect a refusal call prepare itself.
 */
async function loadBack(): Promise<RedeployPlan> {
  const plan = await prepare();
  if (!plan.success) throw new Error(plan.error);
  return plan;
}

/** What the builder makes of a function that it was given. */
function paramsOf({ details, trigger }: RedeployPlan, more: Partial<DeployParams>): DeployParams {
  // The plan holds the queue settings as sqsBatchSize and sqsBatchingWindowSeconds, while a
  // deployment wants them inside sqs. What is left, such as events, prefix and suffix, has the
  // same names in both. The more argument is spread last and so overrides what was read back.
  const { mode, sqsBatchSize, sqsBatchingWindowSeconds, ...rest } = trigger;
  return {
    ...photos,
    ...rest,
    triggerMode: mode,
    ...(mode === 'sqs' && {
      sqs: { batchSize: sqsBatchSize, maxBatchingWindowSeconds: sqsBatchingWindowSeconds },
    }),
    functionName: details.functionName,
    runtime: details.runtime,
    handler: details.handler,
    memorySize: details.memorySize,
    timeout: details.timeout,
    environment: details.environment,
    ...more,
  };
}

const code = (word: string) => `export const handler = async () => '${word}';`;

test.each<TriggerMode>(['s3', 'eventbridge', 'sqs'])(
  'a function that gets its events by way of %s is loaded back, changed, and keeps its one trigger',
  async (triggerMode) => {
    const sqs = triggerMode === 'sqs' ? { sqs: { batchSize: 5 } } : {};
    await deploy({ ...resize, triggerMode, ...sqs, code: code('first') });
    // The check in advance has to find the same mode as the full load, though it does not go
    // through prepareRedeploy.
    expect(await api.lambdaBuilderRedeployEligibility({ ...photos, functionArns: [functionArn] })).toEqual({
      success: true,
      results: { [functionArn]: { redeployable: true, triggerMode } },
    });
    const plan = await loadBack();
    const { events, prefix, suffix } = resize;
    expect(plan).toMatchObject({
      trigger: { mode: triggerMode, events, prefix, suffix },
      details: { timeout: 60, environment: { SIZE: '100' }, roleMode: 'create' },
      source: { code: expect.stringContaining('first') },
    });
    // The test for source narrows the union type; the assertion above has already failed if the
    // plan holds a package.
    const source = 'source' in plan ? plan.source.code.replace('first', 'second') : '';
    await deploy(paramsOf(plan, { code: source }));
    const changed = await loadBack();
    // A second trigger left behind by the redeploy would make loadBack throw, as two triggers are
    // refused. Equality shows that mode, events and filters stayed as they were.
    expect(changed.trigger).toEqual(plan.trigger);
    expect(changed).toMatchObject({ source: { code: expect.stringContaining('second') } });
  },
);

test.each<TriggerMode>(['s3', 'eventbridge', 'sqs'])(
  'a function whose alias gets its events by way of %s is refused',
  async (triggerMode) => {
    // The events go to the alias live, while prepare asks about the plain function ARN. The
    // refusal shows that the alias is found from there.
    const alias = { publishVersion: true, aliasName: 'live' };
    await deploy({ ...resize, triggerMode, ...alias, code: code('first') });
    expect(await prepare()).toMatchObject({
      refused: true,
      error: expect.stringContaining('calls live, a version or alias of resize.'),
    });
  },
);

test('a package with dependencies goes back byte for byte', async () => {
  // With a file in node_modules, the plan is expected to hold a package instead of source.
  const files = [
    { name: 'index.js', content: "exports.handler = async () => require('tiny');" },
    { name: 'node_modules/tiny/index.js', content: 'module.exports = 5;' },
  ];
  const zip = makeZip(files);
  await deploy({ ...resize, codeZipBase64: zip.toString('base64') });
  const plan = await loadBack();
  const sha256 = hash('sha256', zip);
  expect(plan).toMatchObject({
    package: {
      sha256,
      entryFile: 'index.js',
      entryCode: files[0]!.content,
      files: files.map(({ name }) => name),
    },
  });
  // The id points to the zip that was stashed while the plan was made, so the test hands over no
  // package bytes here.
  const { id } = (plan as { package: { id: string } }).package;
  await deploy(paramsOf(plan, { timeout: 90, redeployPackage: { id, sha256 } }));
  const { Configuration } = await lambda.getFunction({ FunctionName: 'resize' });
  // Lambda reports the hash in base64, whereas the plan has it in hex. An equal hash means that
  // the same zip was uploaded, while the timeout went from 60 to 90.
  expect(Configuration).toMatchObject({ Timeout: 90, CodeSha256: hash('sha256', zip, 'base64') });
  // The handler returns what tiny exports, so a 5 shows that the dependency still loads.
  const { Payload } = await lambda.invoke({ FunctionName: 'resize' });
  expect(Payload!.transformToString()).toBe('5');
});

/** Lets the bucket call a function of its own making, with this ARN. */
const callDirectly = async (LambdaFunctionArn: string, Id = 'mine', event: Event = 's3:ObjectRemoved:*') => {
  const s3 = aws.client();
  // Putting a notification configuration replaces the whole of it, so the present one is read
  // first and the new route is added at its end. The $metadata of the response is no part of the
  // configuration and is left out.
  const { $metadata, ...found } = await s3.send(
    new GetBucketNotificationConfigurationCommand({ Bucket: 'photos' }),
  );
  const route = { Id, LambdaFunctionArn, Events: [event] };
  const LambdaFunctionConfigurations = [...(found.LambdaFunctionConfigurations ?? []), route];
  const NotificationConfiguration = { ...found, LambdaFunctionConfigurations };
  // Without the skip, S3 would test whether it may invoke the function, for which these routes
  // have set up no permission.
  const command = { Bucket: 'photos', SkipDestinationValidation: true, NotificationConfiguration };
  await s3.send(new PutBucketNotificationConfigurationCommand(command));
};

// Each case gives what is done to a plain function after it is made, and a piece of the message
// expected for it.
test.each<[string, () => Promise<unknown>, string]>([
  ['without a trigger', async () => {}, 'resize has no trigger from photos.'],
  [
    'whose alias is called',
    () => callDirectly(`${functionArn}:live`),
    'S3 notification mine calls live, a version or alias of resize.',
  ],
  [
    'with two triggers',
    async () => {
      // The two routes need different ids, and different events too, because S3 rejects
      // overlapping events for the same keys.
      await callDirectly(functionArn);
      await callDirectly(functionArn, 'second', 's3:ObjectCreated:*');
    },
    'resize is invoked from photos by 2 triggers (S3 notification mine, S3 notification second).',
  ],
  [
    'on another runtime',
    () => lambda.updateFunctionConfiguration({ FunctionName: 'resize', Runtime: 'java21' }),
    'resize uses java21; Lambda Builder deploys nodejs24.x, ',
  ],
  [
    "with somebody else's rule",
    async () => {
      // This rule does send the bucket's events to the function, but it was made outside a
      // deployment, so it is refused instead of being taken over.
      const detail = { bucket: { name: ['photos'] } };
      const events = new EventBridge(place);
      await events.putRule({ Name: 'theirs', EventPattern: JSON.stringify({ source: ['aws.s3'], detail }) });
      await events.putTargets({ Rule: 'theirs', Targets: [{ Id: 'a', Arn: functionArn }] });
    },
    "resize is invoked by EventBridge rule theirs, which Corvane didn't create",
  ],
])('a function %s is refused with the reason', async (_, prepareAws, reason) => {
  await makeFunction(aws.client(), { FunctionName: 'resize' });
  await prepareAws();
  const refusal = await prepare();
  expect(refusal).toMatchObject({ success: false, refused: true, error: expect.stringContaining(reason) });
  // The reason given in advance must be word for word the error of the full load.
  expect(
    await api.lambdaBuilderRedeployEligibility({ ...photos, functionArns: [functionArn] }),
  ).toMatchObject({
    results: { [functionArn]: { redeployable: false, reason: 'error' in refusal && refusal.error } },
  });
});

test('a download that is refused has failed, and what cannot be looked at yet is not refused', async () => {
  await makeFunction(aws.client(), { FunctionName: 'resize' });
  await callDirectly(functionArn);
  // The function itself can still be inspected; the request for its zip is what gets the 403.
  aws.fault(({ path }) => path.includes('/packages/'), { status: 403, code: 'AccessDenied', message: 'No' });
  expect(await prepare()).toMatchObject({
    success: false,
    error: 'Could not download the function package (403).',
  });
  // No function has this name, so looking at it fails with an error that is no refusal. It stays
  // redeployable, with a note on why it could not be checked.
  const gone = `${functionArn}-gone`;
  expect(await api.lambdaBuilderRedeployEligibility({ ...photos, functionArns: [gone] })).toMatchObject({
    results: {
      [gone]: { redeployable: true, reason: expect.stringContaining("Couldn't check in advance:") },
    },
  });
  // An ARN with a qualifier does not match the pattern for function ARNs, so the whole request is
  // turned down, even with a single entry.
  const functionArns = [`${functionArn}:live`];
  expect(await api.lambdaBuilderRedeployEligibility({ ...photos, functionArns })).toMatchObject({
    error: 'Provide up to 50 Lambda function ARNs.',
  });
});
