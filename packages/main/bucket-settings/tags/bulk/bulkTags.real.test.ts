/*
 * Sends bulk tagging requests through a session's API to a test server, then checks the reply, the
 * tags left on the objects and the requests that the server recorded. The file shares one server,
 * while each test gets a session of its own. Faults make the server refuse, delay or cut chosen
 * requests. `aws.reset` drops both the faults and the recorded requests, so its place within a
 * test matters.
 */
import {
  CreateBucketCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { BulkReply } from '@corvane/bridge/bucket-settings/bulk.ts';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { tagsToTaggingHeader } from '../../../s3/taggingHeader.ts';
import { TestBucketSettings } from '../../testBucketSettings.ts';

const bucketName = 'photos';
/**
 * A second pair of keys, for tests in which the session changes its credentials midway.
 */
const bob = { accessKeyId: 'AKIACORVANEBOB', secretAccessKey: 'bob+secret/for+corvane/tests+only' };
/**
 * Made anew for each test, since some of them sign out or swap the credentials.
 */
let session: TestBucketSettings;

const aws = await startAwsForTests({ bucket: { Bucket: bucketName }, accessKeys: [bob] });
const storage = aws.client();
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/** From "a=1 b=2". */
const tags = (text: string): Tag[] =>
  [...text.matchAll(/(\S+)=(\S*)/g)].map(([, key = '', value = '']) => ({ key, value }));

/** Makes objects with these tags. */
async function put(objects: Record<string, string>): Promise<void> {
  // Tags go along in the header of the upload, so preparing objects adds no PutObjectTagging to
  // the requests that tests count.
  const puts = Object.entries(objects).map(([Key, text]) => {
    const Tagging = tagsToTaggingHeader(tags(text).map(({ key, value }) => ({ Key: key, Value: value })));
    return storage.send(new PutObjectCommand({ Bucket: bucketName, Key, Body: '', Tagging }));
  });
  await Promise.all(puts);
}

/**
 * Sorted, so that a comparison does not depend on the order in which the server keeps tags.
 */
async function tagsOf(Key: string): Promise<string> {
  const { TagSet = [] } = await storage.send(new GetObjectTaggingCommand({ Bucket: bucketName, Key }));
  return TagSet.map((tag) => `${tag.Key}=${tag.Value}`)
    .sort()
    .join(' ');
}

const tagsOfAll = async (keys: string[]) =>
  Object.fromEntries(await Promise.all(keys.map(async (key) => [key, await tagsOf(key)])));

/** The reply, with the failures in the order of their keys. */
async function sorted(reply: Promise<BulkReply>): Promise<BulkReply> {
  const outcome = await reply;
  // Objects are worked on in parallel lanes, so failures come in no fixed order. A request refused
  // as a whole has no such list.
  if ('failed' in outcome) outcome.failed.sort((one, other) => (one.key < other.key ? -1 : 1));
  return outcome;
}

test('merges tags into those of each object, and writes nothing where it cannot read them', async () => {
  const nine = 'a=1 b=2 c=3 d=4 e=5 f=6 g=7 h=8 i=9';
  await put({ full: nine, secret: 'owner=ann', some: 'env=dev old=1 owner=ann', none: '', last: 'old=1' });
  // Only reading is refused. If the merge wrote all the same, "owner=ann" would be gone at the
  // end.
  aws.fault({ operation: 'GetObjectTagging', key: 'secret' }, { status: 403, code: 'AccessDenied' });
  // This code counts as having no tags, not as a failure, so "none" gets both new tags.
  aws.fault({ operation: 'GetObjectTagging', key: 'none' }, { status: 404, code: 'NoSuchTagSet' });
  const keys = ['', 'full', 'gone', 'last', 'none', 'secret', 'some'];
  const changes = { addTags: tags('env=live team=x'), removeKeys: ['old'] };
  // Of seven keys, "last", "none" and "some" succeed. "full" has nine tags and would get two more,
  // which makes 11 and is over the cap of 10.
  expect(await sorted(session.api.bulkTagging.merge({ bucketName, keys, ...changes }))).toEqual({
    success: false,
    successCount: 3,
    failed: [
      { key: '', code: 'InvalidParameter', error: 'The key of the object is empty.' },
      {
        key: 'full',
        code: 'TagLimitExceeded',
        error: "Merge would push tag count to 11 (AWS cap is 10). Existing tags weren't modified.",
      },
      { key: 'gone', code: 'NoSuchKey', error: 'The specified key does not exist.' },
      { key: 'secret', code: 'AccessDenied', error: 'AccessDenied' },
    ],
  });
  // Forgets the requests so far for the count below, and lifts the faults so that the tags of
  // "secret" and "none" can be read at the end.
  aws.reset();
  // "last" holds just "env" and "team" by now, so the merge leaves nothing and must remove the
  // tags instead of writing an empty set.
  await session.api.bulkTagging.merge({ bucketName, keys: ['last'], removeKeys: ['env', 'team'] });
  // The tags already read are handed on to the removal, so no second read comes before it. This
  // has to be checked before `tagsOfAll` adds reads of its own.
  expect(aws.requests().map(({ operation }) => operation)).toEqual([
    'GetObjectTagging',
    'DeleteObjectTagging',
  ]);
  expect(await tagsOfAll(['full', 'last', 'none', 'secret', 'some'])).toEqual({
    full: nine,
    last: '',
    none: 'env=live team=x',
    secret: 'owner=ann',
    some: 'env=live owner=ann team=x',
  });
});

test('replaces and removes all tags of an object', async () => {
  await put({ a: 'env=dev', b: 'owner=ann', c: 'owner=ann' });
  const { set, clear } = session.api.bulkTagging;
  const done = { success: true, successCount: 2, failed: [] };
  // "b" is set first and cleared next, so it shows both steps, while "a" keeps what was set and
  // "c" loses what it was made with.
  expect(await set({ bucketName, keys: ['a', 'b'], tags: tags('team=x') })).toEqual(done);
  expect(await clear({ bucketName, keys: ['b', 'c'] })).toEqual(done);
  expect(await tagsOfAll(['a', 'b', 'c'])).toEqual({ a: 'team=x', b: '', c: '' });
});

test.each([
  ['text', 'Some text'],
  ['empty', ''],
  ['page', '<html><body>Hello</body></html>'],
])('leaves an object (%s) alone whose server takes its tags for the object itself', async (key, Body) => {
  // With an endpoint of its own, the session reads the tags before it writes or removes them
  // blindly. That read is what fails here.
  using own = new TestBucketSettings(aws.credentials, aws.endpoint);
  await storage.send(new PutObjectCommand({ Bucket: bucketName, Key: key, Body }));
  // The server now takes a tagging request for one on the object: a write would replace its
  // content and a removal would delete it.
  aws.fault({ operation: /ObjectTagging/ }, { ignoreQuery: true });
  const { set, clear } = own.api.bulkTagging;
  const objects = { bucketName, keys: [key] };
  const failed = { failed: [{ key, code: 'InvalidResponse' }] };
  expect(await set({ ...objects, tags: tags('a=1') })).toMatchObject(failed);
  expect(await clear(objects)).toMatchObject(failed);
  const found = await storage.send(new GetObjectCommand({ Bucket: bucketName, Key: key }));
  // The content must be the same after both refused changes, even when it is empty or looks like
  // markup.
  expect(await found.Body!.transformToString()).toBe(Body);
});

test('looks what became of a change whose answers were lost', async () => {
  await put({ a: 'env=dev', b: 'env=dev' });
  // For "a" the write arrives and only its answer is lost, for "b" the write itself never arrives.
  // Reading the tags again tells the two apart: "a" has the wanted tags and counts as done, "b"
  // still has "env=dev" and is named as failed.
  aws.fault({ operation: /PutObjectTagging/, key: 'a' }, { cutReplyAfter: 0 });
  aws.fault({ operation: /PutObjectTagging/, key: 'b' }, { cutRequestAfter: 0 });
  const request = { bucketName, keys: ['a', 'b'], tags: tags('team=x env=live') };
  expect(await session.api.bulkTagging.set(request)).toMatchObject({
    successCount: 1,
    failed: [{ key: 'b' }],
  });
  expect(await tagsOfAll(['a', 'b'])).toEqual({ a: 'env=live team=x', b: 'env=dev' });
});

test('asks S3 nothing when the request is wrong', async () => {
  const { set, merge, clear, sampleBucketTags } = session.api.bulkTagging;
  const some = { bucketName, keys: ['a'] };
  // Each of these fails a check of the input before a client is asked for anything.
  const refusals = [
    clear({ keys: ['a'] } as never),
    clear({ bucketName, keys: [] }),
    set({ ...some, tags: undefined as never }),
    merge({ ...some, addTags: tags('a=1 a=2') }),
    sampleBucketTags({ bucketName: '' }),
  ];
  expect(await Promise.all(refusals)).toEqual(
    [
      'bucketName is required',
      'keys must be a non-empty array',
      'tags must be an array',
      'Duplicate tag key "a" — AWS requires unique keys per object.',
      'bucketName is required',
    ].map((error) => ({ success: false, error, code: 'ValidationError' })),
  );
  session.clients.setCredentials({ ...bob, region: 'us-east-1' }, 'accessKey', 'work', 1);
  // The sign-in is checked once before the run, so the reply is one refusal and not a list of
  // failed objects.
  expect(await clear(some)).toMatchObject({ success: false, code: 'CredentialsExpired' });
  session.signOut();
  expect(await clear(some)).toEqual({ success: false, error: 'Not logged in', code: 'NotLoggedIn' });
  // Covers the whole test: neither the wrong inputs nor the two bad sign-ins led to a request.
  expect(aws.requests()).toEqual([]);
});

test('finds the tags in use, the most frequent values first', async () => {
  // `__proto__` is a valid tag key and must come back as an ordinary property. "y" lies outside
  // the prefix and must not be counted.
  await put({
    'x/1': 'env=b __proto__=1',
    'x/2': 'env=a',
    'x/3': 'env=c Team=y',
    'x/4': 'env=c',
    'x/5': 'env=c env2=',
    'x/6': 'env=a',
    'x/7': 'env=b',
    'x/8': 'env=hidden',
    y: 'other=1',
  });
  aws.fault({ operation: 'GetObjectTagging', key: 'x/8' }, { status: 403, code: 'AccessDenied' });
  const sample = await session.api.bulkTagging.sampleBucketTags({ bucketName, prefix: 'x/' });
  // "c" is found three times, "a" and "b" twice each, and a tie is settled by the value. That
  // makes 7 for "env", while `scanned` is 8 because it includes the object whose tags could not be
  // read.
  expect(sample).toEqual({
    success: true,
    tagKeys: ['Team', '__proto__', 'env', 'env2'],
    valuesByKey: { Team: ['y'], ['__proto__']: ['1'], env: ['c', 'a', 'b'], env2: [''] },
    valueCounts: {
      Team: [{ value: 'y', count: 1 }],
      ['__proto__']: [{ value: '1', count: 1 }],
      env: [
        { value: 'c', count: 3 },
        { value: 'a', count: 2 },
        { value: 'b', count: 2 },
      ],
      env2: [{ value: '', count: 1 }],
    },
    keyCounts: { Team: 1, ['__proto__']: 1, env: 7, env2: 1 },
    scanned: 8,
    truncated: false,
  });
  // Leaves only the listings of the loop below among the recorded requests.
  aws.reset();
  // Without a prefix there are nine objects. Sizes are rounded down and kept between 1 and 1000,
  // so 0 looks at one object and 8.9 at eight, and both leave some out.
  for (const [sampleSize, scanned, truncated] of [
    [0, 1, true],
    [8.9, 8, true],
    [9, 9, false],
    [5000, 9, false],
  ] as const) {
    const reply = await session.api.bulkTagging.sampleBucketTags({ bucketName, sampleSize });
    expect(reply).toMatchObject({ scanned, truncated });
  }
  expect(aws.requests('ListObjectsV2').map(({ query }) => query['max-keys'])).toEqual([
    '1',
    '8',
    '9',
    '1000',
  ]);
});

test('does not look at all objects where a server answers with them in place of their tags', async () => {
  // Far more objects than the eight lanes, so that a run which went on after the first wrong
  // answer would be noticed.
  await put(Object.fromEntries(Array.from({ length: 30 }, (_, index) => [String(index), ''])));
  aws.fault('GetObjectTagging', { ignoreQuery: true });
  const sample = await session.api.bulkTagging.sampleBucketTags({ bucketName });
  expect(sample).toMatchObject({ success: false, code: 'InvalidResponse' });
  // Each lane may have one read under way when the first wrong answer ends the run.
  expect(aws.requests('GetObjectTagging').length).toBeLessThanOrEqual(8);
});

test('finds a bucket in another Region with its first requests, and changes each object once', async () => {
  const europe = aws.client({ region: 'eu-west-1' });
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await europe.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
  const keys = Array.from({ length: 50 }, (_, index) => String(index));
  await Promise.all(keys.map((Key) => europe.send(new PutObjectCommand({ Bucket: 'far', Key, Body: 'a' }))));
  const run = session.api.bulkTagging.set({ bucketName: 'far', keys, tags: tags('a=1') });
  expect(await run).toEqual({ success: true, successCount: 50, failed: [] });
  const writes = aws.requests('PutObjectTagging');
  const done = writes.filter(({ status }) => status === 200);
  expect(done.map(({ key }) => key).sort()).toEqual(keys.sort());
  // The first write of each of the eight lanes goes to the wrong Region and is sent again. Later
  // ones go to the right one at once, which makes 58 writes for 50 objects.
  expect(writes.length - done.length).toBe(8);
});

/** Sets the tags of 100 objects, of which the first 20 answer and then nothing does any more. */
async function startHangingRun() {
  const keys = Array.from({ length: 100 }, (_, index) => String(index));
  // Also those that are under way then: it may be any of them that come after the first 20.
  await put(Object.fromEntries(keys.slice(0, 28).map((key) => [key, ''])));
  // Holds back the answers until `release` is called. Tests that never call it show that a run can
  // end without them.
  const line = Promise.withResolvers<void>();
  aws.fault('PutObjectTagging', { after: 20, delay: line.promise });
  const run = session.api.bulkTagging.set({ bucketName, keys, tags: tags('env=live') });
  // The 20 answered writes plus one hanging in each of the eight lanes. Waiting for this number
  // makes sure that what a test does next falls into the middle of the run.
  await expect.poll(() => aws.requests('PutObjectTagging').length).toBe(28);
  // The run is wrapped in an object, because an async function that returned the promise itself
  // would wait for the run to end.
  return { run, release: line.resolve };
}

// The last column holds functions, since the session they act on exists only once the test has
// begun.
test.each([
  ['signs out', 'Stopped because you signed out.', () => session.logOut()],
  [
    'signs in as somebody else',
    'Connection changed during the operation. Retry with the current profile.',
    () => session.signIn(bob),
  ],
])('ends at once when the user %s, and names what was left', async (_, error, leave) => {
  const { run } = await startHangingRun();
  await leave();
  const reply = await run;
  // A refusal of the whole request would have no list of failures, so its error is shown instead.
  if (!('failed' in reply)) throw new Error(reply.error);
  expect(reply.successCount).toBe(20);
  const withError = (text: string) => reply.failed.filter((failure) => failure.error === text);
  // 100 objects less 20 done and 8 under way: these 72 were never begun.
  expect(withError(error)).toHaveLength(72);
  // Nobody has waited until the client gives them up.
  expect(withError(`${error} The server had not answered yet: this change may still be made.`)).toHaveLength(
    8,
  );
  // The 72 and the 8 together, each named once.
  expect(new Set(reply.failed.map(({ key }) => key)).size).toBe(80);
  expect(aws.requests('PutObjectTagging')).toHaveLength(28);
});

test('goes on with renewed keys of the same sign-in', async () => {
  const { run, release } = await startHangingRun();
  // Must come before the release, so that the lanes take up their next objects with the new keys.
  session.renew(bob);
  release();
  // Objects 28 to 99 were never made, so their writes fail. That they were sent at all shows that
  // the run went on.
  expect(await run).toMatchObject({ successCount: 28, failed: { length: 72 } });
  expect(aws.requests({ operation: 'PutObjectTagging', accessKeyId: bob.accessKeyId })).toHaveLength(72);
});
