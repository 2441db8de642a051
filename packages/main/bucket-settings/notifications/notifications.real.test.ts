/*
 * Runs the window's two notification requests against the server from `startAwsForTests`, and
 * looks at the outcome both through the same requests and in the raw settings of the bucket. Every
 * test begins with an erased server, a freshly furnished bucket and a new session. `seen` has to
 * match what `furnishBucket` sets up, as changes are sent with it as the user's last view. Faults
 * and writes by another client then stand between that view and the bucket.
 */
import { PutBucketNotificationConfigurationCommand } from '@aws-sdk/client-s3';
import type { NotificationConfiguration } from '@corvane/bridge/bucket-settings/notifications.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { furnishBucket, readSettings } from '../../../../test/support/furnishBucket.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const films = { bucketName: 'films' };
const account = '123456789012';
const thumbnails = {
  id: 'thumbnails',
  lambdaFunctionArn: `arn:aws:lambda:us-east-1:${account}:function:thumbnails`,
  events: ['s3:ObjectCreated:*'],
  filter: [
    { name: 'prefix', value: 'films/' },
    { name: 'suffix', value: '.mov' },
  ],
};
const gone = {
  id: 'gone',
  queueArn: `arn:aws:sqs:us-east-1:${account}:gone`,
  events: ['s3:ObjectRemoved:*'],
};
/**
 * Has no id on purpose: `planChange` gives it a random one when it is written, so exact
 * comparisons expect any string there.
 */
const news = { topicArn: `arn:aws:sns:us-east-1:${account}:news`, events: ['s3:ObjectRestore:*'] };
/** What another program has set up. */
const seen: NotificationConfiguration = {
  lambdaConfigurations: [thumbnails],
  queueConfigurations: [gone],
  topicConfigurations: [],
  eventBridgeConfiguration: { enabled: true },
};
let session: TestBucketSettings;
/** A proxy answers each read with nothing. */
let isEmptied = false;

