/*
 * Sends the pipeline requests through a whole session to an AWS set up for tests. The first test
 * stores a notification configuration and compares the graph that is read back. The second invokes
 * a function with made-up events, then checks which attempts are audited and which are refused
 * before AWS hears of them. Both share one AWS and its bucket, while each opens a session of its
 * own.
 */
import { PutBucketNotificationConfigurationCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const region = 'us-east-1';
const topic = 'arn:aws:sns:us-east-1:123456789012:news';

test("draws each receiver of a bucket's events once, and each notification", async () => {
  const to = await makeFunction(aws.client(), { FunctionName: 'resize', bucket: 'photos' });
  // S3 refuses overlapping filters for the same event type, so the two notifications need prefixes
  // that exclude each other.
  const ofFolder = (Id: string, Value: string) => ({
    Id,
    LambdaFunctionArn: to,
    Events: ['s3:ObjectCreated:*' as const],
    Filter: { Key: { FilterRules: [{ Name: 'prefix' as const, Value }] } },
  });
  await aws.client().send(
    new PutBucketNotificationConfigurationCommand({
      Bucket: 'photos',
      NotificationConfiguration: {
        LambdaFunctionConfigurations: [ofFolder('one', 'a/'), ofFolder('two', 'b/')],
        TopicConfigurations: [{ Id: 'news', TopicArn: topic, Events: ['s3:ObjectRemoved:*'] }],
        EventBridgeConfiguration: {},
      },
    }),
  );
  using session = new TestLambda(aws.credentials);
  const from = 'bucket:photos';
  const events = ['s3:ObjectCreated:*'];
  // Filters are built from the names in the answer, so `Prefix` is expected here although `prefix`
  // was sent.
  expect(await session.api.zavuPipelinesGet({ bucket: 'photos' })).toMatchObject({
    success: true,
    raw: { EventBridgeConfiguration: {} },
    graph: {
      nodes: [
        { id: from, kind: 'bucket', label: 'photos' },
        { id: to, kind: 'lambda', label: 'resize' },
        { id: topic, kind: 'sns', label: 'news' },
        { id: 'eventbridge:default', kind: 'eventbridge', label: 'default' },
      ],
      edges: [
        { from, to, events, filters: ['Prefix=a/'] },
        { from, to, events, filters: ['Prefix=b/'] },
        { from, to: topic, events: ['s3:ObjectRemoved:*'], filters: [] },
        { from, to: 'eventbridge:default', events: ['via EventBridge'], filters: [] },
      ],
    },
  });
});

test('a function answers a made-up event, and the audit log has it', async () => {
  // Returns the object it was given, so that the test can see what arrived, and throws for keys
  // that begin with `bad`.
  const source = `export const handler = async ({ Records: [{ s3 }] }) => {
    console.log('asked');
    if (s3.object.key.startsWith('bad')) throw new RangeError('no');
    return s3.object;
  }`;
  const functionName = await makeFunction(aws.client(), { FunctionName: 'tell', source });
  using session = new TestLambda(aws.credentials);
  // `more` is spread last, so a call names only what differs. The default key has outer spaces to
  // show that they are trimmed.
  const fire = (more: object) =>
    session.api.zavuPipelinesTestFire({
      region,
      bucket: 'photos',
      key: ' my photos/1.jpg ',
      functionName,
      confirm: true,
      ...more,
    });
  const good = await fire({});
  expect(good).toMatchObject({ success: true, statusCode: 200, logs: expect.stringContaining('asked') });
  // ` my photos/1.jpg ` loses its outer spaces, then the inner one becomes `+` and the slash
  // `%2F`.
  expect(JSON.parse('payload' in good ? good.payload : '')).toEqual({
    key: 'my+photos%2F1.jpg',
    size: 0,
    eTag: 'mirelo-test',
    sequencer: '0000000000000001',
  });
  // A handler that throws still gives a result with a payload, whereas the missing function below
  // makes the call itself fail and yields an error code.
  expect(await fire({ key: 'bad' })).toMatchObject({
    success: false,
    functionError: 'Unhandled',
    payload: expect.stringContaining('RangeError'),
  });
  expect(await fire({ functionName: 'gone' })).toMatchObject({ code: 'ResourceNotFoundException' });

  // From here on each call must be refused locally, which the empty request list at the end
  // confirms.
  aws.reset();
  expect(await fire({ confirm: false })).toMatchObject({ code: 'CONFIRMATION_REQUIRED' });
  expect(await fire({ functionName: 'two words' })).toMatchObject({
    error: 'Choose a valid Lambda function name or ARN',
  });
  expect(await fire({ key: 'line\nbreak' })).toMatchObject({ error: 'Object key is invalid' });
  const operation = 'Test-fire S3 event';
  // Only the three attempts that got as far as the invocation are listed. The resource has the key
  // as it was typed, hence the two spaces before the arrow. Sorting makes the order of the log
  // irrelevant.
  const told = session.workbench.audit.list().map(({ status, resource }) => [status, resource]);
  expect(told.sort()).toEqual([
    ['failed', `photos/ my photos/1.jpg  → gone`],
    ['failed', `photos/bad → ${functionName}`],
    ['success', `photos/ my photos/1.jpg  → ${functionName}`],
  ]);
  // Unlike a missing confirmation or bad input, a read-only profile does leave an entry, as
  // `blocked`.
  session.workbench.profiles.setReadOnly('work', true);
  expect(await fire({})).toMatchObject({ success: false, code: 'READ_ONLY_PROFILE' });
  expect(session.workbench.audit.list()).toContainEqual(
    expect.objectContaining({ status: 'blocked', operation }),
  );
  expect(aws.requests()).toEqual([]);
});
