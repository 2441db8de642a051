/*
 * Runs the S3 trigger calls of the Lambda API against an AWS started for tests, and compares their
 * answers with what the bucket's notification configuration holds afterwards. Before each test the
 * bucket gets a topic and EventBridge that stand for other people's settings, and `resize` and
 * `api` are set anew. The tests then add triggers through `add` and look at the bucket through
 * `read`, which asks S3 directly and so doesn't depend on the calls under test.
 */
import { Lambda } from '@aws-sdk/client-lambda';
import {
  GetBucketNotificationConfigurationCommand,
  type NotificationConfiguration,
  PutBucketNotificationConfigurationCommand,
} from '@aws-sdk/client-s3';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const s3 = aws.client();
const lambda = new Lambda({ region: aws.region, credentials: aws.credentials });
const photos = { bucketName: 'photos', region: 'us-east-1' };
const created = ['s3:ObjectCreated:*'];
/**
 * It has no key filter, so it covers removals anywhere in the bucket. `as const` keeps the event a
 * literal, which the SDK's type asks for.
 */
const news = {
  Id: 'news',
  TopicArn: 'arn:aws:sns:us-east-1:123456789012:news',
  Events: ['s3:ObjectRemoved:*' as const],
};

const read = async (): Promise<NotificationConfiguration> => {
  const command = new GetBucketNotificationConfigurationCommand({ Bucket: 'photos' });
  // `$metadata` belongs to the single request, so two reads of an unchanged configuration would
  // differ if it stayed in.
  const { $metadata, ...found } = await s3.send(command);
  return found;
};

let resize: string;
let api: TestLambda['api'];
beforeEach(async () => {
  resize = await makeFunction(s3, { FunctionName: 'resize', bucket: 'photos' });
  // S3 replaces the whole configuration with each put, so triggers left by the test before go
  // here.
  await s3.send(
    new PutBucketNotificationConfigurationCommand({
      Bucket: 'photos',
      NotificationConfiguration: { TopicConfigurations: [news], EventBridgeConfiguration: {} },
    }),
  );
  const session = new TestLambda(aws.credentials);
  // Registered as soon as the session exists, so that it is disposed of even when the test fails.
  onTestFinished(() => session[Symbol.dispose]());
  ({ api } = session);
});

/** Adds a trigger that was to be added, and answers its id. */
async function add(prefix: string, functionArn = resize): Promise<string> {
  const reply = await api.lambdaBuilderConfigureS3Trigger({
    ...photos,
    functionArn,
    events: created,
    prefix,
  });
  // A failed step of the preparation stops the test here with its own message; past this line the
  // type has a `triggerId`.
  if (!reply.success) throw new Error(reply.error);
  return reply.triggerId;
}

test('a trigger is added, changed and removed beside all that others have set up', async () => {
  const before = await read();
  const triggerId = await add('my photos/');
  // The space in the prefix has to come back just as it was written.
  const trigger = { id: triggerId, functionArn: resize, events: created, prefix: 'my photos/' };
  expect(await api.lambdaBuilderGetS3NotificationConfig(photos)).toEqual({
    success: true,
    lambdaTriggers: [trigger],
    queueConfigurations: 0,
    topicConfigurations: 1,
    eventBridgeEnabled: true,
    bucketRegion: 'us-east-1',
  });
  const change = { ...photos, triggerId, events: ['s3:ObjectCreated:Put'], prefix: '', suffix: '.jpg' };
  expect(await api.lambdaBuilderUpdateS3TriggerConfig(change)).toEqual({ success: true });
  expect(await api.lambdaBuilderGetS3NotificationConfig(photos)).toMatchObject({
    lambdaTriggers: [{ id: triggerId, events: ['s3:ObjectCreated:Put'], suffix: '.jpg' }],
  });
  expect(await api.lambdaBuilderRemoveS3Trigger({ ...photos, triggerId })).toEqual({ success: true });
  // Adding, changing and removing must cancel out: the topic and EventBridge are still there, and
  // no trigger is left over.
  expect(await read()).toEqual(before);
});

test('an overlapping trigger is refused, unless the user has named the one that it replaces', async () => {
  const other = await add('2026/');
  // This prefix lies within `2026/`: a new object `2026/may/a.jpg` would set off both triggers.
  const asked = { ...photos, functionArn: resize, events: created, prefix: '2026/may/' };
  expect(await api.lambdaBuilderConfigureS3Trigger(asked)).toMatchObject({
    success: false,
    code: 'TRIGGER_CONFLICT',
    error: expect.stringContaining('This trigger overlaps an existing notification'),
    conflicts: [{ id: other, kind: 'lambda' }],
  });
  // Removals overlap with `news`, which isn't a Lambda trigger. Naming it as the one to replace
  // doesn't help: the conflict stays.
  const removed = { ...asked, events: ['s3:ObjectRemoved:Delete'], replaceTriggerIds: ['news'] };
  expect(await api.lambdaBuilderConfigureS3Trigger(removed)).toMatchObject({ code: 'TRIGGER_CONFLICT' });
  expect(await api.lambdaBuilderConfigureS3Trigger({ ...asked, replaceTriggerIds: [other] })).toMatchObject({
    success: true,
    replacedTriggerIds: [other],
  });
  // One trigger came and one went, so a single one is left, and what isn't Lambda's is untouched.
  const { LambdaFunctionConfigurations, ...rest } = await read();
  expect([LambdaFunctionConfigurations!.length, rest]).toEqual([
    1,
    { TopicConfigurations: [news], EventBridgeConfiguration: {} },
  ]);
});

