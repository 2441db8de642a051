/*
 * Tests the annotation requests of `session.api` against a test AWS that the file shares, with a
 * fresh object body and a fresh session before each test. `putObject`, `putAnnotation` and
 * `annotations` go round the session with a plain S3 client, to prepare a state or to see what is
 * really stored. Faults cut off requests or replies, or let something happen meanwhile, so that
 * uncertain outcomes can be tested too.
 */
import {
  ListObjectAnnotationsCommand,
  PutBucketVersioningCommand,
  PutObjectAnnotationCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { Answer } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

/**
 * The key is full of characters that break careless encoding. Its `%2F` is literal text and must
 * not turn into a slash.
 */
const object = { bucketName: 'photos', key: 'a b/ü+?&%2F#.txt\n' };
const address = { Bucket: object.bucketName, Key: object.key };
/**
 * Also handed to the reading requests, which get along with the fields that only a change needs.
 */
const note = { ...object, name: 'note', payload: 'text', confirm: true };
const MiB = 1024 ** 2;
/** An object whose annotations never come to an end. */
const endless: Answer = {
  match: { operation: 'ListObjectAnnotations', key: 'endless' },
  // Each page brings the same token and no entries, so following the tokens blindly would go on
  // forever.
  reply: () => new Response('<Result><NextContinuationToken>1</NextContinuationToken></Result>'),
};
/** Too large to wait in buffers on the way. */
const large: Answer = {
  match: { operation: 'GetObjectAnnotation', query: { annotationName: 'large' } },
  // Sixteen times the limit of 1 MiB, with the length announced in the header, so it can be
  // refused before the body is read.
  reply: () => new Response(Buffer.alloc(16 * MiB), { headers: { 'content-length': String(16 * MiB) } }),
};
let session: TestBucketSettings;

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' }, answers: [endless, large] });
beforeEach(async () => {
  await putObject('first');
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const putObject = (Body: string) => aws.client().send(new PutObjectCommand({ ...address, Body }));
/** Without the limits of this program. */
const putAnnotation = (AnnotationName: string, AnnotationPayload: Uint8Array) =>
  aws.client().send(new PutObjectAnnotationCommand({ ...address, AnnotationName, AnnotationPayload }));
/** What S3 has, by name. */
const annotations = async () => {
  // Reads a single page, which is enough for the tests that use it: they expect one annotation at
  // most.
  const { Annotations = [] } = await aws.client().send(new ListObjectAnnotationsCommand(address));
  return Annotations.map(({ AnnotationName }) => AnnotationName);
};

test('writes, lists, reads and deletes the annotations of an object', async () => {
  // The tag of the current object, so the condition on it holds for the write and for the deletion
  // below.
  const { ETag: objectETag } = await putObject('first');
  // The mark at the beginning belongs to the text.
  const payload = '\ufeff{"by": "Ada ü 🦊"}\r\n';
  // The size counts bytes: this payload has 26 of them, though its string length is 21. The name
  // mixes markup, a no-break space and quotes to pass through both XML and the URL.
  const written = { name: 'a <b>&\u00a0"ü" 007', size: Buffer.byteLength(payload), eTag: expect.any(String) };
  const { name } = written;
  const request = { ...object, name, payload, objectETag, confirm: true };
  expect(await session.api.objectAnnotationsPut(request)).toEqual({ success: true, ...written });
  expect(await session.api.objectAnnotationsList(object)).toEqual({
    success: true,
    annotations: [{ ...written, lastModified: expect.stringMatching(/Z$/), checksumAlgorithms: ['CRC32'] }],
    truncated: false,
  });
  expect(await session.api.objectAnnotationsGet({ ...object, name })).toEqual({
    success: true,
    ...written,
    payload,
    lastModified: expect.stringMatching(/Z$/),
  });
  expect(await session.api.objectAnnotationsDelete(request)).toEqual({ success: true });
  expect(await annotations()).toEqual([]);
});

test('keeps to the version that is asked for', async () => {
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration }));
  const { VersionId: versionId = '' } = await putObject('old');
  // Makes `old` a former version, which only its version ID can still reach.
  await putObject('new');
  const objectVersionId = versionId;
  // The spaces around the version ID have to be trimmed off.
  const old = { ...note, versionId: ` ${versionId} ` };
  expect(await session.api.objectAnnotationsPut(old)).toMatchObject({ success: true, objectVersionId });
  expect(await session.api.objectAnnotationsGet(old)).toMatchObject({ payload: 'text', objectVersionId });
  expect(await session.api.objectAnnotationsList(old)).toMatchObject({ objectVersionId });
  // Without a version ID the current object is meant, and nothing was written to that one.
  expect(await session.api.objectAnnotationsGet(note)).toMatchObject({ code: 'NoSuchAnnotation' });
});

