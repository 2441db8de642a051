/*
 * Runs the Python source of the notification provider, taken out of a built template, as a real
 * process against the AWS that `startAwsForTests` starts. `ask` plays CloudFormation: it builds an
 * event, calls the handler, and returns the message that the provider sends to the local server,
 * which passes it on through `told`. The tests then compare that message, and the bucket's
 * configuration from `read`, with what was there before. `beforeEach` has to run first, since it
 * fills in `FunctionArn` and the Lambda part of `others`.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { promisify } from 'node:util';
import {
  CreateBucketCommand,
  DeleteBucketCommand,
  GetBucketNotificationConfigurationCommand,
  type NotificationConfiguration,
  PutBucketNotificationConfigurationCommand,
} from '@aws-sdk/client-s3';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { pythonWithBoto3 } from '../../../../test/support/pythonWithBoto3.ts';
import { buildLambdaStackTemplate } from './stackTemplate.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const s3 = aws.client();

/** What CloudFormation does: it calls the provider, and waits for a word at an address. */
const told: object[] = [];
/**
 * The message is recorded before the response ends. A provider that waits for its answer can
 * therefore not exit before `told` holds the message, which `ask` takes out after the exit.
 */
const server = createServer(async (request: IncomingMessage, response) => {
  told.push(JSON.parse(await text(request)));
  response.end();
}).listen(0, '127.0.0.1');
// Port 0 lets the system choose a free port, so `address()` has nothing to give until the server
// listens.
await once(server, 'listening');

const config = { functionName: 'thumbs', bucketName: 'photos', runtime: 'nodejs24.x' };
/**
 * The round trip through JSON leaves plain data, as a deployed template would hold it, and an
 * untyped value that the next line can walk into.
 */
const template = JSON.parse(JSON.stringify(buildLambdaStackTemplate(config, false)));
const provider: string = template.Resources.NotificationProvider.Properties.Code.ZipFile;

/**
 * One entry of each other kind, which the provider must leave alone. Their event types differ from
 * `s3:ObjectCreated:*`, as S3 refuses notifications that overlap.
 */
const others: NotificationConfiguration = {
  QueueConfigurations: [
    { Id: 'queue', QueueArn: 'arn:aws:sqs:us-east-1:123456789012:uploads', Events: ['s3:ObjectRemoved:*'] },
  ],
  TopicConfigurations: [
    { Id: 'topic', TopicArn: 'arn:aws:sns:us-east-1:123456789012:uploads', Events: ['s3:ObjectTagging:*'] },
  ],
  EventBridgeConfiguration: {},
};
let FunctionArn = '';

beforeEach(async () => {
  FunctionArn = await makeFunction(s3, { FunctionName: 'thumbs', bucket: 'photos' });
  // An ARN like the real one, but for a function that is not made here: an entry whose target is
  // missing must survive, too.
  const gone = FunctionArn.replace('thumbs', 'gone');
  // Assigned, not appended: `others` is shared by the tests and would otherwise grow with each
  // one.
  others.LambdaFunctionConfigurations = [
    { Id: 'gone', LambdaFunctionArn: gone, Events: ['s3:ObjectRestore:*'] },
  ];
  // S3 replaces the whole configuration on a put, so this also clears what an earlier test has
  // left.
  await notify('photos', others);
});

/**
 * Without `SkipDestinationValidation`, S3 would check the queue, the topic and the missing
 * function, and refuse them.
 */
const notify = (Bucket: string, NotificationConfiguration: NotificationConfiguration) =>
  s3.send(
    new PutBucketNotificationConfigurationCommand({
      Bucket,
      NotificationConfiguration,
      SkipDestinationValidation: true,
    }),
  );

async function read(Bucket = 'photos'): Promise<NotificationConfiguration> {
  // `$metadata` describes the response, not the bucket, and would break the `toEqual` comparisons.
  const { $metadata, ...found } = await s3.send(new GetBucketNotificationConfigurationCommand({ Bucket }));
  return found;
}

