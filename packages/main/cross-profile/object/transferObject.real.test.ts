/*
 * Carries single objects between two buckets of a test server and checks what arrives, what is
 * left and what is noted on the way. A test puts objects into "originals", arranges faults, begins
 * a run and hands it a key; the answer holds the steps and how it ended, and both buckets are then
 * read back. Faults have to be in place before the transfer they are meant for. Steps that one
 * transfer answers are given to a later one as "prior", which is how an interrupted run goes on.
 * What a run has learned about its servers stays with it, so several tests send more than one key
 * through the same run.
 */
import {
  CopyObjectCommand,
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  DeleteBucketCommand,
  GetObjectAnnotationCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutObjectAnnotationCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
  PutObjectLockConfigurationCommand,
} from '@aws-sdk/client-s3';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { nextSecond } from '../../../../test/support/nextSecond.ts';
import { putInParts } from '../../../../test/support/putInParts.ts';
import { oddNames } from '../../testing/testNames.ts';
import { beginTestRun, type TestRun, transfer } from '../testRun.ts';
import type { TransferStep } from '../transferItem.ts';
import { dropUploads } from './uploads.ts';

/**
 * It has an ETag but no Content-Length, so whoever looks at this object learns which one it is,
 * but not how large.
 */
const withoutSize = new Response(null, { headers: { etag: '"b026324c6904b2a9cb4b88d6d61c81d1"' } });
const aws = await startAwsForTests({
  bucket: { Bucket: 'originals' },
  answers: [
    { match: { operation: 'HeadObject', bucket: 'originals', key: 'no size' }, reply: () => withoutSize },
  ],
});
// Tests may empty, lock or fill the bucket as they like, since the next one finds it new. Those
// that need Object Lock delete it first and create it again.
beforeEach(() => aws.client().send(new CreateBucketCommand({ Bucket: 'copies' })));

/**
 * What is given last wins, so { Bucket: 'copies' } writes to the other side. The tests rely on
 * requests of aws.client() meeting no faults and not being counted: one puts a tagged object while
 * tags are refused, and still expects a single PutObject for that key.
 */
const put = (Key: string, Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'originals', Key, Body, ...more }));
const read = async (Bucket: string, Key: string) => {
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket, Key }));
  return await Body!.transformToString();
};
/** What is in a bucket, by key. */
const contents = async (Bucket: string) => {
  // S3 leaves Contents out for an empty bucket; the default turns that into {}, which tests
  // compare with to show that a move left nothing behind.
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket }));
  const entries = Contents.map(async ({ Key = '' }) => [Key, await read(Bucket, Key)]);
  return Object.fromEntries(await Promise.all(entries));
};

const head = (Bucket: string, Key = 'a') => aws.client().send(new HeadObjectCommand({ Bucket, Key }));
const tagsOf = async (Bucket: string) =>
  (await aws.client().send(new GetObjectTaggingCommand({ Bucket, Key: 'a' }))).TagSet;

const MiB = 1024 ** 2;
/**
 * The content below has 10 MiB and one byte. That is above the 6 MiB that may go in one request,
 * and in parts of 5 MiB it makes two full ones and a last one of a single byte.
 */
const limits = { singleCopyLimit: 6 * MiB, smallest: 5 * MiB, mostParts: 100 };
/** Content that goes in three parts. */
const fill = (content: string) => Buffer.alloc(10 * MiB + 1, content);
/**
 * The text is repeated until the buffer is full, so every content made this way has the same size.
 * A changed object of this kind can't be told by its length, only by its ETag or its time.
 */
const large = fill('large');
const move = { job: { operation: 'move' } } as const;