test('triggers of functions that are gone leave with another one, but never those of which AWS does not tell', async () => {
  const gone = await makeFunction(s3, { FunctionName: 'gone', bucket: 'photos' });
  const hidden = await makeFunction(s3, { FunctionName: 'hidden', bucket: 'photos' });
  // The awaits run one after another. As S3 only takes whole configurations, adds running side by
  // side could overwrite each other.
  const [mine, orphan, theirs] = [await add('a/'), await add('b/', gone), await add('c/', hidden)];
  // The bucket keeps the trigger for `b/`, which now points to nothing. S3 checks the destinations
  // whenever a configuration is put, so this one gets in the way of changes to the others.
  await lambda.deleteFunction({ FunctionName: 'gone' });
  const before = await read();
  // Only lookups of `hidden` fail. A 403 doesn't say whether the function exists, so its trigger
  // may not count as left behind.
  const isHidden = ({ method, path }: { method: string; path: string }) =>
    method === 'GET' && path.includes('hidden');
  const hide = aws.fault(isHidden, { status: 403, code: 'AccessDeniedException', message: 'No' });
  expect(await api.lambdaBuilderRemoveS3Trigger({ ...photos, triggerId: mine })).toMatchObject({
    success: false,
    error: `S3 couldn't validate the bucket's other triggers, and checking ${theirs} failed (AccessDeniedException). Nothing was changed.`,
  });
  // Even the trigger known to be orphaned stays, because the removal is given up as a whole.
  expect(await read()).toEqual(before);
  // Arrays have to match in length here, so these two are the whole list: `resize`, which exists,
  // isn't in it.
  expect(await api.lambdaBuilderGetS3NotificationConfig({ ...photos, includeRoutes: true })).toMatchObject({
    lambdaTargets: [
      { triggerIds: [orphan], status: 'missing' },
      { triggerIds: [theirs], status: 'unknown' },
    ],
  });
  // From here on `hidden` can be looked up again, which leaves `gone` as the only missing
  // function.
  hide();
  const change = { ...photos, triggerId: mine, events: created, prefix: 'd/' };
  // An update doesn't clear orphans away as a removal does; it asks for them to be deleted first.
  expect(await api.lambdaBuilderUpdateS3TriggerConfig(change)).toMatchObject({
    error: expect.stringContaining('delete that trigger first'),
  });
  expect(await api.lambdaBuilderRemoveS3Trigger({ ...photos, triggerId: mine })).toEqual({
    success: true,
    removedOrphanTriggerIds: [orphan],
  });
  expect((await read()).LambdaFunctionConfigurations).toMatchObject([{ Id: theirs }]);
});

test('another reason of S3 to refuse a removal costs no other trigger', async () => {
  const [mine, other] = [await add('a/'), await add('b/')];
  // Takes from S3 the right to call `resize`. The function still exists, so neither trigger is an
  // orphan, and S3's own error has to come through.
  await lambda.removePermission({ FunctionName: 'resize', StatementId: 's3-photos' });
  expect(await api.lambdaBuilderRemoveS3Trigger({ ...photos, triggerId: mine })).toMatchObject({
    success: false,
    error: 'Unable to validate the following destination configurations',
  });
  expect((await read()).LambdaFunctionConfigurations).toMatchObject([{ Id: mine }, { Id: other }]);
});

test('what others have made of a trigger since it was seen stays', async () => {
  const triggerId = await add('2026/');
  // What the caller last saw of the trigger. A change or removal that carries it goes through only
  // while the trigger still looks like this.
  const seen = { id: triggerId, functionArn: resize, events: created, prefix: '2026/' };
  const change = { ...photos, triggerId, events: created, suffix: '.jpg' };
  expect(await api.lambdaBuilderUpdateS3TriggerConfig({ ...change, seen })).toEqual({ success: true });
  const before = await read();
  const refused = { success: false, code: 'SettingsChanged' };
  // The update above took the prefix away and set a suffix, so the same `seen` is now out of date,
  // for changing as for removing.
  expect(await api.lambdaBuilderUpdateS3TriggerConfig({ ...change, prefix: 'a/', seen })).toMatchObject(
    refused,
  );
  expect(await api.lambdaBuilderRemoveS3Trigger({ ...photos, triggerId, seen })).toMatchObject(refused);
  expect(await read()).toEqual(before);
  const now = { ...seen, prefix: '', suffix: '.jpg' };
  expect(await api.lambdaBuilderRemoveS3Trigger({ ...photos, triggerId, seen: now })).toEqual({
    success: true,
  });
});