describe('a list', () => {
  // `name(3)` is `c03`; the padding keeps the alphabet and the numbers in the same order.
  const name = (number: number) => `c${String(number).padStart(2, '0')}`;

  test('has all pages, in the order of the alphabet', async () => {
    // By character code `B` and `D` would come before `a`, so this order shows that case does not
    // decide.
    const names = ['a', 'B', ...Array.from({ length: 20 }, (_, number) => name(number)), 'D'];
    // Written backwards, so the order in the answer cannot come from the order of writing.
    for (const each of names.toReversed()) await putAnnotation(each, Buffer.from('x'));
    const listed = await session.api.objectAnnotationsList(object);
    expect(listed).toMatchObject({ truncated: false, annotations: names.map((each) => ({ name: each })) });
    // The 23 annotations arrive in three pages.
    expect(aws.requests('ListObjectAnnotations')).toHaveLength(3);
    expect(await session.api.objectAnnotationsList({ ...object, prefix: 'a' })).toMatchObject({
      annotations: [{ name: 'a' }],
    });
  });

  test('fails when it leads in a circle', async () => {
    expect(await session.api.objectAnnotationsList({ ...object, key: 'endless' })).toEqual({
      success: false,
      code: 'Error',
      error: 'S3 returned a repeated annotation continuation token',
    });
  });

  test('asks for no further page once somebody else has signed in', async () => {
    // Enough annotations that a first page leaves some over and a second request would be due.
    for (let number = 0; number < 11; number++) await putAnnotation(name(number), Buffer.from('x'));
    const bob = { accessKeyId: 'AKIASOMEBODYELSE0000', secretAccessKey: 'other' };
    // Bob signs in while the first page is under way. The client for the next page is asked for
    // anew, and that is where the change is noticed.
    aws.fault('ListObjectAnnotations', { meanwhile: () => session.signIn(bob) });
    const listed = await session.api.objectAnnotationsList(object);
    expect(listed).toMatchObject({ success: false, code: 'ConnectionChanged' });
    expect(aws.requests('ListObjectAnnotations')).toHaveLength(1);
  });
});

test('changes nothing on an object that has taken the place of the one on screen', async () => {
  const { ETag: objectETag } = await putObject('first');
  // Another body gives the object another tag, so `objectETag` is out of date from here on.
  await putObject('second');
  await putAnnotation('old', Buffer.from('x'));
  const refused = {
    success: false,
    code: 'PreconditionFailed',
    error:
      'The object changed since it was loaded, so the annotation was not changed. Refresh the Inspector and try again. AWS: PreconditionFailed',
  };
  expect(await session.api.objectAnnotationsPut({ ...note, objectETag })).toEqual(refused);
  expect(await session.api.objectAnnotationsDelete({ ...note, name: 'old', objectETag })).toEqual(refused);
  expect(await annotations()).toEqual(['old']);
  // That there is no such annotation on the new object says nothing of the old one.
  aws.fault('DeleteObjectAnnotation', { cutRequestAfter: 0, times: 1 });
  expect(await session.api.objectAnnotationsDelete({ ...note, objectETag })).toEqual(refused);
});

describe('a change whose answer was lost', () => {
  // The SDK makes three attempts by default. After one lost reply a later attempt still gets
  // through; after three, only reading the annotation back can tell what happened.
  test.each([1, 3])('is no failure when that happens %i times', async (times) => {
    const lost = { cutReplyAfter: 0, times };
    aws.fault('PutObjectAnnotation', lost);
    expect(await session.api.objectAnnotationsPut(note)).toMatchObject({
      success: true,
      name: 'note',
      size: 4,
    });
    aws.fault('DeleteObjectAnnotation', lost);
    expect(await session.api.objectAnnotationsDelete(note)).toEqual({ success: true });
    expect(await annotations()).toEqual([]);
  });

  test('is one when nothing came of it', async () => {
    // Reading back finds an annotation with other text, which proves that the write was not done
    // and, as it still exists, that the deletion was not either.
    await putAnnotation('note', Buffer.from('older text'));
    for (const operation of ['PutObjectAnnotation', 'DeleteObjectAnnotation'])
      aws.fault(operation, { cutRequestAfter: 0 });
    const failed = { success: false, code: 'ECONNRESET', error: 'The connection to the server broke off.' };
    expect(await session.api.objectAnnotationsPut(note)).toEqual(failed);
    expect(await session.api.objectAnnotationsDelete(note)).toEqual(failed);
  });
});

test.each([
  ['that is no text', 'binary', 'NotText'],
  ['that is longer than any can be', 'large', 'PayloadTooLarge'],
])('shows nothing of an annotation %s', async (_, name, code) => {
  // The byte `0xff` never occurs in UTF-8, so the content is no text although its first byte is an
  // `a`.
  await putAnnotation('binary', Buffer.from([0x61, 0xff]));
  expect(await session.api.objectAnnotationsGet({ ...note, name })).toEqual({
    success: false,
    code,
    error: expect.any(String),
  });
  // The connection is not left waiting.
  await expect.poll(() => aws.requests('GetObjectAnnotation')[0]?.endedAt).toBeDefined();
});

test('sends nothing to compatible servers, which would replace the object', async () => {
  // Signs the same session in again, now with an endpoint, which makes it one for a compatible
  // server.
  session.signIn(aws.credentials, aws.endpoint);
  const refused = {
    success: false,
    code: 'UNSUPPORTED_ENDPOINT',
    error: 'S3 Annotations are an AWS S3 feature and are not available on S3-compatible endpoints.',
  };
  expect(await session.api.objectAnnotationsList(object)).toEqual(refused);
  // Even without confirmation the endpoint is the reason given, so it is checked first.
  expect(await session.api.objectAnnotationsPut({ ...note, confirm: false })).toEqual(refused);
  expect(aws.requests()).toEqual([]);
});

// Where the third value is undefined, the code that S3 sent is expected back. Only the 412
// replaces an unknown code, and `constructor` must not find a reason by accident.
test.each([
  [404, 'NoSuchAnnotation', undefined, 'This annotation no longer exists. Refresh the list. AWS: why'],
  [403, 'Forbidden', undefined, /^Access denied\. .* S3 GetObjectAnnotation API .* AWS: why$/],
  [412, 'Odd', 'PreconditionFailed', /^The object changed .* AWS: why$/],
  [400, 'constructor', undefined, 'why'],
])('says what S3 means by %i %s', async (status, code, shown = code, error) => {
  aws.fault('GetObjectAnnotation', { status, code, message: 'why' });
  expect(await session.api.objectAnnotationsGet(note)).toEqual({
    success: false,
    code: shown,
    error: typeof error === 'string' ? error : expect.stringMatching(error),
  });
});