describe.each([
  ['direct', 'AWS'],
  ['relay', 'AWS'],
  ['direct', 'a compatible server'],
  ['relay', 'a compatible server'],
] as const)('%s at %s', (route, place) => {
  const begin = (more: TestRun = {}) => {
    // Both places are the same server with the same credentials. Only the endpoint URL makes a
    // client treat it as something other than AWS, with the extra looks and repeats that this
    // brings.
    const account = { ...aws.credentials, ...(place !== 'AWS' && { endpointUrl: aws.endpoint }) };
    return beginTestRun({ source: account, destination: account }, { route, limits, ...more });
  };
  // Faults have to hit the request that really writes. On the direct route the destination fetches
  // the content itself, on the other one it comes in the body of a PutObject or UploadPart.
  const write = route === 'direct' ? 'CopyObject' : 'PutObject';
  const writePart = route === 'direct' ? 'UploadPartCopy' : 'UploadPart';

  test('an object arrives with all that it has', async () => {
    const described = { ContentType: 'text/x', ContentEncoding: 'gzip', CacheControl: 'no-cache' };
    // The second tag has the value " +", written as %20%2B. A copy that decoded or encoded it once
    // too often would end with another value, which the comparison of both tag sets below would
    // show.
    await put('a', 'text', { ...described, Metadata: { by: 'Ada' }, Tagging: 'a=1&b=%20%2B' });
    const run = await begin();
    expect(await transfer(run, { key: 'a' })).toEqual({
      outcome: 'done',
      states: 'copied',
      steps: [{ k: 'a', s: 'copied', z: 4 }],
    });
    expect(await contents('copies')).toEqual({ a: 'text' });
    // Only these fields are compared, as the run adds more metadata of its own. The size it notes
    // is 4, the length of "text", and it stands beside what the user had written there.
    expect(await head('copies')).toMatchObject({
      ...described,
      Metadata: { by: 'Ada', 'mirelo-source-size': '4' },
    });
    expect(await tagsOf('copies')).toEqual(await tagsOf('originals'));
    expect(run.warnings).toEqual([]);
  });

  test('only what is wanted goes along', async () => {
    await put('a', 'text', { ContentType: 'text/x', Metadata: { by: 'Ada' }, Tagging: 'a=1' });
    const run = await begin({ options: { preserveMetadata: false, preserveTags: false } });
    expect(await transfer(run, { key: 'a' })).toMatchObject({ outcome: 'done' });
    const { ContentType, Metadata = {} } = await head('copies');
    // The type is only compared with that of the original, since what a server sets by itself does
    // not matter here. The three names of the run remain even when no metadata is wanted: the
    // token among them is how a copy is recognised later.
    expect([ContentType === 'text/x', Object.keys(Metadata).sort()]).toEqual([
      false,
      ['mirelo-source-etag', 'mirelo-source-size', 'mirelo-transfer-token'],
    ]);
    expect(await tagsOf('copies')).toEqual([]);
  });

  test('names arrive as they are', async () => {
    const run = await begin(move);
    // Each object contains its own name, so two that were mixed up would be noticed as well as a
    // name that arrived changed. They are moved all at once, and the check after that lists just
    // those that ended differently.
    await Promise.all(oddNames.map((name) => put(name, name)));
    const ends = await Promise.all(oddNames.map((key) => transfer(run, { key })));
    expect(ends.filter(({ states }) => states !== 'copied removed')).toEqual([]);
    expect(await Promise.all(oddNames.map((name) => read('copies', name)))).toEqual(oddNames);
    expect(await contents('originals')).toEqual({});
  });

  test('lost answers are settled by looking', async () => {
    await put('a', 'text');
    // The server does its work, but not one byte of its answer arrives. The copy is then already
    // there and the original already gone, so whether it worked can only be told from the buckets,
    // not from a second try alone.
    aws.fault(write, { cutReplyAfter: 0, times: 1 });
    aws.fault('DeleteObject', { cutReplyAfter: 0, times: 1 });
    expect(await transfer(await begin(move), { key: 'a' })).toMatchObject({ states: 'copied removed' });
    expect(await contents('copies')).toEqual({ a: 'text' });
    expect(await contents('originals')).toEqual({});
  });

  test('what passes by itself is waited for', async () => {
    await put('a', 'text');
    for (const operation of ['HeadObject', 'GetObjectTagging', 'GetObject', write, 'DeleteObject'])
      aws.fault(operation, { times: 1, status: 503, code: 'SlowDown' });
    // After the 503 of the loop has passed, the source breaks off after "te". On the relay route a
    // PutObject that promised four bytes has begun by then, and its half-read body can't be sent
    // again: the next try has to open the source anew.
    aws.fault('GetObject', { times: 1, cutReplyAfter: 2 });
    expect(await transfer(await begin(move), { key: 'a' })).toMatchObject({ states: 'copied removed' });
    expect(await contents('copies')).toEqual({ a: 'text' });
  });

  test('a large object arrives whole though servers fail on the way', async () => {
    await put('a', large);
    aws.fault('GetObject', { times: 1, cutReplyAfter: MiB });
    aws.fault(writePart, { times: 1, status: 503, code: 'SlowDown' });
    aws.fault(writePart, { times: 1, cutReplyAfter: 0 });
    expect(await transfer(await begin(), { key: 'a' })).toMatchObject({ outcome: 'done' });
    expect(await contents('copies')).toEqual({ a: large.toString() });
  });

  test('what others write is neither replaced nor deleted', async () => {
    await put('a', 'text');
    // Answers a function and does not write yet: the fault calls it while the request is under
    // way, which is after the run has looked at both sides.
    const overwrite = (Bucket: string, Body: string) => () => put('a', Body, { Bucket });
    aws.fault(write, { times: 1, meanwhile: overwrite('copies', 'precious') });
    expect(await transfer(await begin(move), { key: 'a' })).toMatchObject({
      states: '',
      outcome: expect.stringContaining('DestinationChanged'),
    });
    const run = await begin({ ...move, options: { conflictPolicy: 'overwrite' } });
    // The original changes just as its content is asked for. The relay asks with IfMatch and gets
    // nothing of the newer one, so the run stops before it writes, and "precious" stays although
    // it might be overwritten.
    aws.fault(route === 'direct' ? 'CopyObject' : 'GetObject', {
      times: 1,
      meanwhile: overwrite('originals', 'newer'),
    });
    expect(await transfer(run, { key: 'a' })).toMatchObject({
      states: '',
      outcome: expect.stringContaining('SourceChanged'),
    });
    expect(await contents('copies')).toEqual({ a: 'precious' });
    // Now the copy succeeds with "newer", and the original changes only when it is to be deleted.
    // Its deletion is refused, and the steps noted so far are kept for the transfer that follows.
    aws.fault('DeleteObject', { times: 1, meanwhile: overwrite('originals', 'newest') });
    const { steps, ...end } = await transfer(run, { key: 'a' });
    expect(end).toMatchObject({ states: 'copied', outcome: expect.stringContaining('SourceChanged') });
    expect([await contents('originals'), await contents('copies')]).toEqual([
      { a: 'newest' },
      { a: 'newer' },
    ]);
    // The next run brings what is there now.
    expect(await transfer(run, { key: 'a', prior: steps })).toMatchObject({ states: 'removed' });
    // The noted copy held "newer", but "newest" has arrived before the original was deleted. Only
    // "removed" was added to the steps, as the copy had been noted before.
    expect([await contents('originals'), await contents('copies')]).toEqual([{}, { a: 'newest' }]);
  });

  /** Begins to transfer a large object, and stops when all of its three parts but one are there. */
  const transferHalf = async (more?: TestRun) => {
    const stop = new AbortController();
    const steps: TransferStep[] = [];
    const meanwhile = async () => {
      // The second part is held back until the upload and the two other parts are noted, and then
      // the run is aborted. This works only while parts are sent at the same time: one after the
      // other, the third would never begin and the poll would run out.
      await expect.poll(() => steps.map(({ s }) => s)).toEqual(['upload', 'part', 'part']);
      stop.abort();
    };
    aws.fault({ operation: writePart, query: { partNumber: '2' } }, { times: 1, meanwhile });
    // The array is filled while the transfer runs, which is what the poll above watches. It also
    // keeps the steps when the transfer is aborted, so that they can serve as "prior".
    const { outcome } = await transfer(await begin({ ...more, signal: stop.signal }), { key: 'a' }, steps);
    expect(outcome).toContain('aborted');
    return steps;
  };

  test('of a large object only the missing parts are sent again', async () => {
    await put('a', large, { Tagging: 'a=1' });
    const prior = await transferHalf(move);
    expect(await transfer(await begin(move), { key: 'a', prior })).toMatchObject({
      states: 'part copied removed',
      outcome: 'done',
    });
    // Three requests belong to the first run, with the one that was aborted among them, and one to
    // the second. Sending everything again would make six.
    expect(aws.requests(writePart).length).toBe(4);
    expect(await contents('copies')).toEqual({ a: large.toString() });
    expect(await tagsOf('copies')).toEqual([{ Key: 'a', Value: '1' }]);
  });

  test('a large object whose last answer is lost is there', async () => {
    await put('a', large);
    aws.fault('CompleteMultipartUpload', { cutReplyAfter: 0, times: 1 });
    expect(await transfer(await begin(), { key: 'a' })).toMatchObject({
      states: 'upload part part part copied',
    });
  });

  test('parts are dropped when they are of no use any more', async () => {
    await put('a', large);
    const prior = await transferHalf();
    const listUploads = new ListMultipartUploadsCommand({ Bucket: 'copies' });
    const uploads = async () => (await aws.client().send(listUploads)).Uploads?.length ?? 0;
    expect(await uploads()).toBe(1);
    // The size is the same as before, so the parts that are there would fit by number and length.
    // Put together with new ones they would make an object that never existed, which is why the
    // old upload has to go first.
    await put('a', fill('newer'));
    const run = await begin({ options: { conflictPolicy: 'overwrite' } });
    const states = 'dropped upload part part part copied';
    expect(await transfer(run, { key: 'a', prior })).toMatchObject({ states });
    expect(await uploads()).toBe(0);

    await put('a', large);
    const steps = await transferHalf({ options: { conflictPolicy: 'overwrite' } });
    const dropped: TransferStep[] = [];
    // This time the upload is dropped without a transfer. The steps passed to the run afterwards
    // do not contain that, so it meets an upload that the server no longer has, and must still get
    // through to a whole copy.
    await dropUploads(run.destination, { key: 'a', prior: steps }, (step) => dropped.push(step));
    expect([dropped, await uploads()]).toEqual([[{ k: 'a', s: 'dropped' }], 0]);
    // A run that does not know of that begins anew.
    expect(await transfer(run, { key: 'a', prior: steps })).toMatchObject({ states });

    await put('a', fill('newest'));
    const half = await transferHalf();
    // Somebody else's object now stands where the copy was to go. The object is skipped, but its
    // parts would go on taking up space, so they are dropped before that is noted.
    await put('a', 'precious', { Bucket: 'copies' });
    expect(await transfer(await begin(), { key: 'a', prior: half })).toMatchObject({
      states: 'dropped skipped',
    });
    expect(await uploads()).toBe(0);
  });
});

