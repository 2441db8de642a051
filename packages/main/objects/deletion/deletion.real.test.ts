import { randomUUID } from 'node:crypto';
import {
  CreateBucketCommand,
  ListObjectsV2Command,
  PutBucketVersioningCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { halfMove, refusalOfHalfMove } from '../../testing/testHalfMove.ts';
import { TestObjects } from '../testObjects.ts';

const bucketName = 'photos';
/**
 * `more` goes behind the one object: a token, a second object or the mark of a truncated page.
 */
const listing = (key: string, more: string) =>
  new Response(`<ListBucketResult><Contents><Key>${key}</Key></Contents>${more}</ListBucketResult>`);
/**
 * A new token for each page, so that a listing which goes round in circles can be told only by its
 * keys, not by a token seen before.
 */
const further = () => `<NextContinuationToken>${randomUUID()}</NextContinuationToken>`;
const renewed = { accessKeyId: 'AKIARENEWED', secretAccessKey: 'secret' };
let session: TestObjects;

const aws = await startAwsForTests({
  bucket: { Bucket: bucketName },
  accessKeys: [renewed],
  answers: [
    {
      match: { bucket: 'guarded', operation: 'DeleteObjects' },
      reply: () =>
        new Response(
          '<DeleteResult><Error><Key>b</Key><Code>AccessDenied</Code><Message>Locked</Message></Error></DeleteResult>',
        ),
    },
    {
      match: { bucket: 'busy', operation: 'DeleteObjects' },
      // The first key is left out of the errors and so counts as deleted; the others come back as
      // SlowDown. Asked for photos/0 to photos/2, it leaves photos/1 and photos/2 for another
      // request.
      reply(_, body) {
        // This server deletes one object each time.
        const [, ...later] = [...body.matchAll(/<Key>(.*?)<\/Key>/g)].map(([, key]) => key);
        const errors = later.map((key) => `<Error><Key>${key}</Key><Code>SlowDown</Code></Error>`);
        return new Response(`<DeleteResult>${errors.join('')}</DeleteResult>`);
      },
    },
    {
      match: { bucket: 'endless', operation: 'ListObjectsV2' },
      reply: () => listing(`photos/${randomUUID()}`, further()),
    },
    {
      match: { bucket: 'repeating', operation: 'ListObjectsV2' },
      reply: () => listing('photos/a', further()),
    },
    // Servers that forget what they were asked for, on the second page or how to go on.
    {
      match: { bucket: 'all-keys', operation: 'ListObjectsV2' },
      // The first page is right and leads on. The second also holds a key outside the prefix that
      // was asked for.
      reply: ({ query }) =>
        query['continuation-token']
          ? listing('photos/b', '<Contents><Key>taxes/2025.pdf</Key></Contents>')
          : listing('photos/a', '<NextContinuationToken>more</NextContinuationToken>'),
    },
    {
      match: { bucket: 'cut-short', operation: 'ListObjectsV2' },
      // Says that there is more, but gives no token to fetch it with.
      reply: () => listing('photos/a', '<IsTruncated>true</IsTruncated>'),
    },
  ],
});
// A new session keeps a changed sign-in, a barrier or a registered move from reaching the next
// test.
beforeEach(() => {
  session = new TestObjects(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const put = (keys: string[], Bucket = bucketName) =>
  Promise.all(keys.map((Key) => aws.client().send(new PutObjectCommand({ Bucket, Key, Body: '' }))));
/**
 * Reads one page only, which holds up to 1,000 keys; the tests leave far fewer.
 */
const left = async () => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: bucketName }));
  return Contents.map(({ Key }) => Key);
};
/**
 * The numbers begin at 0: `many(3)` gives photos/0, photos/1 and photos/2.
 */
const many = (count: number) => Array.from({ length: count }, (_, index) => `photos/${index}`);

test('deletes as many objects as S3 takes, and not one more', async () => {
  await put(['photos/0', 'other']);
  expect(await session.api.deleteObjects({ bucketName, keys: many(1001) })).toEqual({
    success: false,
    error: 'keys array exceeds AWS limit of 1000 objects per call.',
  });
  expect(await left()).toEqual(['other', 'photos/0']);
  // Only photos/0 exists among these keys. S3 reports missing objects as deleted too, hence 1,000.
  expect(await session.api.deleteObjects({ bucketName, keys: many(1000) })).toEqual({
    success: true,
    deleted: 1000,
  });
  expect(await left()).toEqual(['other']);
});

