/*
 * Sends simulate, check and invoke requests through a session's api to a test AWS that is started
 * once for all the tests here, then judges the replies. Several tests also look at the requests
 * AWS received, because a reply alone cannot show that nothing was written, fetched or sent twice.
 * The bucket and the record of requests are shared, so a test that counts requests after earlier
 * calls resets the record first.
 */
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const megabyte = 1024 * 1024;
const put = (Key: string, Body: string | Buffer) =>
  aws.client().send(
    new PutObjectCommand({
      Bucket: 'photos',
      Key,
      Body,
      ContentType: 'text/plain',
      Metadata: { by: 'ada' },
    }),
  );
/**
 * The region comes from the running test AWS, so a simulation looks for the object where put has
 * stored it.
 */
const object = (key: string) => ({ bucketName: 'photos', key, region: aws.region });

/**
 * Both handlers do the same: read an object, store its text in capitals as 'loud', and return that
 * text followed by the metadata value. The answer is right only if body and metadata both came
 * from the stored object.
 */
const shout = {
  'nodejs24.x': `import { S3Client, GetObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
const s3 = new S3Client({});
export const handler = async (event: { key: string }): Promise<string> => {
  const { Body, Metadata } = await s3.send(new GetObjectCommand({ Bucket: 'photos', Key: event.key }));
  const text = (await Body!.transformToString()).toUpperCase();
  await s3.send(new PutObjectCommand({ Bucket: 'photos', Key: 'loud', Body: text }));
  return text + Metadata!.by;
};`,
  'python3.14': `import boto3
s3 = boto3.client("s3")
def lambda_handler(event, context):
    found = s3.get_object(Bucket="photos", Key=event["key"])
    text = found["Body"].read().decode().upper()
    s3.put_object(Bucket="photos", Key="loud", Body=text)
    return text + found["Metadata"]["by"]`,
};

test.each(Object.entries(shout))(
  'a handler for %s is tried with an object at AWS, and only reads there',
  async (runtime, code) => {
    // Space, plus and a letter outside ASCII are what a key loses first when it is encoded once
    // too often or too seldom. The trailing space of the body separates the two parts of 'HELLO
    // ada'.
    await put('a b+ü', 'hello ');
    using session = new TestLambda(aws.credentials);
    const outcome = await session.api.lambdaBuilderSimulate({
      runtime,
      code,
      payload: { key: 'a b+ü' },
      realObject: object('a b+ü'),
      timeoutMs: 30_000,
    });
    // The put of 'loud' shows up as the one entry in writes, while the requests at AWS stay at
    // HEAD and GET.
    expect(outcome).toMatchObject({ success: true, result: 'HELLO ada', writes: [{ service: 's3' }] });
    expect(aws.requests().map(({ method }) => method)).toEqual(['HEAD', 'GET']);
  },
);

test('an object of more than 10 MB is not fetched', async () => {
  // The limit is inclusive: 10 * 1024 * 1024 = 10,485,760 bytes pass, and one byte more is
  // refused.
  await put('longest', Buffer.alloc(10 * megabyte));
  await put('longer', Buffer.alloc(10 * megabyte + 1));
  using session = new TestLambda(aws.credentials);
  const simulate = (key: string) =>
    session.api.lambdaBuilderSimulate({
      runtime: 'nodejs24.x',
      code: 'exports.handler = () => 1;',
      payload: null,
      realObject: object(key),
    });
  expect(await simulate('longest')).toMatchObject({ success: true });
  const failure = { success: false, logs: [], durationMs: 0 };
  // Forgets the requests made for 'longest', whose GET would spoil the check below. The stored
  // objects stay, as 'longer' is still found too big.
  aws.reset();
  expect(await simulate('longer')).toEqual({
    ...failure,
    error: 'Real-object simulation supports objects up to 10 MB.',
  });
  expect(aws.requests({ method: 'GET' })).toEqual([]);
  expect(await simulate('missing')).toMatchObject(failure);
});

test('what cannot run is told before', async () => {
  using session = new TestLambda(aws.credentials);
  // Without credentials, an answer about the code itself shows that it was given before AWS was
  // needed.
  session.signOut();
  const input = { runtime: 'nodejs24.x', payload: null };
  const code = 'export const handler = () => {\n  return ;;)\n};';
  const failure = { success: false, logs: [], durationMs: 0 };
  expect(await session.api.lambdaBuilderSimulate({ ...input, code })).toEqual({
    ...failure,
    error: expect.stringMatching(/^Line 2: /),
  });
  // The same signed-out session now fails for want of credentials, since a real object has to be
  // read from AWS.
  const realObject = object('a');
  expect(await session.api.lambdaBuilderSimulate({ ...input, code: '', realObject })).toEqual({
    ...failure,
    error: 'No credentials',
  });
  expect(await session.api.lambdaBuilderCheckCode({ runtime: 'nodejs24.x', code })).toMatchObject({
    diagnostics: [{ line: 2, severity: 'error' }],
  });
  // The code is valid Python, so the only finding is the missing entry point.
  expect(await session.api.lambdaBuilderCheckCode({ runtime: 'python3.14', code: 'x = 1' })).toMatchObject({
    diagnostics: [{ message: 'No lambda_handler function found. Lambda will call handler.lambda_handler.' }],
  });
  // One character over 2 * 1024 * 1024. The size is what gets reported, although 'x' is no runtime
  // either.
  const long = await session.api.lambdaBuilderCheckCode({ runtime: 'x', code: ' '.repeat(2 * megabyte + 1) });
  expect(long).toEqual({ success: false, error: 'Code must be under 2 MB.' });
});

test('a function is called once, and its answer and log are shown', async () => {
  await makeFunction(aws.client(), {
    FunctionName: 'echo',
    source: `export const handler = async (event) => {
      console.log('got', event.word);
      if (event.word === 'bad') throw new Error('no');
      return event;
    };`,
  });
  using session = new TestLambda(aws.credentials);
  const invoke = (payload: unknown) =>
    session.api.lambdaBuilderInvoke({ functionName: 'echo', region: aws.region, payload });
  expect(await invoke({ word: 'hi' })).toMatchObject({
    success: true,
    statusCode: 200,
    result: { word: 'hi' },
    logs: expect.stringContaining('got hi'),
  });
  expect(await invoke({ word: 'bad' })).toMatchObject({
    success: false,
    error: 'Lambda reported Unhandled.',
    result: { errorMessage: 'no' },
  });
  // As JSON the string gains two quotes, so this one would fill 6 MB exactly. The call below adds
  // one letter and is one byte over.
  const longest = 'a'.repeat(6 * megabyte - 2);
  expect(await invoke(`${longest}a`)).toMatchObject({ error: 'Invocation payload exceeds 6 MB.' });

  // The calls above were POSTs to Lambda too and would be counted below.
  aws.reset();
  const isCall = { service: 'lambda', method: 'POST' };
  // The function has run, but nobody hears of it.
  aws.fault(isCall, { cutReplyAfter: 0, times: 1 });
  expect(await invoke({ word: 'lost' })).toMatchObject({ success: false });
  // A client that repeated the call after the lost reply would run the function a second time,
  // with all its effects.
  expect(aws.requests(isCall)).toHaveLength(1);
});
