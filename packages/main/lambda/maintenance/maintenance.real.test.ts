/*
 * Drives the maintenance requests through the app's API against a test AWS, and uses AWS clients
 * directly to prepare functions, metrics and rules or to look at the outcome. The tests share one
 * AWS and one function name, while each signs in with a session of its own. Faults are injected
 * where an answer has to get lost or be denied.
 */
import { CloudWatch } from '@aws-sdk/client-cloudwatch';
import { EventBridge } from '@aws-sdk/client-eventbridge';
import { Lambda } from '@aws-sdk/client-lambda';
import { expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const place = { region: aws.region, credentials: aws.credentials };
const lambda = new Lambda(place);
const shout = { functionName: 'shout', region: 'us-east-1' };

/**
 * Must be called inside a running test, because onTestFinished ties the session's end to that
 * test.
 */
function signIn() {
  const session = new TestLambda(aws.credentials);
  onTestFinished(() => session[Symbol.dispose]());
  return session.api;
}

test('settings are changed one by one, and nothing that somebody else has changed meanwhile is lost', async () => {
  await makeFunction(aws.client(), { FunctionName: 'shout', Environment: { Variables: { A: '1' } } });
  const api = signIn();
  // Throws on a failed reply, so later steps compare real settings and the type narrows to the
  // successful reply.
  const read = async () => {
    const reply = await api.lambdaBuilderGetFunctionSettings(shout);
    if (!reply.success) throw new Error(reply.error);
    return reply.settings;
  };
  const before = await read();
  expect(before).toMatchObject({
    environment: { A: '1' },
    timeout: 30,
    ephemeralStorageMb: 512,
    vpc: null,
    reservedConcurrency: null,
    logGroup: '/aws/lambda/shout',
  });

  const { revisionId } = before;
  // A is repeated because the environment is replaced as a whole; with B alone, A would be
  // removed. The revision is the one just read, as a window would hold it.
  const change = { ...shout, environment: { A: '1', B: '2' }, ephemeralStorageMb: 1024, revisionId };
  // The answer gets lost, and AWS refuses the second try.
  aws.fault(({ method, path }) => method === 'PUT' && path.endsWith('/configuration'), {
    cutReplyAfter: 0,
    times: 1,
  });
  // Success here rests on changeFunction looking at the function: the first try did save, the
  // second is refused for its outdated revision, and the configuration shows both wanted fields in
  // place.
  expect(await api.lambdaBuilderUpdateFunctionSettings(change)).toEqual({ success: true });
  const after = await read();
  // Spreading the earlier settings proves that nothing but the two changed fields and the revision
  // has moved.
  expect(after).toEqual({
    ...before,
    environment: { A: '1', B: '2' },
    ephemeralStorageMb: 1024,
    revisionId: expect.any(String),
  });
  // The same revision is outdated by now, and A: '3' is not what the function has, so this counts
  // as somebody else's change.
  expect(await api.lambdaBuilderUpdateFunctionSettings({ ...change, environment: { A: '3' } })).toMatchObject(
    { success: false, code: 'SettingsChanged' },
  );
  expect(await read()).toEqual(after);

  // Neither a revision nor another setting is given, so this goes past the configuration update
  // and only sets the reservation.
  expect(await api.lambdaBuilderUpdateFunctionSettings({ ...shout, reservedConcurrency: 5 })).toEqual({
    success: true,
  });
  expect(await read()).toEqual({ ...after, reservedConcurrency: 5 });
  // Null takes the reservation away again, and reading then gives null as at the start.
  await api.lambdaBuilderUpdateFunctionSettings({ ...shout, reservedConcurrency: null });
  expect(await read()).toEqual(after);
});

// The numbers lie outside the ranges of 128 to 10,240 and 1 to 900. In the third case A is a valid
// name, so the message has to pick out the wrong one.
test.each([
  [{ memorySize: 64 }, 'Memory must be between 128 and 10,240 MB.'],
  [{ timeout: 901 }, 'Timeout must be between 1 and 900 seconds.'],
  [{ environment: { A: '', AWS_REGION: '' } }, 'Invalid environment variable name: AWS_REGION'],
  [{ environment: { '1ST': '' } }, 'Invalid environment variable name: 1ST'],
])('%j is refused before anything is sent', async (change, error) => {
  const api = signIn();
  expect(await api.lambdaBuilderUpdateFunctionSettings({ ...shout, ...change })).toMatchObject({ error });
  // The empty request list shows that validation comes before even the first look at the function.
  expect(aws.requests()).toEqual([]);
});

test('new code takes the place of a single file, and its log can be read', async () => {
  await makeFunction(aws.client(), { FunctionName: 'shout', Environment: { Variables: { A: '1' } } });
  const api = signIn();
  // The limit is above the maximum of 1000 that the reader sets, and the request must succeed all
  // the same.
  const readLogs = () => api.lambdaBuilderGetFunctionLogs({ ...shout, limit: 5000, filterPattern: 'hello' });
  // The function has not run yet, so there is no log group and the reply is a note instead of an
  // error.
  expect(await readLogs()).toMatchObject({ success: true, events: [], note: expect.any(String) });

  // The type annotation makes this TypeScript, so it has to be turned into JavaScript on its way
  // into the package.
  const code = "export const handler = async (event: { name: string }) => console.log('hello', event.name);";
  expect(await api.lambdaBuilderUpdateFunctionCode({ ...shout, code })).toEqual({ success: true });
  // Running the function proves that the new code works under the old handler setting, and creates
  // the log that is read next.
  await lambda.invoke({ FunctionName: 'shout', Payload: JSON.stringify({ name: 'Ada' }) });
  expect(await readLogs()).toMatchObject({
    logGroupName: '/aws/lambda/shout',
    events: [{ message: expect.stringContaining('hello Ada'), timestamp: expect.any(Number) }],
  });
  // Only the code may change; the variable set at the start must still be there.
  const { Configuration } = await lambda.getFunction({ FunctionName: 'shout' });
  expect(Configuration!.Environment).toEqual({ Variables: { A: '1' } });

  // This handler makes app.js the expected file, which is not the one the build produces, so the
  // code must be refused.
  await lambda.updateFunctionConfiguration({ FunctionName: 'shout', Handler: 'app.handler' });
  expect(await api.lambdaBuilderUpdateFunctionCode({ ...shout, code })).toMatchObject({
    error: "The function's handler expects app.js; redeploy it from Lambda Builder instead.",
  });
  // The handler still doesn't fit, yet the message is about the runtime, because that is checked
  // first.
  await lambda.updateFunctionConfiguration({ FunctionName: 'shout', Runtime: 'java21' });
  expect(await api.lambdaBuilderUpdateFunctionCode({ ...shout, code })).toMatchObject({
    error: 'Inline editing supports Node.js 20-24 and Python 3.12/3.14; this function uses java21.',
  });
});

test('metrics are added up for the range that was asked for', async () => {
  // Ten minutes ago lies well within both the 3-hour and the 24-hour range read below.
  const Timestamp = new Date(Date.now() - 600_000);
  // Values of one metric share a timestamp and so fall into one period: 3 and 5 add up to 8
  // invocations, and 100 and 300 average 200.
  const put = (MetricName: string, ...values: number[]) =>
    new CloudWatch(place).putMetricData({
      Namespace: 'AWS/Lambda',
      MetricData: values.map((Value) => ({
        MetricName,
        Value,
        Timestamp,
        Dimensions: [{ Name: 'FunctionName', Value: 'shout' }],
      })),
    });
  await put('Invocations', 3, 5);
  await put('Errors', 2);
  await put('Duration', 100, 300);
  const api = signIn();
  // The data carries the function's name alone, so the alias at the end of this ARN has to be
  // dropped for anything to be found.
  const arn = 'arn:aws:lambda:us-east-1:123456789012:function:shout:live';
  const read = (rangeHours?: number) =>
    api.lambdaBuilderGetFunctionMetrics({ ...shout, functionName: arn, rangeHours });
  // 2 errors in 8 invocations make a rate of 0.25. Throttles and concurrency were never put, and
  // count as 0.
  expect(await read(3)).toMatchObject({
    rangeHours: 3,
    periodSeconds: 300,
    totals: {
      invocations: 8,
      errors: 2,
      errorRate: 0.25,
      throttles: 0,
      durationAvgMs: 200,
      maxConcurrency: 0,
    },
  });
  // There is no period for 6 hours, so the reply says 24, the range used instead.
  expect(await read(6)).toMatchObject({ rangeHours: 24, periodSeconds: 900 });
});

test('names all that starts a function or its alias, and what could not be looked at', async () => {
  const functionArn = await makeFunction(aws.client(), { FunctionName: 'shout', bucket: 'photos' });
  await lambda.publishVersion({ FunctionName: 'shout' });
  const alias = { FunctionName: 'shout', Name: 'live', FunctionVersion: '1' };
  const { AliasArn } = await lambda.createAlias(alias);
  const events = new EventBridge(place);
  // One rule starts the function and the other its alias, so finding both proves that each target
  // is looked up.
  for (const [Name, Arn] of Object.entries({ nightly: functionArn, hourly: AliasArn })) {
    await events.putRule({ Name, ScheduleExpression: 'rate(1 day)' });
    await events.putTargets({ Rule: Name, Targets: [{ Id: 'a', Arn }] });
  }
  const api = signIn();
  const read = () => api.lambdaBuilderGetFunctionTriggers({ functionArn: AliasArn!, region: 'us-east-1' });
  const found = { success: true, callingBuckets: ['photos'], eventSourceMappings: [], warnings: [] };
  const [nightly, hourly] = ['nightly', 'hourly'].map((name) => expect.objectContaining({ name }));
  expect(await read()).toMatchObject({ ...found, eventBridgeRules: [nightly, hourly] });

  const denied = { status: 400, code: 'AccessDeniedException' };
  // The returned function ends the fault. Until then the rules are still found by name but can't
  // be described, which gives a warning for each.
  const show = aws.fault('DescribeRule', denied);
  expect(await read()).toMatchObject({
    eventBridgeRules: [{ name: 'nightly' }, { name: 'hourly' }],
    warnings: [
      "Couldn't check EventBridge rule nightly: AccessDeniedException",
      "Couldn't check EventBridge rule hourly: AccessDeniedException",
    ],
  });
  show();
  // The look-up now fails for the function and for its alias with the same text, and one warning
  // remains.
  aws.fault('ListRuleNamesByTarget', denied);
  expect(await read()).toEqual({
    ...found,
    eventBridgeRules: [],
    warnings: ["Couldn't check which EventBridge rules start it: AccessDeniedException"],
  });
});
