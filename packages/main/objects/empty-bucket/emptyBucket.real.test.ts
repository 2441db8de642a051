import {
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  DeleteObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectVersionsCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  PutObjectLegalHoldCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { halfMove, refusalOfHalfMove } from '../../testing/testHalfMove.ts';
import { TestBuckets } from '../testBuckets.ts';

const bucketName = 'photos';
let session: TestBuckets;

const aws = await startAwsForTests({
  bucket: { Bucket: bucketName },
  answers: [
    {
      match: { bucket: 'long-pages', operation: 'ListObjectVersions' },
      reply() {
        const versions = Array.from({ length: 2000 }, (_, index) => {
          return `<Version><Key>${index}</Key><VersionId>null</VersionId></Version>`;
        });
        return new Response(`<ListVersionsResult>${versions.join('')}</ListVersionsResult>`);
      },
    },
    {
      match: {
        bucket: /^(silent|plain)$/,
        operation: 'ListMultipartUploads',
        query: { 'encoding-type': 'url' },
      },
      async reply({ bucket: Bucket }) {
        const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
        const uploads = Uploads.map(({ Key = '', UploadId }) => {
          const key = Bucket === 'silent' ? encodeURIComponent(Key) : Key;
          return `<Upload><Key>${key}</Key><UploadId>${UploadId}</UploadId></Upload>`;
        });
        return new Response(
          `<ListMultipartUploadsResult><Bucket>${Bucket}</Bucket><IsTruncated>false</IsTruncated>${uploads.join('')}</ListMultipartUploadsResult>`,
        );
      },
    },
  ],
});
beforeEach(() => {
  session = new TestBuckets(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const put = async (keys: string[], Bucket = bucketName) =>
  await Promise.all(keys.map((Key) => aws.client().send(new PutObjectCommand({ Bucket, Key, Body: '' }))));
const keepVersions = (Bucket = bucketName) => {
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  return aws.client().send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
};
const hide = (Key: string) => aws.client().send(new DeleteObjectCommand({ Bucket: bucketName, Key }));
const beginUpload = (Key: string, Bucket = bucketName) =>
  aws.client().send(new CreateMultipartUploadCommand({ Bucket, Key }));
/** What a bucket still holds: versions, delete markers, uploads. */
const left = async (Bucket = bucketName) => {
  const { Versions, DeleteMarkers } = await aws.client().send(new ListObjectVersionsCommand({ Bucket }));
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  return [Versions, DeleteMarkers, Uploads].map((found = []) => found.map(({ Key }) => Key));
};
const progress = () => session.events.map(([, counts]) => counts);

test('an ordinary bucket is emptied, whatever its keys are', async () => {
  await put(['a&b <c>', 'line\r\nbreak\x01', ' ', 'a+b%20c', 'folder/']);
  expect(await session.api.deleteBucket({ bucketName, forceEmpty: true })).toEqual({ success: true });
  expect(progress()).toContainEqual({ bucketName, deleted: 5, abortedUploads: 0 });
});

test('pages that are longer than what S3 deletes at once are cut up', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'long-pages' }));
  expect(await session.api.emptyBucket({ bucketName: 'long-pages' })).toEqual({
    success: true,
    deleted: 2000,
  });
  expect(aws.requests('DeleteObjects')).toHaveLength(2);
});

test('versions, deletions and unfinished uploads go as well, so that the bucket can be deleted', async () => {
  await put(['old', 'line\x01']);
  await keepVersions();
  await put(['old', 'line\x01', 'new']);
  await Promise.all([hide('old'), hide('line\x01')]);
  await Promise.all(['film', 'film', 'line\x01'].map((key) => beginUpload(key)));
  expect(await session.api.deleteBucket({ bucketName })).toMatchObject({
    success: false,
    code: 'BucketNotEmpty',
  });
  expect(await session.api.emptyBucket({ bucketName, abortMultipartUploads: true })).toEqual({
    success: true,
    deleted: 7,
    abortedUploads: 3,
    failedUploads: 0,
  });
  expect(await left()).toEqual([[], [], []]);
  expect(progress().at(-1)).toEqual({ bucketName, deleted: 7, abortedUploads: 3 });
  expect(await session.api.deleteBucket({ bucketName })).toEqual({ success: true });
});

