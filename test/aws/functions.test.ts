import { CloudWatchLogsClient, FilterLogEventsCommand } from '@aws-sdk/client-cloudwatch-logs';
import { EventBridgeClient, PutRuleCommand, PutTargetsCommand } from '@aws-sdk/client-eventbridge';
import {
  AddPermissionCommand,
  CreateEventSourceMappingCommand,
  GetFunctionCommand,
  GetFunctionRecursionConfigCommand,
  InvokeCommand,
  LambdaClient,
  PutFunctionRecursionConfigCommand,
  UpdateFunctionConfigurationCommand,
} from '@aws-sdk/client-lambda';
import {
  GetObjectCommand,
  type NotificationConfiguration,
  PutBucketNotificationConfigurationCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { CreateQueueCommand, SQSClient } from '@aws-sdk/client-sqs';
import { expect, test, vi } from 'vitest';
import { makeZip } from '../../packages/main/testing/testZip.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { makeFunction } from '../support/makeFunction.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const s3 = aws.client();
const place = { region: aws.region, credentials: aws.credentials, endpoint: aws.endpoint };
const lambda = new LambdaClient(place);
const queueArn = 'arn:aws:sqs:us-east-1:123456789012:uploads';

/** Writes the object that an event is about once more, in capitals. */
const shout = {
  node: `import { S3Client, GetObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
    const s3 = new S3Client();
    const decode = (key) => decodeURIComponent(key.replaceAll('+', ' '));
    const placesIn = ({ detail, Records = [] }) =>
      detail
        ? [[detail.bucket.name, detail.object.key]]
        : Records.flatMap(({ body, s3 }) => (body ? placesIn(JSON.parse(body)) : [[s3.bucket.name, decode(s3.object.key)]]));
    export async function handler(event) {
      for (const [Bucket, Key] of placesIn(event)) {
        const { Body } = await s3.send(new GetObjectCommand({ Bucket, Key }));
        const text = (await Body.transformToString()).toUpperCase();
        await s3.send(new PutObjectCommand({ Bucket, Key: 'results/' + Key, Body: text }));
      }
    }`,
  python: `import boto3, urllib.parse
s3 = boto3.client("s3")
def handler(event, context):
    place = event["Records"][0]["s3"]
    name, key = place["bucket"]["name"], urllib.parse.unquote_plus(place["object"]["key"])
    text = s3.get_object(Bucket=name, Key=key)["Body"].read().decode().upper()
    s3.put_object(Bucket=name, Key="results/" + key, Body=text)
`,
};

const notify = (NotificationConfiguration: NotificationConfiguration) =>
  s3.send(new PutBucketNotificationConfigurationCommand({ Bucket: 'photos', NotificationConfiguration }));

const ofFolder = (prefix: string) => ({
  Events: ['s3:ObjectCreated:*' as const],
  Filter: { Key: { FilterRules: [{ Name: 'prefix' as const, Value: prefix }] } },
});

async function seeResult() {
  await s3.send(new PutObjectCommand({ Bucket: 'photos', Key: 'my photos/é.txt', Body: 'hello' }));
  const read = () => s3.send(new GetObjectCommand({ Bucket: 'photos', Key: 'results/my photos/é.txt' }));
  const { Body } = await vi.waitFor(read, 50_000);
  expect(await Body!.transformToString()).toBe('HELLO');
}

test.each(['node', 'python'] as const)('an upload starts a function in %s', async (language) => {
  const made = { FunctionName: 'shout', language, source: shout[language], bucket: 'photos' };
  const LambdaFunctionArn = await makeFunction(s3, made);
  await notify({ LambdaFunctionConfigurations: [{ LambdaFunctionArn, ...ofFolder('my+photos/') }] });
  await seeResult();
});

test('an upload starts a function by way of EventBridge', async () => {
  const FunctionName = await makeFunction(s3, { FunctionName: 'shout', source: shout.node });
  const events = new EventBridgeClient(place);
  const EventPattern = JSON.stringify({
    source: ['aws.s3'],
    'detail-type': ['Object Created'],
    detail: { bucket: { name: ['photos'] }, object: { key: [{ prefix: 'my photos/' }] } },
  });
  const { RuleArn } = await events.send(new PutRuleCommand({ Name: 'uploads', EventPattern }));
  await events.send(new PutTargetsCommand({ Rule: 'uploads', Targets: [{ Id: 'a', Arn: FunctionName }] }));
  await lambda.send(
    new AddPermissionCommand({
      FunctionName,
      StatementId: 'rule',
      Action: 'lambda:InvokeFunction',
      Principal: 'events.amazonaws.com',
      SourceArn: RuleArn,
    }),
  );
  await notify({ EventBridgeConfiguration: {} });
  await seeResult();
});

test('an upload starts a function by way of a queue', async () => {
  const FunctionName = await makeFunction(s3, { FunctionName: 'shout', source: shout.node });
  await new SQSClient(place).send(new CreateQueueCommand({ QueueName: 'uploads' }));
  await lambda.send(new CreateEventSourceMappingCommand({ FunctionName, EventSourceArn: queueArn }));
  await notify({ QueueConfigurations: [{ QueueArn: queueArn, ...ofFolder('my+photos/') }] });
  await seeResult();
});

test('a function is refused to S3 without a permission, and two notifications for one event', async () => {
  const LambdaFunctionArn = await makeFunction(s3, { FunctionName: 'idle' });
  await expect(
    notify({ LambdaFunctionConfigurations: [{ LambdaFunctionArn, ...ofFolder('a/') }] }),
  ).rejects.toThrow('Unable to validate the following destination configurations');
  const queue = { QueueArn: queueArn, ...ofFolder('a/') };
  await expect(notify({ QueueConfigurations: [queue, { ...queue, ...ofFolder('a/b/') }] })).rejects.toThrow(
    'Configuration is ambiguously defined.',
  );
  await notify({ QueueConfigurations: [queue, { ...queue, ...ofFolder('b/') }] });
});

const call = async (FunctionName: string, event: unknown) => {
  const reply = await lambda.send(
    new InvokeCommand({ FunctionName, Payload: JSON.stringify(event), LogType: 'Tail' }),
  );
  return {
    error: reply.FunctionError,
    log: Buffer.from(reply.LogResult ?? '', 'base64').toString(),
    payload: JSON.parse(reply.Payload!.transformToString()),
  };
};

test('a call answers with the result and the log, within the rights of the role', async () => {
  const source = `import { S3Client, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
    const s3 = new S3Client();
    export async function handler({ command, ...event }) {
      console.log('asked', event);
      if (command === 'wait') return await new Promise(() => setTimeout(() => {}, 60_000));
      if (command === 'write') await s3.send(new PutObjectCommand({ Bucket: 'photos', Key: 'a' }));
      return (await s3.send(new ListObjectsV2Command({ Bucket: 'photos' }))).KeyCount;
    }`;
  const actions = ['s3:ListBucket', 'logs:PutLogEvents'];
  await makeFunction(s3, { FunctionName: 'count', source, actions });
  expect(await call('count', { a: 1 })).toEqual({
    error: undefined,
    log: expect.stringMatching(/^START .*\n.*\tINFO\tasked { a: 1 }\nEND .*\nREPORT .*/),
    payload: 0,
  });
  expect(await call('count', { command: 'write' })).toMatchObject({
    error: 'Unhandled',
    payload: { errorType: 'AccessDenied' },
  });
  const group = new FilterLogEventsCommand({ logGroupName: '/aws/lambda/count', filterPattern: 'asked' });
  expect((await new CloudWatchLogsClient(place).send(group)).events).toHaveLength(2);

  await lambda.send(new UpdateFunctionConfigurationCommand({ FunctionName: 'count', Timeout: 1 }));
  expect(await call('count', { command: 'wait' })).toMatchObject({
    error: 'Unhandled',
    payload: { errorMessage: expect.stringContaining('Task timed out after 1.00 seconds') },
  });
});

test('settings stay, a change of what others have changed is refused, and the package can be fetched', async () => {
  const FunctionName = 'idle';
  await makeFunction(s3, { FunctionName });
  const read = () => lambda.send(new GetFunctionCommand({ FunctionName }));
  const { Configuration, Code } = await read();
  const change = { EphemeralStorage: { Size: 1024 }, TracingConfig: { Mode: 'Active' as const } };
  const update = () =>
    lambda.send(
      new UpdateFunctionConfigurationCommand({
        FunctionName,
        RevisionId: Configuration!.RevisionId,
        ...change,
      }),
    );
  expect(await update()).toMatchObject(change);
  await expect(update()).rejects.toMatchObject({ name: 'PreconditionFailedException' });
  expect((await read()).Configuration).toMatchObject(change);

  const fetched = await fetch(Code!.Location!);
  expect(Buffer.from(await fetched.arrayBuffer())).toEqual(
    makeZip([{ name: 'index.mjs', content: 'export const handler = () => {};' }]),
  );

  const recursion = () => lambda.send(new GetFunctionRecursionConfigCommand({ FunctionName }));
  expect(await recursion()).toMatchObject({ RecursiveLoop: 'Terminate' });
  await lambda.send(new PutFunctionRecursionConfigCommand({ FunctionName, RecursiveLoop: 'Allow' }));
  expect(await recursion()).toMatchObject({ RecursiveLoop: 'Allow' });
});
