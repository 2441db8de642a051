/*
 * Runs previews against a test S3 server, from plain texts to compressed, oversized, missing and
 * stalled objects. The tests share one bucket and mostly one session, and they depend on their
 * order: the object "text" that the first table stores is read again by the tests on permissions
 * and secrets.
 */
import { brotliCompressSync, gzipSync } from 'node:zlib';
import { CreateBucketCommand, PutObjectCommand, type PutObjectCommandInput } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestObjects } from '../testObjects.ts';

/**
 * Equal to the limit in previewObject.ts, so that the tests can go exactly up to it and one byte
 * past it.
 */
const limit = 10 * 1024 ** 2;
let session: TestObjects;
const aws = await startAwsForTests();
beforeAll(async () => {
  session = new TestObjects(aws.credentials);
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
// The session serves several tests, so it is disposed of here and not by a using declaration.
afterAll(() => session[Symbol.dispose]());

const preview = (key: string) => session.api.previewObject({ bucketName: 'photos', key });

// The size is counted in bytes: "héllo" has 5 letters but 6 bytes, which make the 8 base64
// characters expected here.
test.each([
  ['text', { Body: 'héllo', ContentType: 'text/plain; charset=utf-8' }, 'data:text/plain;base64,aMOpbGxv'],
  ['nothing', { Body: '', ContentType: 'text/plain' }, undefined],
  ['an archived text', { Body: 'old', ContentType: 'text/plain', StorageClass: 'GLACIER' }, undefined],
  ['a file of no shown kind', { Body: '%PDF', ContentType: 'application/pdf' }, undefined],
] satisfies [string, Partial<PutObjectCommandInput>, string | undefined][])(
  'shows %s',
  async (Key, object, previewData) => {
    const { ETag } = await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, ...object }));
    // toEqual takes an undefined charset as absent. Where no previewData is expected the spread
    // adds nothing, so a preview that came anyway would fail the test.
    expect(await preview(Key)).toEqual({
      success: true,
      metadata: {
        size: Buffer.byteLength(object.Body),
        mime: object.ContentType.split(';')[0],
        charset: object.ContentType.split('charset=')[1],
        etag: ETag,
        lastModified: expect.stringMatching(/^\d{4}-.*Z$/),
        isArchived: 'StorageClass' in object,
      },
      ...(previewData && { previewData }),
    });
  },
);

test('shows a compressed text as browsers do, unless a huge one comes out of it', async () => {
  // No ContentType is given, so the ending .css has to make these objects texts.
  const put = (Key: string, Body: string | Buffer, ContentEncoding: string) =>
    aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body, ContentEncoding }));
  await put('a.css', gzipSync('a{}'), 'gzip');
  await put('b.css', brotliCompressSync('b{}'), 'br');
  // Marked as gzip but stored plain: unpacking fails, and the stored bytes are shown as they are.
  await put('plain.css', 'c{}', 'gzip');
  // Zeros pack to a few kilobytes, so the stored size passes the first check and only unpacking
  // finds the one byte too many.
  await put('bomb.css', gzipSync(Buffer.alloc(limit + 1)), 'gzip');
  const shown = await Promise.all(['a.css', 'b.css', 'plain.css', 'bomb.css'].map(preview));
  expect(
    shown.map((reply) => ('previewData' in reply ? atob(reply.previewData!.split(',')[1]!) : reply)),
  ).toEqual(['a{}', 'b{}', 'c{}', { success: true, metadata: expect.anything() }]);
});

test('shows a picture up to 10 MiB', async () => {
  for (const size of [limit, limit + 1]) {
    const picture = { Bucket: 'photos', Key: 'big.png', Body: Buffer.alloc(size) };
    await aws.client().send(new PutObjectCommand(picture));
    const shown = await preview('big.png');
    const length = 'previewData' in shown ? shown.previewData?.length : 0;
    // Base64 takes 4 characters for every 3 bytes begun: 10,485,760 bytes make 13,981,016, and the
    // prefix adds 22.
    const whole = 'data:image/png;base64,'.length + 4 * Math.ceil(size / 3);
    expect([shown.success, length]).toEqual([true, size === limit ? whole : 0]);
  }
});

test('gives the content as a Blob when asked to', async () => {
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'a.png', Body: 'PNG' }));
  const shown = await session.api.previewObject({ bucketName: 'photos', key: 'a.png', asBlob: true });
  expect(shown).toEqual({ success: true, metadata: expect.anything(), previewBlob: expect.any(Blob) });
  const { previewBlob } = shown as { previewBlob: Blob };
  expect([previewBlob.type, await previewBlob.text()]).toEqual(['image/png', 'PNG']);
});

test('says why it shows nothing', async () => {
  // An empty key is refused before any request is sent.
  expect(await preview('')).toEqual({ success: false, error: 'bucketName & key required.' });
  expect(await preview('missing')).toEqual({
    success: false,
    code: 'NotFound',
    error:
      'Unable to preview object: NotFound — There is no such object. It may have been deleted or renamed.',
  });
  // The object exists, so the failure comes from this injected status alone.
  aws.fault('HeadObject', { status: 403 });
  expect(await preview('text')).toMatchObject({
    code: 'AccessDenied',
    error: expect.stringContaining('Check s3:GetObject'),
  });
});

// A reply to HEAD has no body, so a wrong secret and a missing permission both arrive as a bare
// 403. The preview must still tell them apart.
test('a mistyped secret is no missing permission, on a compatible server', async () => {
  const keys = { ...aws.credentials, secretAccessKey: 'mistyped' };
  using other = new TestObjects(keys, aws.endpoint);
  expect(await other.api.previewObject({ bucketName: 'photos', key: 'text' })).toMatchObject({
    success: false,
    code: 'SignatureDoesNotMatch',
  });
});

test('holds up no sign-out when the rest of the content never comes', async () => {
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'a.png', Body: Buffer.alloc(1e6) }));
  // This test signs its session out, so it must not use the shared one.
  using other = new TestObjects(aws.credentials);
  aws.fault('GetObject', { cutReplyAfter: 1000, freeze: true });
  // Not awaited yet: the reply stops after 1,000 of 1,000,000 bytes, and the preview would wait
  // for the rest.
  const shown = other.api.previewObject({ bucketName: 'photos', key: 'a.png' });
  // Signing out before the reply has begun would not test a body that is still being read.
  await expect.poll(() => aws.requests({ operation: 'GetObject', status: 200 }).length).toBeGreaterThan(0);
  expect(await other.logOut()).toMatchObject({ success: true });
  // The pending preview has to end as a failed reply, not hang or throw.
  expect(await shown).toMatchObject({ success: false });
});