test.each([
  ['encodes keys without saying so', 'silent'],
  ['does not know how to encode keys', 'plain'],
])('unfinished uploads also go where a server %s', async (_, Bucket) => {
  await aws.client().send(new CreateBucketCommand({ Bucket }));
  const keys = ['100%25', 'a+b', 'film', 'größe', 'two words'];
  for (const key of keys) await beginUpload(key, Bucket);
  expect(await session.api.emptyBucket({ bucketName: Bucket, abortMultipartUploads: true })).toMatchObject({
    success: true,
    abortedUploads: 5,
  });
  expect(aws.requests('AbortMultipartUpload').map(({ key }) => key)).toEqual(keys);
});

test('a locked version stays, is named, and is not hidden by a new deletion', async () => {
  const locked = { Bucket: 'contracts', Key: 'signed.pdf' };
  await aws.client().send(new CreateBucketCommand({ Bucket: 'contracts', ObjectLockEnabledForBucket: true }));
  await put(['signed.pdf', 'draft.pdf'], 'contracts');
  await aws.client().send(new PutObjectLegalHoldCommand({ ...locked, LegalHold: { Status: 'ON' } }));
  await put(['draft.pdf'], 'contracts');
  const reply = await session.api.emptyBucket({ bucketName: 'contracts', abortMultipartUploads: true });
  expect(reply).toMatchObject({
    success: false,
    code: 'AccessDenied',
    error: expect.stringMatching(
      /^2 object\(s\) were deleted but 1 could not be; the bucket is not empty\. First error: signed\.pdf \(AccessDenied\): .+[^.]\. 1 version remains because of Object Lock/,
    ),
    deleted: 2,
    failed: 1,
    errors: [{ key: 'signed.pdf', versionId: expect.any(String) }],
  });
  expect(await session.api.deleteBucket({ bucketName: 'contracts', forceEmpty: true })).toMatchObject({
    success: false,
    code: 'AccessDenied',
    error: expect.stringContaining('the bucket is not empty'),
  });
  expect(aws.requests('DeleteBucket')).toEqual([]);
  expect(await left('contracts')).toEqual([['signed.pdf'], [], []]);
});

test('what others write and delete meanwhile goes as well', async () => {
  await keepVersions();
  await put(['a']);
  aws.fault('ListObjectsV2', { times: 1, meanwhile: () => put(['b']) });
  aws.fault('DeleteObjects', { times: 1, meanwhile: () => put(['0']).then(() => hide('0')) });
  expect(await session.api.emptyBucket({ bucketName })).toEqual({ success: true, deleted: 4 });
  expect(await left()).toEqual([[], [], []]);
});

test('nothing is called empty while somebody goes on writing', async () => {
  let count = 0;
  aws.fault('ListObjectsV2', { meanwhile: () => put([`log/${count++}`]) });
  expect(await session.api.emptyBucket({ bucketName })).toMatchObject({
    success: false,
    code: 'EmptyBucketIncomplete',
    deleted: expect.any(Number),
  });
});

test('where only a deletion would hide them, objects are not called deleted', async () => {
  await keepVersions();
  await put(['a', 'line\x01']);
  aws.fault('ListObjectVersions', { status: 501, code: 'NotImplemented' });
  const versionsRemain = { code: 'VersionsRemain', message: expect.stringContaining('versions remain') };
  expect(await session.api.emptyBucket({ bucketName })).toMatchObject({
    success: false,
    deleted: 0,
    failed: 2,
    errors: [
      { key: 'a', ...versionsRemain },
      { key: 'line\x01', ...versionsRemain },
    ],
  });
});