/** A run from AWS to a compatible server. */
const beginToServer = (more: TestRun = {}) =>
  beginTestRun(
    { source: aws.credentials, destination: { ...aws.credentials, endpointUrl: aws.endpoint } },
    more,
  );
const beginAtAws = (more: TestRun = {}) =>
  beginTestRun({ source: aws.credentials, destination: aws.credentials }, more);

/**
 * The message names no header, as with servers that do not say what they lack. What is optional is
 * then left out one by one, in a fixed order that begins with the storage class. Requests with GET
 * pass.
 */
const lacks = (header: string) =>
  aws.fault((request) => request.method !== 'GET' && header in request.headers, {
    status: 501,
    code: 'NotImplemented',
    message: 'A header you provided implies functionality that is not implemented',
  });

describe('a destination that knows less', () => {
  test.each([
    ['direct', 'CopyObject'],
    ['relay', 'PutObject'],
  ] as const)(
    'is looked at before a try is repeated, as it may overlook conditions: %s',
    async (route, write) => {
      await put('a', 'text');
      const meanwhile = () => put('a', 'precious', { Bucket: 'copies' });
      // The first try never reaches the server, and "precious" is written in the meantime. The
      // second fault lets later tries through whatever their conditions say, so a plain repeat
      // would replace it: only a look before the repeat can keep it.
      aws.fault(write, { times: 1, cutRequestAfter: 0, meanwhile });
      aws.fault(write, { ignoreConditions: true });
      expect(await transfer(await beginToServer({ route }), { key: 'a' })).toMatchObject({
        states: '',
        outcome: expect.stringContaining('DestinationChanged'),
      });
      expect(await contents('copies')).toEqual({ a: 'precious' });
    },
  );

  test('keeps what others write there while it refuses more and more of a copy', async () => {
    await put('a', 'text', { Tagging: 'a=1' });
    const unknown = { status: 501, code: 'NotImplemented' };
    const meanwhile = () => put('a', 'precious', { Bucket: 'copies' });
    // With "after: 1" this fault passes over the first PutObject, which is refused for its tags.
    // The second goes without them and is refused as well, while "precious" arrives. Any further
    // try would be taken in spite of its conditions, so the run has to notice the change by
    // itself.
    aws.fault('PutObject', { after: 1, times: 1, meanwhile, ...unknown });
    lacks('x-amz-tagging');
    aws.fault('PutObject', { ignoreConditions: true });
    expect(await transfer(await beginToServer(), { key: 'a' })).toMatchObject({
      outcome: expect.stringContaining('DestinationChanged'),
    });
    expect(await contents('copies')).toEqual({ a: 'precious' });
  });

  test('gets copies without that, and the user hears of it once', async () => {
    for (const header of ['x-amz-tagging', 'if-none-match']) lacks(header);
    const hasClass = { method: 'PUT', headers: { 'x-amz-storage-class': /./ } };
    // The empty message leaves nothing but the code to go by, and the pattern for storage classes
    // accepts InvalidArgument only when no text follows it.
    aws.fault(hasClass, { status: 400, code: 'InvalidArgument', message: '' });
    aws.fault('PutObjectTagging', { status: 501, code: 'NotImplemented' });
    const run = await beginToServer();
    for (const key of ['a', 'b', 'c']) {
      await put(key, key, { StorageClass: 'STANDARD_IA', Tagging: 'a=1' });
      expect(await transfer(run, { key })).toMatchObject({ outcome: 'done', states: 'copied' });
    }
    expect(await contents('copies')).toEqual({ a: 'a', b: 'b', c: 'c' });
    expect(run.warnings).toEqual([
      'The destination does not know the storage class STANDARD_IA: objects arrive without.',
      'The destination does not keep tags: objects arrive without them.',
    ]);
    // What the first object was refused for is remembered for the whole run: the third goes
    // without storage class, tags and condition at once, and needs a single request.
    expect(aws.requests({ operation: 'PutObject', key: 'c' }).length).toBe(1);
  });

  test('may refuse the right ETag, and still has its objects replaced', async () => {
    // Every PutObject with If-Match is refused, even with the ETag that the object really has. The
    // run must not take this for a change by somebody else, or nothing could be overwritten there.
    const hasETag = { operation: 'PutObject', headers: { 'if-match': /./ } };
    aws.fault(hasETag, { status: 412, code: 'PreconditionFailed' });
    const run = await beginToServer({ options: { conflictPolicy: 'overwrite' } });
    for (const key of ['a', 'b']) {
      await put(key, 'new');
      await put(key, 'old', { Bucket: 'copies' });
      expect(await transfer(run, { key })).toMatchObject({ outcome: 'done', states: 'copied' });
    }
    expect(await contents('copies')).toEqual({ a: 'new', b: 'new' });
    // The server is given an ETag only once in vain, with its quotes and without.
    expect(aws.requests('PutObject').map(({ status }) => status)).toEqual([412, 412, 200, 200]);
  });

  test('lets no original be deleted whose tags would be lost', async () => {
    await put('a', 'tagged', { Tagging: 'a=1' });
    await put('b', 'tagged', { Tagging: 'a=1' });
    await put('c', 'plain');
    lacks('x-amz-tagging');
    aws.fault('PutObjectTagging', { status: 501, code: 'NotImplemented' });
    const run = await beginToServer(move);
    const ends = [];
    // The order matters, so they go one after the other. The first is copied before it shows that
    // the tags can't be added later either. The second is stopped before it is copied, as the run
    // knows this by then. The third has no tags to lose and is moved.
    for (const key of ['a', 'b', 'c']) ends.push((await transfer(run, { key })).outcome);
    expect(ends).toEqual([
      'IncompleteCopy: The object was copied without its tags, which the destination does not keep; the original was kept.',
      'IncompleteCopy: The object was kept: it could only be copied without its tags, which the destination does not keep.',
      'done',
    ]);
    expect(await contents('originals')).toEqual({ a: 'tagged', b: 'tagged' });
  });
});