test('tells which objects could not be deleted, and that others are kept as versions', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'guarded' }));
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'guarded', VersioningConfiguration }));
  // The scripted answer refuses b alone, so 3 keys less 1 error make 2 deleted.
  expect(await session.api.deleteObjects({ bucketName: 'guarded', keys: ['a', 'b', 'c'] })).toEqual({
    success: false,
    deleted: 2,
    errors: [{ key: 'b', code: 'AccessDenied', message: 'Locked' }],
    versioningWarning:
      'This bucket has versioning enabled. Deleting objects will create delete markers, not permanently remove them.',
  });
});

test('a server that is busy is asked again for what it has left, but not for ever', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'busy' }));
  const deleteMany = (count: number) => session.api.deleteObjects({ bucketName: 'busy', keys: many(count) });
  const slowDown = (key: string) => ({ key, code: 'SlowDown' });
  // One object goes with each request, so three keys need three requests. With four keys the third
  // request still leaves photos/3, and no fourth is made.
  expect(await deleteMany(3)).toEqual({ success: true, deleted: 3 });
  expect(await deleteMany(4)).toEqual({ success: false, deleted: 3, errors: [slowDown('photos/3')] });
  // Lets the first request through and refuses the second. What is told is then the SlowDown of
  // the first answer for the two keys left, not the refusal of the repetition.
  aws.fault('DeleteObjects', { after: 1, status: 403, code: 'AccessDenied' });
  const errors = ['photos/1', 'photos/2'].map(slowDown);
  expect(await deleteMany(3)).toEqual({ success: false, deleted: 1, errors });
});

test('counts the files in folders before they are deleted, and no further than a few requests lead', async () => {
  await put(['photos', 'photos-old/a', 'photos/', 'photos/a', 'photos/b/', 'photos/b/c', 'scans/d']);
  const count = (bucketName: string, ...prefixes: string[]) =>
    session.api.countFiles({ bucketName, prefixes });
  // Keys that end in a slash are not counted: photos/a and photos/b/c make 2, scans/d makes 3. The
  // empty prefix below adds “photos” and photos-old/a, which gives 5.
  expect(await count(bucketName, 'photos/', 'scans/')).toEqual({ success: true, count: 3, isComplete: true });
  expect(await count(bucketName, '')).toEqual({ success: true, count: 5, isComplete: true });
  // Each page brings one key, so the limit of ten requests ends the count at 10.
  expect(await count('endless', 'photos/')).toEqual({ success: true, count: 10, isComplete: false });
  expect(await count('missing', '')).toMatchObject({ success: false, code: 'NoSuchBucket' });
});

test('deletes a folder and not its neighbours', async () => {
  // These differ from the folder by a leading blank, a missing slash, a longer name or a capital
  // letter. Trimming the prefix, dropping its slash or ignoring case would take some of them
  // along.
  const neighbours = [' photos/a', 'photos', 'photos-old/a', 'photos.txt', 'Photos/a'];
  // The last key holds a control character that XML cannot carry, so an ordinary list of keys to
  // delete has no way to name it.
  await put([...neighbours, 'photos/', 'photos/a', 'photos/b/c', 'photos//', 'photos/\r\x01']);
  expect(await session.api.deleteFolder({ bucketName, folderPrefix: 'photos/' })).toEqual({
    success: true,
    deletedCount: 5,
  });
  expect((await left()).sort()).toEqual(neighbours.sort());
  // A folder that is already empty is no failure.
  expect(await session.api.deleteFolder({ bucketName, folderPrefix: 'photos/' })).toEqual({
    success: true,
    deletedCount: 0,
  });
});

test('goes on with a folder after a refused page, and stops where it can list no more', async () => {
  // One more than a page holds: the listing brings 1,000 keys and then 1. The refusal hits the
  // first page, and the second still loses its object.
  await put(many(1001));
  aws.fault('DeleteObjects', { times: 1, status: 403, code: 'AccessDenied', message: 'Not yet' });
  const folder = { bucketName, folderPrefix: 'photos/' };
  expect(await session.api.deleteFolder(folder)).toEqual({
    success: false,
    error: 'Completed with 1 error(s). First: Not yet',
    errors: [{ message: 'Not yet' }],
    deletedCount: 1,
  });
  await put(['photos/last']);
  // The 1,000 objects left before and this new one make two pages again. The first is listed and
  // deleted, then the listing itself fails, so `errors` stays empty and the failure's own code is
  // answered.
  aws.fault('ListObjectsV2', { after: 1, status: 403, code: 'AccessDenied', message: 'Enough' });
  expect(await session.api.deleteFolder(folder)).toEqual({
    success: false,
    code: 'AccessDenied',
    error: 'Enough',
    errors: [],
    deletedCount: 1000,
  });
  expect(await left()).toHaveLength(1);
});

