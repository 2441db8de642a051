/*
 * Reads and changes the metadata of one object on a server started for the tests. Before each test
 * the object is stored anew with many headers set, and `before` keeps what the session reads of
 * it. The tests of a change compare a later read with `before`, or check that no write was sent.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { MetadataChange, ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

/**
 * The space, slash, plus, hash and accented letter each need care in a URL, and a change has to
 * name the key correctly when it reads and when it rewrites.
 */
const page = { bucketName: 'site', key: 'a b/c+d#é.html' };
let session: TestBucketSettings;
let before: ObjectMetadata;

const aws = await startAwsForTests();
beforeAll(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'site' }));
});
beforeEach(async () => {
  // A header left out here could get lost in a change without any test noticing.
  await aws.client().send(
    new PutObjectCommand({
      Bucket: 'site',
      Key: page.key,
      Body: 'text',
      ChecksumAlgorithm: 'SHA256',
      ContentType: 'text/x',
      ContentDisposition: 'inline',
      ContentEncoding: 'gzip',
      ContentLanguage: 'de',
      CacheControl: 'no-cache',
      Expires: new Date('2030-01-02T03:04:05Z'),
      StorageClass: 'STANDARD_IA',
      ServerSideEncryption: 'aws:kms',
      SSEKMSKeyId: 'alias/site',
      Metadata: { by: 'Ada', for: 'Max' },
    }),
  );
  session = new TestBucketSettings(aws.credentials);
  before = await read();
  // Vitest runs a function returned from `beforeEach` after the test.
  return () => session[Symbol.dispose]();
});

/**
 * Throws on a failed reply, so that a test stops with the server's error and not with a puzzling
 * comparison.
 */
const read = async () => {
  const reply = await session.api.getObjectMetadata(page);
  if (!reply.success) throw new Error(reply.error);
  return reply.metadata;
};

test('tells all that S3 knows of an object', () => {
  // The length is the four bytes of "text". The time ends in .000 because HTTP dates have whole
  // seconds.
  expect(before).toEqual({
    contentType: 'text/x',
    contentDisposition: 'inline',
    contentEncoding: 'gzip',
    contentLanguage: 'de',
    cacheControl: 'no-cache',
    expires: '2030-01-02T03:04:05.000Z',
    storageClass: 'STANDARD_IA',
    serverSideEncryption: 'aws:kms',
    sseKmsKeyId: expect.stringContaining('alias/site'),
    eTag: expect.stringMatching(/^".+"$/),
    lastModified: expect.stringMatching(/^\d{4}-.*\.000Z$/),
    contentLength: 4,
    userMetadata: { by: 'Ada', for: 'Max' },
    checksumAlgorithm: 'SHA256',
    checksumValue: 'mC2ePrmW9VnmM/TRlN7zdh2Qn1o7ZH0ahR/q1nwyydE=',
  });
});

// Each row has a change and what it makes different. An empty text removes a header, while null
// leaves it alone; empty user metadata removes the old entries; and names come back in small
// letters, `By` as `by`.
test.each<[MetadataChange, Partial<ObjectMetadata>]>([
  [{ contentType: 'text/html' }, { contentType: 'text/html' }],
  [
    { cacheControl: '', userMetadata: {} },
    { cacheControl: undefined, userMetadata: {} },
  ],
  [{ userMetadata: { By: 'Eve', city: 'Köln' } }, { userMetadata: { by: 'Eve', city: 'Köln' } }],
  [{ contentLanguage: null as never }, {}],
])('a change of %o leaves the rest as it is', async (metadata, changed) => {
  // Both expectations hold here, so they must not get in the way of the change.
  const seen = { expectedETag: before.eTag, expectedLastModified: before.lastModified };
  expect(await session.api.updateObjectMetadata({ ...page, metadata, ...seen })).toEqual({
    success: true,
    note: 'In versioned buckets, updating metadata creates a new object version.',
  });
  // `before` brings along the ETag, checksum, storage class and encryption, so the rewrite has to
  // keep these as well.
  expect(await read()).toEqual({ ...before, lastModified: expect.any(String), ...changed });
});

// The first four changes are malformed. The last two are empty but valid, and fail because the
// object is not the one the window has seen.
test.each<[string, unknown, object]>([
  ['ValidationError', undefined, {}],
  ['ValidationError', { contentType: 1 }, {}],
  ['ValidationError', { userMetadata: ['a'] }, {}],
  ['ValidationError', { userMetadata: { a: null } }, {}],
  ['PreconditionFailed', {}, { expectedETag: '"other"' }],
  ['PreconditionFailed', {}, { expectedLastModified: '2026-01-02T03:04:05.000Z' }],
])('answers %s to a change of %o, and writes nothing', async (code, metadata, more) => {
  expect(
    await session.api.updateObjectMetadata({ ...page, ...more, metadata: metadata as MetadataChange }),
  ).toMatchObject({ success: false, code });
  // The upload in `beforeEach` is not in this list, which holds what the session sent.
  expect(aws.requests({ method: 'PUT' })).toEqual([]);
});

test('does without the checksum where the user may not know it', async () => {
  // Hits just the requests that ask for checksums, so the read succeeds by asking again without
  // them.
  aws.fault({ headers: { 'x-amz-checksum-mode': 'ENABLED' } }, { status: 403, code: 'AccessDenied' });
  expect(await read()).toMatchObject({ contentType: 'text/x' });
  // Now the second attempt is refused as well, and the user has to get that error.
  aws.fault('HeadObject', { status: 403, code: 'AccessDenied' });
  expect(await session.api.getObjectMetadata(page)).toMatchObject({ success: false, code: 'AccessDenied' });
});