describe('what is at the destination', () => {
  // In the second column, undefined stands for an object that was not reviewed, null for a review
  // that found nothing there, and "as it is" for the ETag it really has. Only the last one may be
  // overwritten after a review. With "newer" the object is skipped because "old" is written after
  // "new", and is therefore not the older of the two.
  test.each([
    ['skip', undefined, 'skipped', 'old'],
    ['newer', undefined, 'skipped', 'old'],
    ['overwrite', undefined, 'copied', 'new'],
    ['overwrite', 'as it is', 'copied', 'new'],
    ['overwrite', '"another"', 'skipped', 'old'],
    ['overwrite', null, 'skipped', 'old'],
    ['keep-both', undefined, 'copied', 'old'],
  ] as const)('"%s", reviewed as %s: %s', async (conflictPolicy, reviewed, states, left) => {
    await put('a.txt', 'new');
    const { ETag } = await put('a.txt', 'old', { Bucket: 'copies' });
    const run = await beginAtAws({ options: { conflictPolicy } });
    const reviewedETag = reviewed === 'as it is' ? ETag : reviewed;
    expect(await transfer(run, { key: 'a.txt', reviewedETag })).toMatchObject({ states, outcome: 'done' });
    expect(await contents('copies')).toEqual({
      'a.txt': left,
      ...(conflictPolicy === 'keep-both' && { 'a-12345678.txt': 'new' }),
    });
    expect(run.warnings).toEqual(
      states === 'skipped' && conflictPolicy === 'overwrite'
        ? ['Skipped a.txt: the destination changed since review, so it was not overwritten.']
        : [],
    );
  });

  test('keeps the second name, too, and its neighbour gets the next free one', async () => {
    await put('a.txt', 'new');
    const taken = { 'a.txt': '1', 'a-12345678.txt': '2', 'a-12345678-2.txt': '3' };
    // The plain name, the one with the suffix and the one with "-2" are taken, so the copy gets
    // "-3". The second transfer finds the original gone and its own copy under that name; it must
    // neither fail nor make a "-4".
    for (const [key, text] of Object.entries(taken)) await put(key, text, { Bucket: 'copies' });
    const run = await beginAtAws({ ...move, options: { conflictPolicy: 'keep-both' } });
    // The second time, an earlier run was ended before it had noted anything.
    for (const states of ['copied removed', 'copied removed']) {
      expect(await transfer(run, { key: 'a.txt' })).toMatchObject({ states });
      expect(await contents('copies')).toEqual({ ...taken, 'a-12345678-3.txt': 'new' });
    }
  });

  test('is replaced if it is older and only newer objects are wanted', async () => {
    await put('a', 'old', { Bucket: 'copies' });
    // S3 tells times in whole seconds. Without the wait both objects could bear the same one, and
    // the original would not count as newer.
    await nextSecond();
    await put('a', 'new');
    const run = await beginAtAws({ options: { conflictPolicy: 'newer' } });
    expect(await transfer(run, { key: 'a' })).toMatchObject({ states: 'copied' });
  });

  test('is known as the own copy, also in a retry', async () => {
    await put('a', 'text');
    await transfer(await beginAtAws(), { key: 'a' });
    // Forgets the requests counted so far, but not what is in the buckets. The retry has another
    // id and knows the copy by that of the first job, so the count of PutObject stays at none.
    aws.reset();
    const retry = await beginAtAws({
      job: { operation: 'move', id: 'xfer_retry', firstJobId: 'xfer_12345678' },
    });
    expect(await transfer(retry, { key: 'a' })).toMatchObject({ states: 'copied removed' });
    expect(aws.requests('PutObject')).toEqual([]);
    // Of the deletion only the answer was lost.
    expect(await transfer(retry, { key: 'a' })).toMatchObject({ states: 'copied removed' });
  });
});