test('a folder ends where the server lists the same again and again', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'repeating' }));
  // The object of the first page is deleted before the second page shows the same key, hence the
  // count of 1.
  expect(await session.api.deleteFolder({ bucketName: 'repeating', folderPrefix: 'photos/' })).toMatchObject({
    success: false,
    code: 'InvalidResponse',
    error: expect.stringContaining('The listing does not end'),
    deletedCount: 1,
  });
});

test('goes on with a folder under renewed keys, but not once somebody else is signed in', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'endless' }));
  // Both changes happen while a deletion is under way and bring the same keys, so what ends the
  // work is the new sign-in, not the different key. The two requests already sent still count as
  // deleted.
  aws.fault('DeleteObjects', { times: 1, meanwhile: () => session.renew(renewed) });
  aws.fault('DeleteObjects', { times: 1, meanwhile: () => session.signIn(renewed) });
  expect(await session.api.deleteFolder({ bucketName: 'endless', folderPrefix: 'photos/' })).toMatchObject({
    code: 'ConnectionChanged',
    deletedCount: 2,
  });
  // No third request may go out: the first was signed with the old key, the second with the
  // renewed one.
  const keys = aws.requests('DeleteObjects').map(({ accessKeyId }) => accessKeyId);
  expect(keys).toEqual([aws.credentials.accessKeyId, renewed.accessKeyId]);
});

test.each([
  ['all-keys', 'Asked for "photos/" alone, the server also listed "taxes/2025.pdf".'],
  ['cut-short', 'The server listed only a part of the folder'],
])('deletes nothing of an answer that is wrong: %s', async (bucket, error) => {
  await aws.client().send(new CreateBucketCommand({ Bucket: bucket }));
  await put(['photos/a', 'photos/b', 'taxes/2025.pdf'], bucket);
  expect(await session.api.deleteFolder({ bucketName: bucket, folderPrefix: 'photos/' })).toEqual({
    success: false,
    code: 'InvalidResponse',
    error: expect.stringContaining(error),
    errors: [],
    deletedCount: 1,
  });
  // The one request is for photos/a. In “all-keys”, photos/b stays as well, because a page with a
  // foreign key is thrown away whole.
  expect(aws.requests('DeleteObjects')).toHaveLength(1);
});

test('ends a folder with the page under way when the user signs out, and works again if they stay', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'endless' }));
  const { api, barrier } = session;
  const deleted = api.deleteFolder({ bucketName: 'endless', folderPrefix: 'photos/' });
  // This listing has no end of its own, so only signing out can stop it. Waiting for a second
  // request makes sure that the work is in full swing.
  await expect.poll(() => aws.requests('DeleteObjects').length).toBeGreaterThan(1);
  barrier.begin();
  await expect.poll(() => barrier.requests).toEqual([]);
  // How many pages got through depends on timing, so any number will do.
  expect(await deleted).toMatchObject({
    success: false,
    error: 'Stopped because you signed out.',
    deletedCount: expect.any(Number),
  });
  // The user stays after all: the same session must take new work.
  barrier.end();
  await put(['photos/a']);
  expect(await api.deleteFolder({ bucketName, folderPrefix: 'photos/' })).toMatchObject({ deletedCount: 1 });
});

test('deletes nothing that looks like a leftover while a move has not finished', async () => {
  const keys = ['new/1', 'old/2', 'older/3'];
  await put(keys);
  session.work.register(halfMove);
  for (const folderPrefix of ['old/', 'new/'])
    expect(await session.api.deleteFolder({ bucketName, folderPrefix })).toMatchObject(refusalOfHalfMove);
  // One call with all three keys is refused whole, so older/3 stays too, although the move does
  // not touch it.
  expect(await session.api.deleteObjects({ bucketName, keys })).toMatchObject(refusalOfHalfMove);
  expect(await left()).toEqual(keys);
  // “older/” only begins with the same letters as “old/”. Comparing without the slash would refuse
  // it wrongly.
  expect(await session.api.deleteFolder({ bucketName, folderPrefix: 'older/' })).toMatchObject({
    deletedCount: 1,
  });
});