test('a bucket whose versions may not be listed is not called empty', async () => {
  await put(['a']);
  aws.fault('ListObjectVersions', { status: 403, code: 'AccessDenied', message: 'Not yours' });
  expect(await session.api.emptyBucket({ bucketName })).toEqual({
    success: false,
    code: 'AccessDenied',
    error: 'Not yours',
    deleted: 0,
    abortedUploads: 0,
  });
  expect(await left()).toEqual([['a'], [], []]);
});

test('uploads that remain are told, and those that nobody could look for', async () => {
  await put(['a']);
  for (const key of ['film', 'gone', 'song']) await beginUpload(key);
  const empty = () => session.api.emptyBucket({ bucketName, abortMultipartUploads: true });
  aws.fault({ operation: 'AbortMultipartUpload', key: 'film' }, { status: 403, code: 'AccessDenied' });
  aws.fault({ operation: 'AbortMultipartUpload', key: 'gone' }, { status: 404, code: 'NoSuchUpload' });
  expect(await empty()).toEqual({
    success: false,
    code: 'AccessDenied',
    error:
      'All 1 object(s) were deleted, but the bucket still holds incomplete multipart uploads. 1 incomplete multipart upload(s) could not be aborted (first: film, AccessDenied); their uploaded parts are still stored and billed.',
    deleted: 1,
    failed: 0,
    abortedUploads: 2,
    failedUploads: 1,
    errors: [{ key: 'film', code: 'AccessDenied', message: 'AccessDenied' }],
  });
  const unknown = { success: true, deleted: 0, abortedUploads: 0, failedUploads: 0 };
  for (const [code, reason] of [
    ['AccessDenied', 'permission denied'],
    ['NotImplemented', 'not supported by this storage provider'],
  ]) {
    aws.fault('ListMultipartUploads', { times: 1, status: 400, code: code! });
    const uploadsNote = `Couldn't check for incomplete uploads (${reason}).`;
    expect(await empty()).toEqual({ ...unknown, uploadsNote });
  }
});

test('no upload after another is tried while the server cannot be reached', async () => {
  for (const key of ['film', 'song']) await beginUpload(key);
  aws.fault('AbortMultipartUpload', { cutRequestAfter: 0 });
  expect(await session.api.emptyBucket({ bucketName, abortMultipartUploads: true })).toMatchObject({
    success: false,
    abortedUploads: 0,
    failedUploads: 1,
    errors: [{ key: 'film' }],
  });
  expect(new Set(aws.requests('AbortMultipartUpload').map(({ key }) => key))).toEqual(new Set(['film']));
});

test('a bucket whose deletion was answered to nobody counts as deleted, one that never was does not', async () => {
  aws.fault('DeleteBucket', { times: 1, cutReplyAfter: 0 });
  expect(await session.api.deleteBucket({ bucketName })).toEqual({ success: true });
  aws.fault('DeleteBucket', { times: 1, cutReplyAfter: 0 });
  expect(await session.api.deleteBucket({ bucketName })).toMatchObject({
    success: false,
    code: 'NoSuchBucket',
  });
});

test('without a name nothing is sent', async () => {
  const refused = { success: false, error: 'bucketName is required.' };
  expect(await session.api.emptyBucket({ bucketName: ' ' })).toEqual(refused);
  expect(await session.api.deleteBucket({ bucketName: undefined as never })).toEqual(refused);
  expect(aws.requests()).toEqual([]);
});

test('a bucket in which a folder is still on its way is neither emptied nor deleted with its content', async () => {
  await put(['new/1', 'old/2']);
  session.work.register(halfMove);
  expect(await session.api.emptyBucket({ bucketName })).toMatchObject(refusalOfHalfMove);
  expect(await session.api.deleteBucket({ bucketName, forceEmpty: true })).toMatchObject(refusalOfHalfMove);
  expect(await left()).toEqual([['new/1', 'old/2'], [], []]);
});