test('what is written while the tags of the copy are looked at is not deleted, also where conditions are overlooked', async () => {
  await put('a', 'text', { Tagging: 'a=1' });
  const server = { ...aws.credentials, endpointUrl: aws.endpoint };
  const run = await beginTestRun({ source: server, destination: server }, { route: 'direct', ...move });
  const ofCopy = { operation: 'GetObjectTagging', bucket: 'copies' };
  // The original is replaced after its copy was made and before it is deleted. As the server also
  // overlooks the condition of the deletion, only the second look that is taken right before it at
  // servers other than AWS can save "precious".
  aws.fault(ofCopy, { times: 1, meanwhile: () => put('a', 'precious') });
  aws.fault('DeleteObject', { ignoreConditions: true });
  expect(await transfer(run, { key: 'a' })).toMatchObject({
    outcome: expect.stringContaining('SourceChanged'),
  });
  expect([await contents('originals'), await contents('copies')]).toEqual([{ a: 'precious' }, { a: 'text' }]);
});

test('an object that is deleted while its tags are read costs no other one its tags', async () => {
  await put('b', 'text', { Tagging: 'a=1' });
  await put('a', 'text', { Tagging: 'a=1' });
  // What S3 says of the tags of a deleted object.
  aws.fault({ operation: 'GetObjectTagging', key: 'b' }, { status: 405, code: 'MethodNotAllowed' });
  // Both objects go through one run, which remembers whether its source has tags at all. Had the
  // answer for "b" been taken for a server without tags, "a" would arrive without its own.
  const run = await beginAtAws(move);
  await transfer(run, { key: 'b' });
  expect(await transfer(run, { key: 'a' })).toMatchObject({ states: 'copied removed' });
  expect(await tagsOf('copies')).toEqual([{ Key: 'a', Value: '1' }]);
});