/**
 * `more` changes the new properties, and `before` the old ones, which otherwise equal the new.
 * `ask('Update', {}, { BucketName: 'scans' })` thus means a move from scans to photos.
 */
async function ask(RequestType: 'Create' | 'Update' | 'Delete', more: object = {}, before?: object) {
  const ResourceProperties = {
    BucketName: 'photos',
    FunctionArn,
    Events: ['s3:ObjectCreated:*'],
    Prefix: 'my photos/',
    Suffix: '',
    ...more,
  };
  const event = {
    RequestType,
    StackId: 'arn:aws:cloudformation:us-east-1:123456789012:stack/thumbs/1',
    RequestId: '1',
    LogicalResourceId: 'BucketNotification',
    ResponseURL: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    ResourceProperties,
    ...(before && { OldResourceProperties: { ...ResourceProperties, ...before } }),
  };
  // Stringified twice: first into JSON, then into a quoted literal that Python can read as one
  // string. The source comes first, so that `handler` and `json` are defined when the last line
  // runs.
  const call = `${provider}\nhandler(json.loads(${JSON.stringify(JSON.stringify(event))}), None)`;
  // Rejects when Python exits with an error, so an exception that the provider doesn't catch fails
  // the test.
  await promisify(execFile)(pythonWithBoto3(), ['-c', call]);
  return told.pop();
}

/**
 * The same matcher checks the resource's id here and the notification's `Id` in the first test, so
 * both must have this form.
 */
const done = { Status: 'SUCCESS', PhysicalResourceId: expect.stringMatching(/^corvane-[\da-f]{32}$/) };

test('the provider adds and removes its own notification, and keeps all others', async () => {
  // The second round shows that a repeated request adds no second entry. The space in `my photos/`
  // comes back as a plus sign, and the empty suffix leaves no rule.
  for (const _ of ['once', 'twice']) {
    expect(await ask('Create')).toMatchObject(done);
    expect(await read()).toEqual({
      ...others,
      LambdaFunctionConfigurations: [
        ...others.LambdaFunctionConfigurations!,
        {
          Id: done.PhysicalResourceId,
          LambdaFunctionArn: FunctionArn,
          Events: ['s3:ObjectCreated:*'],
          Filter: {
            Key: { FilterRules: [{ Name: expect.stringMatching(/^prefix$/i), Value: 'my+photos/' }] },
          },
        },
      ],
    });
  }
  // The second deletion finds nothing of its own and must still succeed.
  for (const _ of ['once', 'twice']) {
    expect(await ask('Delete')).toMatchObject(done);
    expect(await read()).toEqual(others);
  }
});

test('a stack keeps its bucket, and finds back to it after a refused change', async () => {
  await s3.send(new CreateBucketCommand({ Bucket: 'scans' }));
  await ask('Create');
  const before = await read();
  expect(await ask('Update', { BucketName: 'scans' }, { BucketName: 'photos' })).toMatchObject({
    Status: 'FAILED',
    Reason: 'BucketName changes require a new reviewed stack',
  });
  expect(await read('scans')).toEqual({});
  // This is the rollback that CloudFormation sends after the refusal: the old bucket is now scans,
  // the new one photos. It must succeed and leave the notification in photos as it was.
  expect(await ask('Update', {}, { BucketName: 'scans' })).toMatchObject(done);
  expect(await read()).toEqual(before);
});

test('a stack whose bucket is gone can be deleted, but not made', async () => {
  await notify('photos', {});
  await s3.send(new DeleteBucketCommand({ Bucket: 'photos' }));
  // A failure here would leave the user with a stack that can't be deleted. For a creation the
  // same missing bucket is an error, and its reason must reach the user.
  expect(await ask('Delete')).toMatchObject(done);
  expect(await ask('Create')).toMatchObject({
    Status: 'FAILED',
    Reason: expect.stringContaining('NoSuchBucket'),
  });
});