const aws = await startAwsForTests({
  answers: [
    {
      // The flag is shared by all tests, so `beforeEach` has to clear it before the bucket is used
      // again.
      match: ({ operation }) => isEmptied && operation === 'GetBucketNotificationConfiguration',
      reply: () => new Response(),
    },
  ],
});
beforeEach(async () => {
  isEmptied = false;
  await aws.erase();
  await furnishBucket(aws.client(), 'films');
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const read = () => session.api.getBucketNotificationConfiguration(films);
/**
 * `seen` stays the same even after the bucket has changed, so a later call acts like a window with
 * an outdated view.
 */
const change = (configuration: Partial<NotificationConfiguration>) =>
  session.api.putBucketNotificationConfiguration({ ...films, seen, configuration });
/** What somebody else leaves in the bucket. */
const writeElsewhere = (QueueArn: string) =>
  aws.client().send(
    new PutBucketNotificationConfigurationCommand({
      Bucket: 'films',
      NotificationConfiguration: {
        QueueConfigurations: [{ Id: 'theirs', QueueArn, Events: ['s3:ObjectRemoved:*'] }],
      },
    }),
  );

test('a new notification leaves all others as they are, in the words of S3', async () => {
  const before = await readSettings(aws.client(), 'films');
  expect(await read()).toEqual({ success: true, ...seen });
  expect(await change({ ...seen, topicConfigurations: [news] })).toEqual({ success: true });
  const { notification, ...others } = await readSettings(aws.client(), 'films');
  // Compares the raw text without the new topic, so that a change to members which `fromS3` does
  // not carry would show as well.
  expect({ ...others, notification: notification!.replace(/<TopicC.*<\/TopicConfiguration>/, '') }).toEqual(
    before,
  );
  const topicConfigurations = [{ ...news, id: expect.any(String) }];
  expect(await read()).toEqual({ success: true, ...seen, topicConfigurations });
});

// The last column is laid over `seen` for the expected result; an empty object means that nothing
// changes.
test.each<[string, Partial<NotificationConfiguration>, Partial<NotificationConfiguration>]>([
  ['an empty list removes its kind alone', { queueConfigurations: [] }, { queueConfigurations: [] }],
  ['EventBridge is not switched off', { eventBridgeConfiguration: { enabled: false } }, {}],
])('%s', async (_, configuration, changed) => {
  expect(await change(configuration)).toEqual({ success: true });
  expect(await read()).toEqual({ success: true, ...seen, ...changed });
});

// As AWS matches encoded keys, the space goes out as `+` and `ü` as `%C3%BC`, while the slash
// stays. With an endpoint of its own the text goes out as typed.
test.each([
  ['AWS', undefined, 'my+photos/%C3%BC'],
  ['another server', aws.endpoint, 'my photos/ü'],
])(
  'a condition for keys comes to %s as that matches it, and back as it was typed',
  async (_, endpoint, value) => {
    using own = new TestBucketSettings(aws.credentials, endpoint);
    const filter = [{ name: 'prefix', value: 'my photos/ü' }];
    const configuration = { queueConfigurations: [{ ...gone, filter }] };
    expect(await own.api.putBucketNotificationConfiguration({ ...films, seen, configuration })).toEqual({
      success: true,
    });
    expect(await own.api.getBucketNotificationConfiguration(films)).toMatchObject(configuration);
    // Reading through the requests decodes again and would hide a value that was written
    // unencoded, so the stored text is checked too.
    expect((await readSettings(aws.client(), 'films')).notification).toContain(`<Value>${value}</Value>`);
  },
);

test('EventBridge is switched on alone', async () => {
  await writeElsewhere(gone.queueArn);
  const before = await read();
  const { api } = session;
  const configuration = { eventBridgeConfiguration: { enabled: true } };
  // An empty `seen` is accepted here because no list is sent that would need its counterpart.
  expect(await api.putBucketNotificationConfiguration({ ...films, seen: {}, configuration })).toEqual({
    success: true,
  });
  expect(await read()).toEqual({ ...before, eventBridgeConfiguration: { enabled: true } });
});

test('what comes back as it was seen stays as somebody else has changed it meanwhile', async () => {
  await writeElsewhere(gone.queueArn);
  const now = await read();
  // The function and queue lists equal `seen`, so `editsOf` leaves them out and the other client's
  // version survives. Only the topics count as edited, and those nobody else has touched.
  expect(await change({ ...seen, topicConfigurations: [news] })).toEqual({ success: true });
  expect(await read()).toEqual({ ...now, topicConfigurations: [{ ...news, id: expect.any(String) }] });
});

test('what somebody else has changed meanwhile stays, and what is there already counts as saved', async () => {
  expect(await change({ topicConfigurations: [news] })).toEqual({ success: true });
  // The bucket now has `news` with an id, the wanted entry has none, and `isSame` lets a missing
  // id match. The edit hands back what it found, so there is no second write.
  expect(await change({ topicConfigurations: [news] })).toEqual({ success: true });
  expect(aws.requests('PutBucketNotificationConfiguration')).toHaveLength(1);

  const now = await read();
  // The topics found are `[news]`, those seen are empty and those wanted have another event. Found
  // equals neither, so `mustReplace` throws.
  expect(await change({ topicConfigurations: [{ ...news, events: ['s3:ObjectCreated:*'] }] })).toEqual({
    success: false,
    code: 'SettingsChanged',
    error: expect.stringContaining('event notifications'),
  });
  expect(await read()).toEqual(now);
});

test('what somebody else writes after a lost answer stays', async () => {
  aws.fault('PutBucketNotificationConfiguration', { cutReplyAfter: 0, times: 1 });
  // The first read is the one before the write and passes untouched; the other client writes at
  // the next one. That leaves no functions, while the plan has `thumbnails` both as seen and as
  // wanted, so `planChange` throws at its first list.
  aws.fault('GetBucketNotificationConfiguration', {
    after: 1,
    times: 1,
    meanwhile: () => writeElsewhere(gone.queueArn),
  });
  expect(await change({ topicConfigurations: [news] })).toMatchObject({ code: 'SettingsChanged' });
  expect(await read()).toMatchObject({ queueConfigurations: [{ id: 'theirs' }], topicConfigurations: [] });
});

test('a change counts when only its answers were lost', async () => {
  // With no limit in `times`, repeating the write cannot bring an answer. Success has to come from
  // reading the bucket again and finding `news` in place.
  aws.fault('PutBucketNotificationConfiguration', { cutReplyAfter: 0 });
  expect(await change({ topicConfigurations: [news] })).toEqual({ success: true });
  expect(await read()).toMatchObject({ topicConfigurations: [news] });
});

test('nothing is written while what is there cannot be read', async () => {
  const refuse = aws.fault('GetBucketNotificationConfiguration', {
    status: 403,
    code: 'AccessDenied',
    message: 'Access Denied',
  });
  expect(await change({ topicConfigurations: [news] })).toEqual({
    success: false,
    code: 'NotificationReadFailed',
    error:
      "Couldn't read the bucket's current event notifications (Access Denied), so nothing was changed. Saving now could remove notifications you didn't edit.",
  });
  // Lifts the refusal, so that the next failure is not hidden behind it.
  refuse();
  // A server that does not know notifications lists the objects.
  aws.fault('GetBucketNotificationConfiguration', { ignoreQuery: true });
  expect(await read()).toMatchObject({ success: false, code: 'InvalidResponse' });
  expect(await change({ topicConfigurations: [news] })).toMatchObject({ code: 'NotificationReadFailed' });
  // An empty reply could pass for a bucket without notifications, and a write built on that would
  // remove those it has.
  isEmptied = true;
  expect(await change({ topicConfigurations: [news] })).toMatchObject({ code: 'NotificationReadFailed' });
  expect(aws.requests('PutBucketNotificationConfiguration')).toEqual([]);
});

test('a change that a server accepts and forgets is not told as saved', async () => {
  using own = new TestBucketSettings(aws.credentials, aws.endpoint);
  const save = () =>
    own.api.putBucketNotificationConfiguration({
      ...films,
      seen,
      configuration: { topicConfigurations: [news] },
    });
  const forget = aws.fault('PutBucketNotificationConfiguration', { ignoreQuery: true });
  // The write is answered as a success, but reading again shows no `news`, so `isMade` stays
  // false.
  expect(await save()).toMatchObject({ success: false, code: 'VerificationFailed' });
  forget();
  // Nothing was stored the first time, so the same `seen` still fits.
  expect(await save()).toEqual({ success: true });
});

test.each<[string, object]>([
  ['without the list that it began with', { seen: {}, configuration: { topicConfigurations: [news] } }],
  ['without a configuration', { seen }],
  ['with something else than notifications', { seen, configuration: { topicConfigurations: ['news'] } }],
  [
    'with a condition that cannot be read',
    { seen, configuration: { topicConfigurations: [{ ...news, filter: [{ name: 'prefix' }] }] } },
  ],
])('a change %s is refused', async (_, input) => {
  // `never` gets the malformed input past the types, as the checks have to hold at run time.
  expect(await session.api.putBucketNotificationConfiguration({ ...films, ...input } as never)).toMatchObject(
    { success: false, code: 'InvalidParameter' },
  );
  // The input is checked before a client is held, so not even a read goes out.
  expect(aws.requests()).toEqual([]);
});