test('a copy that somebody has edited is not replaced when the move goes on, though its metadata were kept', async () => {
  await put('a', 'text');
  aws.fault('DeleteObject', { times: 1, status: 403, code: 'AccessDenied', message: 'No.' });
  const { steps } = await transfer(await beginAtAws(move), { key: 'a' });
  // The metadata, and with them the marks of the run, are those of the copy; only the content
  // differs. A run that trusted the marks alone would delete the original and leave nothing of its
  // text.
  await put('a', 'edited', { Bucket: 'copies', Metadata: (await head('copies')).Metadata });
  expect(await transfer(await beginAtAws(move), { key: 'a', prior: steps })).toMatchObject({
    outcome: expect.stringContaining('CopyChanged'),
  });
  expect([await contents('originals'), await contents('copies')]).toEqual([{ a: 'text' }, { a: 'edited' }]);
});

test('a move that goes on later takes along what the original has been noted with since', async () => {
  await put('a', 'text');
  aws.fault('DeleteObject', { times: 1, status: 403, code: 'AccessDenied', message: 'No.' });
  const { steps } = await transfer(await beginAtAws(move), { key: 'a' });
  await nextSecond();
  // The same text gives the same ETag, so only the later time shows that something was written.
  // The wait before it makes sure that the time does differ.
  await put('a', 'text', { Metadata: { by: 'Ada' } });
  const run = await beginAtAws(move);
  expect(await transfer(run, { key: 'a', prior: steps })).toMatchObject({ states: 'removed' });
  expect((await head('copies')).Metadata).toMatchObject({ by: 'Ada' });
  // The program was ended before it could say so.
  expect(await transfer(run, { key: 'a', prior: [...steps, { k: 'a', s: 'removed' }] })).toMatchObject({
    states: '',
    outcome: 'done',
  });
});

