/*
 * Tests listing, inspecting and aborting unfinished multipart uploads through TestBucketSettings
 * against an AWS started for the tests. Uploads are begun with a plain SDK client in the bucket
 * photos, then found and ended through the session. Two further bucket names get fixed answers,
 * for cases that real uploads would not produce here.
 */
import {
  CreateMultipartUploadCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photos = { bucketName: 'photos' };
const nameless = '<ID>7f3a</ID><DisplayName></DisplayName>';
let session: TestBucketSettings;

const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    {
      match: { operation: 'ListMultipartUploads', bucket: 'others' },
      // This upload has only a key and an initiator, so it also shows that the other fields may be
      // missing.
      reply: () =>
        new Response(
          `<ListMultipartUploadsResult><Bucket>others</Bucket><Upload><Key>a</Key><Initiator>${nameless}</Initiator></Upload></ListMultipartUploadsResult>`,
        ),
    },
    {
      match: { operation: 'ListMultipartUploads', bucket: 'web-page' },
      // A page of HTML with a good status, such as a sign-in page in the network might send in
      // place of S3.
      reply: () => new Response('<html><body><p>Sign in</p></body></html>'),
    },
  ],
});
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * Gives back the bucket, key and upload ID in the shape the session's requests take, so a test can
 * spread it into them.
 */
const begin = async (Key: string) => {
  const upload = { Bucket: 'photos', Key };
  const { UploadId } = await aws.client().send(new CreateMultipartUploadCommand(upload));
  return { ...photos, key: Key, uploadId: UploadId! };
};

test('unfinished uploads are found page by page under their exact keys, and ended', async () => {
  // These keys hold characters that are easily spoilt in a URL or in XML: percent, plus, blank,
  // line breaks and a letter outside ASCII. They stand in the order in which S3 lists them, as the
  // comparison below expects.
  const keys = ['100%/a+b c', '100%/line\r\nbreak', '100%/ü'];
  for (const key of keys) await begin(key);
  // Lies outside the prefix, so it must not turn up in the pages and must still be there after the
  // others are aborted.
  await begin('other');
  const list = async (markers: { keyMarker?: string; uploadIdMarker?: string } = {}) => {
    const page = await session.api.listMultipartUploads({
      ...photos,
      prefix: '100%/',
      maxUploads: 2,
      ...markers,
    });
    // Fails the test with the real message, and lets TypeScript know that the page has uploads and
    // markers.
    if (!page.success) throw new Error(page.error);
    return page;
  };
  const first = await list();
  // Both markers go back together, as one key may have several uploads. Three matching uploads in
  // pages of two leave one for this page.
  const second = await list({ keyMarker: first.nextKeyMarker!, uploadIdMarker: first.nextUploadIdMarker! });
  expect([first.isTruncated, second.isTruncated]).toEqual([true, false]);
  const found = [...first.uploads, ...second.uploads];
  expect(found.map(({ key }) => key)).toEqual(keys);
  expect(found[0]).toEqual({
    key: keys[0],
    uploadId: expect.any(String),
    initiator: expect.stringMatching(/^user1-/),
    owner: 'webfile',
    storageClass: 'STANDARD',
    initiated: expect.stringMatching(/^20.+Z$/),
  });
  for (const { key = '', uploadId = '' } of found) {
    expect(await session.api.abortMultipartUpload({ ...photos, key, uploadId })).toEqual({ success: true });
  }
  expect(await session.api.listMultipartUploads({ ...photos, prefix: '' })).toMatchObject({
    uploads: [{ key: 'other' }],
    isTruncated: false,
  });
  // No maxUploads was given in the last request, so the default of 100 was sent.
  expect(aws.requests('ListMultipartUploads').at(-1)!.query).toMatchObject({ 'max-uploads': '100' });
  expect(aws.requests('ListMultipartUploads').at(-1)!.query).not.toHaveProperty('prefix');
});

test('who began an upload is named by id where there is no name', async () => {
  expect(await session.api.listMultipartUploads({ bucketName: 'others' })).toMatchObject({
    uploads: [{ key: 'a', initiator: '7f3a' }],
  });
});

test('a web page is not taken for a bucket without uploads', async () => {
  // Without uploads in the answer, the page could pass for an empty list. It has to come back as a
  // failure instead.
  expect(await session.api.listMultipartUploads({ bucketName: 'web-page' })).toMatchObject({
    success: false,
    code: 'InvalidResponse',
  });
});

test('the parts of an upload are listed in pages', async () => {
  const upload = await begin('film');
  // Part 1 has one byte, part 2 two and part 3 three, so size can be checked against the part
  // number below.
  for (const PartNumber of [1, 2, 3]) {
    await aws.client().send(
      new UploadPartCommand({
        Bucket: 'photos',
        Key: 'film',
        UploadId: upload.uploadId,
        PartNumber,
        Body: 'x'.repeat(PartNumber),
      }),
    );
  }
  const first = await session.api.listUploadParts({ ...upload, maxParts: 2 });
  expect(first).toEqual({
    success: true,
    parts: [1, 2].map((partNumber) => ({
      partNumber,
      size: partNumber,
      eTag: expect.stringMatching(/^".+"$/),
      lastModified: expect.stringMatching(/^\d{4}-.*\.\d{3}Z$/),
    })),
    nextPartNumberMarker: '2',
    isTruncated: true,
  });
  // The marker is the last part already seen, so the page after '2' begins with part 3.
  expect(await session.api.listUploadParts({ ...upload, partNumberMarker: '2' })).toMatchObject({
    parts: [{ partNumber: 3 }],
    isTruncated: false,
  });
});

test('an upload that is not named ends nothing, least of all the object of its key', async () => {
  // An object with the same key is put there on purpose. In S3, aborting an upload and deleting an
  // object are both a DELETE on the key and differ by the upload ID in the query, so a lost ID
  // could cost the object.
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'film', Body: 'precious' }));
  const { api } = session;
  // The cast passes an undefined ID that the types forbid but the window could still send.
  for (const uploadId of ['', undefined as never]) {
    const refused = { success: false, code: 'InvalidParameter', error: 'key and uploadId are required.' };
    expect(await api.abortMultipartUpload({ ...photos, key: 'film', uploadId })).toEqual(refused);
    expect(await api.listUploadParts({ ...photos, key: 'film', uploadId })).toEqual(refused);
  }
  // A named but unknown upload does reach AWS, and its own code comes back.
  expect(await api.abortMultipartUpload({ ...photos, key: 'film', uploadId: 'over' })).toMatchObject({
    code: 'NoSuchUpload',
  });
  // The proof of the test: after all refused and failed attempts the object is still there.
  const { Contents } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }));
  expect(Contents).toMatchObject([{ Key: 'film' }]);
});
