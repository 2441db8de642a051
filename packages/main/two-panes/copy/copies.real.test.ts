/*
 * Runs the copy requests through the registry, as the window would, against the S3 service that
 * startAwsForTests provides. Objects start in "photos" and mostly go to "far", a bucket in another
 * Region, which has to be read with a client for that Region. Faults make single requests fail, or
 * change an object just while a request is under way, to show that a copy is reported as done only
 * when it is.
 */
import {
  CreateBucketCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import { crossBucketCopyRequests, type PrefixCopyResult } from '@corvane/bridge/two-panes/crossBucketCopy.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { halfMove, refusalOfHalfMove } from '../../testing/testHalfMove.ts';
import { oddNames } from '../../testing/testNames.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCopies } from './registerCopies.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
class TestCopies extends TestSession {
  readonly api = clientOf(this.registry, crossBucketCopyRequests);

  /**
   * The session itself supplies the services. They are spread into a new object so that
   * getMainWindow can be added, which lets the progress events end up in session.events.
   */
  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerCopies(this.registry, { ...this, getMainWindow: () => this.window as never });
  }
}
let session: TestCopies;
beforeEach(async () => {
  session = new TestCopies(aws.credentials);
  // The bucket lies in another Region than "photos", so the copies in these tests cross Regions.
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await far().send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
});
afterEach(() => session[Symbol.dispose]());

const put = (Key: string, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body: 'text', ...more }));
const far = () => aws.client({ region: 'eu-west-1' });
/**
 * The space in the source key makes each copy with these values depend on the key being encoded
 * properly for S3.
 */
const copying = { sourceBucket: 'photos', sourceKey: 'a b', destBucket: 'far', destKey: 'c' };

test('copies an object with what it has to a bucket in another Region', async () => {
  await put('a b', {
    ContentType: 'text/x',
    Metadata: { by: 'Ada' },
    Tagging: 'a=1',
    StorageClass: 'STANDARD_IA',
  });
  expect(await session.api.tier4CrossBucketCopy(copying)).toEqual({ success: true });
  const copy = { Bucket: 'far', Key: 'c' };
  // The body "text" has 4 bytes. Metadata, storage class and tags are each checked, since they
  // reach the copy by different parts of the request.
  expect(await far().send(new HeadObjectCommand(copy))).toMatchObject({
    ContentLength: 4,
    ContentType: 'text/x',
    Metadata: { by: 'Ada' },
    StorageClass: 'STANDARD_IA',
  });
  const { TagSet } = await far().send(new GetObjectTaggingCommand(copy));
  expect(TagSet).toEqual([{ Key: 'a', Value: '1' }]);
});

/**
 * Naming the bucket keeps a fault away from the first HeadObject, which goes to "photos", so that
 * it strikes only the look at the finished copy.
 */
const look = (bucket: string) => ({ operation: 'HeadObject', bucket });
// Each row holds a name, what differs from the usual copy, a fault to set up, and the expected
// error. The rows follow the order of the work: before the copy, during it, and while the result
// is verified.
test.each([
  [
    'of an object onto itself',
    { destBucket: 'photos', destKey: 'a b' },
    undefined,
    /^Source and destination are identical/,
  ],
  ['of an object that is not there', { sourceKey: 'b' }, undefined, /^HeadObject on source failed: ./],
  [
    'whose source changes meanwhile',
    {},
    () => aws.fault('CopyObject', { times: 1, meanwhile: () => put('a b', { Body: 'newer' }) }),
    /pre-?conditions?/i,
  ],
  [
    'whose place another object takes',
    {},
    () =>
      aws.fault(look('far'), {
        times: 1,
        // "other" has 5 bytes and "text" 4, which gives the sizes in the expected message.
        meanwhile: () => far().send(new PutObjectCommand({ Bucket: 'far', Key: 'c', Body: 'other' })),
      }),
    /^Copy completed but verification failed: size mismatch at destination \(expected 4, got 5\)$/,
  ],
  [
    'that nobody may look at',
    {},
    () => aws.fault(look('far'), { status: 403 }),
    /^Copy completed but verification failed: ./,
  ],
])('does not report a copy %s as done', async (_, change, fault, error) => {
  // The source must be there before the fault is set up, as one of the faults writes it anew
  // during the copy.
  await put('a b');
  fault?.();
  expect(await session.api.tier4CrossBucketCopy({ ...copying, ...change })).toEqual({
    success: false,
    error: expect.stringMatching(error),
  });
});