test.each([
  ['small', 'text', 'dropped copied'],
  ['described anew', large, 'dropped upload part part part copied'],
  ['gone', undefined, 'dropped'],
])('nothing half sent is left of an object that is %s now', async (_, now, states) => {
  const eTag = now && (await put('a', now)).ETag!;
  const place = { Bucket: 'copies', Key: 'a' };
  const { UploadId: id = '' } = await aws.client().send(new CreateMultipartUploadCommand(place));
  // For the large object the ETag is right, but "written" is not the time at which it was put. The
  // content may be the same and its description another, so the upload begins anew instead of
  // going on. When the object is gone there is no ETag to compare, and the upload is only dropped.
  const upload = { id, key: 'a', eTag: eTag ?? '', written: 0, partSize: 5 * MiB, route: 'relay' } as const;
  const prior: TransferStep[] = [{ k: 'a', s: 'upload', upload }];
  expect(await transfer(await beginAtAws({ limits }), { key: 'a', prior })).toMatchObject({ states });
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'copies' }));
  // S3 leaves the list out when it would be empty.
  expect(Uploads).toBeUndefined();
});

test('an object fails alone when it is gone or archived, or gets too long a key', async () => {
  const run = await beginAtAws();
  expect(await transfer(run, { key: 'a' })).toMatchObject({
    states: '',
    outcome: 'NoSuchKey: The object is not at the source any more.',
  });
  await put('a', 'text', { StorageClass: 'GLACIER' });
  expect(await transfer(run, { key: 'a' })).toMatchObject({
    outcome: 'InvalidObjectState: The object is archived. Restore it first, then try again.',
  });
  // The limit counts bytes and not characters: "é" takes two in UTF-8, so 513 of them make 1,026.
  // No such object exists, yet the outcome is not NoSuchKey, so the length is checked first.
  expect(await transfer(run, { key: 'é'.repeat(513) })).toMatchObject({
    outcome: 'KeyTooLong: The destination key would exceed 1,024 bytes.',
  });
});

test('an object whose size nobody tells replaces nothing', async () => {
  await put('no size', 'precious', { Bucket: 'copies' });
  const run = await beginToServer({ options: { conflictPolicy: 'overwrite' } });
  expect(await transfer(run, { key: 'no size' })).toMatchObject({
    outcome: 'Error: S3 did not return a valid object size.',
  });
  expect(await contents('copies')).toEqual({ 'no size': 'precious' });
});

test('a move waits for other requests of the same keys', async () => {
  await put('a', 'text');
  // S3 answers 409 while another request for the same key is being settled. That says nothing
  // about who wins, so it is waited for and tried again, and not reported as a change.
  for (const operation of ['PutObject', 'DeleteObject'])
    aws.fault(operation, { status: 409, code: 'ConditionalRequestConflict', times: 1 });
  expect(await transfer(await beginAtAws(move), { key: 'a' })).toMatchObject({ states: 'copied removed' });
});

test('an object that its new name leads to is not deleted', async () => {
  await put('a', 'text');
  const takeOver = { Bucket: 'originals', Key: 'a', CopySource: 'copies/a' };
  aws.fault(
    { operation: 'HeadObject', bucket: 'originals' },
    { after: 1, times: 1, meanwhile: () => aws.client().send(new CopyObjectCommand(takeOver)) },
  );
  expect(await transfer(await beginAtAws(move), { key: 'a' })).toMatchObject({
    states: '',
    outcome: expect.stringContaining('SameObject'),
  });
  expect(await contents('originals')).toEqual({ a: 'text' });
});

test('a run goes on through this computer once the destination may not read the source', async () => {
  await put('a', 'text');
  await put('b', 'text');
  aws.fault('CopyObject', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  const mend = aws.fault('PutObject', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  const run = await beginAtAws({ route: 'direct' });
  expect(await transfer(run, { key: 'a' })).toMatchObject({
    outcome: expect.stringContaining('AccessDenied: Access Denied. Check'),
  });
  // The relay was refused too, so nothing shows that it would serve the others better, and the run
  // keeps its route. Only once an object has arrived that way do the rest follow.
  expect(run.route).toBe('direct');
  mend();
  expect(await transfer(run, { key: 'a' })).toMatchObject({ states: 'copied' });
  expect(await transfer(run, { key: 'b' })).toMatchObject({ states: 'copied' });
  // Both are for "a", one for each of its transfers. "b" went through this computer from the
  // start.
  expect(aws.requests('CopyObject').length).toBe(2);
  expect(run.warnings).toEqual([
    'Direct copy lost source access at a; remaining objects will use secure relay.',
  ]);
});

test('annotations move along, or keep the original where it is', async () => {
  const annotate = (Key: string) =>
    aws.client().send(
      new PutObjectAnnotationCommand({
        Bucket: 'originals',
        Key,
        AnnotationName: 'note',
        AnnotationPayload: 'by Ada',
      }),
    );
  await put('a', 'text');
  await put('b', 'text');
  await Promise.all(['a', 'b'].map(annotate));
  expect(await transfer(await beginAtAws(move), { key: 'a' })).toMatchObject({ states: 'copied removed' });
  const note = { Bucket: 'copies', Key: 'a', AnnotationName: 'note' };
  const { AnnotationPayload } = await aws.client().send(new GetObjectAnnotationCommand(note));
  expect(await AnnotationPayload?.transformToString()).toBe('by Ada');
  expect(await transfer(await beginToServer(move), { key: 'b' })).toMatchObject({
    states: '',
    outcome: expect.stringContaining('without its annotations'),
  });
});

describe('what protects an object', () => {
  const withLock = async (Bucket: string) => {
    // Only an empty bucket can be deleted, so this has to come before anything is put into it.
    await aws.client().send(new DeleteBucketCommand({ Bucket }));
    await aws.client().send(new CreateBucketCommand({ Bucket, ObjectLockEnabledForBucket: true }));
  };
  const protect = (Key: string, milliseconds: number) =>
    put(Key, Key, {
      ObjectLockMode: 'GOVERNANCE',
      ObjectLockRetainUntilDate: new Date(Date.now() + milliseconds),
    });

  test.each(['direct', 'relay'] as const)('protects its copy, unless it is over: %s', async (route) => {
    await withLock('originals');
    await withLock('copies');
    await protect('a', 3_600_000);
    // S3 takes no retention that ends in the past. The clock is set back by 60 seconds and the
    // object protected for 30, so its protection was over 30 seconds ago once the real time is
    // back. Sent along with the copy, that date would be refused.
    vi.setSystemTime(Date.now() - 60_000);
    await protect('b', 30_000);
    vi.useRealTimers();
    const run = await beginAtAws({ route });
    for (const key of ['a', 'b']) expect(await transfer(run, { key })).toMatchObject({ states: 'copied' });
    const { ObjectLockMode, ObjectLockRetainUntilDate } = await head('originals', 'a');
    expect(await head('copies', 'a')).toMatchObject({ ObjectLockMode, ObjectLockRetainUntilDate });
    expect((await head('copies', 'b')).ObjectLockMode).toBeUndefined();
    expect(run.warnings).toEqual([]);
  });

  test('a server that protects whatever it gets may want the MD5 of each body', async () => {
    await withLock('copies');
    const Rule = { DefaultRetention: { Mode: 'GOVERNANCE', Days: 1 } } as const;
    const ObjectLockConfiguration = { ObjectLockEnabled: 'Enabled', Rule } as const;
    await aws
      .client()
      .send(new PutObjectLockConfigurationCommand({ Bucket: 'copies', ObjectLockConfiguration }));
    // The ETag of an object that was put in parts is not the MD5 of its content, so there is none
    // to send at first. The server refuses the body, and the source is read once for the MD5 and
    // once more to send it. The parts of the large object need one each as well.
    await putInParts(aws.client(), { Bucket: 'originals', Key: 'a', Body: 'text' });
    await put('large', large);
    const run = await beginToServer({ limits });
    for (const key of ['a', 'large'])
      expect(await transfer(run, { key })).toMatchObject({ states: expect.stringMatching(/copied$/) });
    expect(await contents('copies')).toEqual({ a: 'text', large: large.toString() });
  });

  test('is left out with a warning where there is no Object Lock, but not of an object that moves', async () => {
    await withLock('originals');
    await protect('a', 3_600_000);
    const run = await beginAtAws();
    expect(await transfer(run, { key: 'a' })).toMatchObject({ states: 'copied' });
    expect(run.warnings).toEqual(['The destination does not know Object Lock: objects arrive without.']);
    // This run has a client of its own and with it no memory of what the first one was refused.
    // The lock has to be refused again, and for a move that ends the transfer where the copy
    // before only led to a warning.
    const other = await beginAtAws({
      job: { operation: 'move', id: 'xfer_another' },
      options: { conflictPolicy: 'overwrite' },
    });
    expect(await transfer(other, { key: 'a' })).toMatchObject({
      outcome: expect.stringContaining('without Object Lock, which the destination does not know'),
    });
  });

  test('is missed where a server takes it without a word, and keeps nothing of it', async () => {
    await withLock('originals');
    // No request fails here. That the legal hold is missing shows only when the finished copy is
    // looked at, so a move that relied on the answers would delete the protected original.
    await put('a', large, { ObjectLockLegalHoldStatus: 'ON' });
    const run = await beginToServer({ limits });
    expect(await transfer(run, { key: 'a' })).toMatchObject({ outcome: 'done' });
    expect(run.warnings).toEqual(['The destination does not know Object Lock: objects arrive without.']);
    expect(await transfer(await beginToServer({ limits, ...move }), { key: 'a' })).toMatchObject({
      states: '',
      outcome: expect.stringContaining('without Object Lock, which the destination does not know'),
    });
  });
});