test('copies all that begins with a prefix, whatever it is called, and names what has failed', async () => {
  // The added name has a slash but none at its start: "photos2/a" begins with the prefix "photos"
  // though it lies in no folder of that name.
  const names = [...oddNames, '2/a'];
  for (const name of names) await put(`photos${name}`);
  // The fault goes by the destination key: "photos2/a" without "photos", behind "new/", is
  // "new/2/a".
  aws.fault(
    { operation: 'CopyObject', key: 'new/2/a' },
    { status: 403, code: 'AccessDenied', message: 'No.' },
  );
  const reply = await session.api.tier4CrossBucketCopyPrefix({
    sourceBucket: 'photos',
    sourcePrefix: 'photos',
    destBucket: 'far',
    destPrefix: 'new/',
  });
  expect(reply).toMatchObject({
    success: true,
    copied: oddNames.length,
    failed: 1,
    failedKeys: [{ key: 'photos2/a', error: 'No.' }],
  });
  // Copies run side by side, so both lists are sorted before they are compared.
  expect((reply as PrefixCopyResult).copiedKeys.toSorted()).toEqual(
    oddNames.map((name) => `photos${name}`).toSorted(),
  );
  // The object that failed must not have arrived, hence one fewer than there are names.
  const { KeyCount } = await far().send(new ListObjectsV2Command({ Bucket: 'far', Prefix: 'new/' }));
  expect(KeyCount).toBe(oddNames.length);
  const progress = session.events.filter(([channel]) => channel === 'crossBucketCopyPrefix:progress');
  const total = names.length;
  // Progress comes with every tenth object and with the last. Exactly three events fit only while
  // the total is between 21 and 30, so oddNames must hold 20 to 29 names.
  expect(progress.map(([, event]) => event)).toMatchObject([
    { done: 10, total },
    { done: 20, total },
    { done: total, total, copied: total - 1, failed: 1 },
  ]);
});

test('replaces no object that is still to be copied, and copies none onto itself', async () => {
  // With "x/" in front, "a" would land on "x/a", which is in the list too and is therefore
  // refused, while "x/a" goes to the free key "x/x/a".
  for (const key of ['a', 'x/a']) await put(key, { Body: `text of ${key}` });
  const within = { sourceBucket: 'photos', sourcePrefix: '', destBucket: 'photos' };
  expect(await session.api.tier4CrossBucketCopyPrefix({ ...within, destPrefix: 'x/' })).toMatchObject({
    copiedKeys: ['x/a'],
    failedKeys: [{ key: 'a', error: 'This would replace "x/a", which is to be copied itself.' }],
  });
  // The first request has left a third object, "x/x/a". With both prefixes empty each key would be
  // copied onto itself, so all three fail, yet the request as a whole succeeds.
  expect(await session.api.tier4CrossBucketCopyPrefix({ ...within, destPrefix: '' })).toMatchObject({
    success: true,
    copied: 0,
    failed: 3,
  });
});

test('copies nothing when the objects cannot be listed', async () => {
  aws.fault('ListObjectsV2', { status: 403, code: 'AccessDenied', message: 'No.' });
  const copy = { sourceBucket: 'photos', sourcePrefix: '', destBucket: 'far', destPrefix: '' };
  // Even a refused request answers with counts and lists, all of them empty.
  const nothing = { success: false, copied: 0, failed: 0, copiedKeys: [], failedKeys: [] };
  expect(await session.api.tier4CrossBucketCopyPrefix(copy)).toEqual({ ...nothing, error: 'No.' });
  session.signOut();
  expect(await session.api.tier4CrossBucketCopyPrefix(copy)).toEqual({ ...nothing, error: 'No credentials' });
});

test('copies no folder of which a part is still on its way', async () => {
  await put('new/1');
  session.work.register(halfMove);
  const copy = { sourceBucket: 'photos', sourcePrefix: 'new/', destBucket: 'far', destPrefix: '' };
  expect(await session.api.tier4CrossBucketCopyPrefix(copy)).toMatchObject(refusalOfHalfMove);
  // The refusal has to come before the first copy, not halfway through.
  expect(aws.requests('CopyObject')).toEqual([]);
});
