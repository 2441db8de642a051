/*
 * Runs the real upload worker against a local AWS and checks three things: how each upload ends,
 * which requests reached the server, and what is left in the bucket and the journal. One server
 * and one worker serve all tests, while recorded requests, heard messages and the sign-in are
 * renewed before each. Journal rows and stored objects stay, so every test takes file names of its
 * own. Tests that interrupt a large upload first throttle the server and wait for one finished
 * part, so that the pause, cancel or new sign-in arrives midway.
 */
import { hash, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListPartsCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { TestWorker } from './testWorker.ts';

const bucketName = 'photos';
const MiB = 1024 ** 2;
/**
 * The local server is told of these at its start, so it accepts them as well as its own.
 */
const renewedKeys = { accessKeyId: 'AKIARENEWED', secretAccessKey: 'renewed' };
/**
 * Well above the 5 MiB that still go in one request. The tests expect five parts, which fits four
 * of 5 MiB and one of 2 MiB.
 */
const large = randomBytes(22 * MiB);
const folder = mkdtempSync(join(tmpdir(), 'upload-worker-'));

let aws: LocalAws;
let worker: TestWorker;

// The server has to be up before the worker is made, because the worker's environment comes from
// it.
beforeAll(async () => {
  aws = await startLocalAws({ accessKeys: [renewedKeys] });
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  worker = new TestWorker(aws.env);
});
// Some tests sign in as somebody else or with other keys, so each begins with a fresh sign-in.
// Messages to the worker keep their order, so it takes effect before the upload that the test
// starts.
beforeEach(() => {
  aws.reset();
  worker.heard.length = 0;
  worker.journalError = undefined;
  worker.signIn({ credentials: aws.credentials });
});
afterAll(async () => {
  await worker[Symbol.asyncDispose]();
  await aws.stop();
  rmSync(folder, { recursive: true });
});

let files = 0;
/** A file of its own for each test, and where it goes. */
function fileWith(content: string | Buffer, name = 'file.txt') {
  // The counter goes up first and both names share it: the third file has the key "3/file.txt" and
  // lies on disk as "3-file.txt", since the folder has no subfolders.
  const s3Key = `${++files}/${name}`;
  const filePath = join(folder, `${files}-${name}`);
  writeFileSync(filePath, content);
  return { bucketName, s3Key, filePath };
}

async function read(s3Key: string) {
  const object = await aws.client().send(new GetObjectCommand({ Bucket: bucketName, Key: s3Key }));
  return { object, content: Buffer.from(await object.Body!.transformToByteArray()) };
}

/**
 * This lists the whole bucket, not one file, so an upload left open by one test would show in a
 * later one. S3 omits the list when there is none, hence the empty default.
 */
async function openUploads() {
  const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: bucketName }));
  return Uploads.map(({ Key }) => Key);
}

const operations = () => aws.requests().map(({ operation }) => operation);

/** Waits until so many parts have been sent whole. */
const partsSent = (count: number) =>
  vi.waitFor(
    () => expect(aws.requests({ operation: 'UploadPart', status: 200 }).length).toBeGreaterThanOrEqual(count),
    { timeout: 20_000 },
  );

it.each([
  ['a small file', 'hello'],
  ['an empty one', ''],
  ['the largest that goes in one request', Buffer.alloc(5 * MiB, 'x')],
])('sends %s in one request', async (_, content) => {
  // The first request of a bucket shows the way for the next.
  for (const name of ['first.css', "ümlaut (2) +&=%20'!~.txt"]) {
    // The second name is full of characters that need escaping in a URL. Reading it back under the
    // same key shows that the worker and the SDK agree on the escaping.
    const file = fileWith(content, name);
    aws.reset();
    const result = await worker.upload(file, { ifNoneMatch: '*' });
    const { object, content: stored } = await read(file.s3Key);
    expect(stored.equals(Buffer.from(content))).toBe(true);
    expect(object.ContentType).toBe(name.endsWith('css') ? 'text/css' : 'text/plain');
    expect(object.Metadata).toEqual({
      'mirelo-source-sha256': hash('sha256', content),
      'mirelo-upload-token': expect.stringMatching(/^[\da-f-]{36}$/),
    });
    // The key and session number are taken out, so that the exact comparison covers the rest of
    // the message. Fields expected as undefined may also be absent.
    const { uploadKey: __, sessionId: ___, ...outcome } = result;
    expect(outcome).toEqual({
      type: 'complete',
      s3Key: file.s3Key,
      filePath: file.filePath,
      success: true,
      etag: object.ETag,
      checksumCRC32: expect.any(String),
      versionId: undefined,
      location: undefined,
    });
    // read() has just sent a GetObject, so this counts on the requests of aws.client() staying off
    // the list.
    expect(operations()).toEqual(['PutObject']);
  }
  // An upload in one request has nothing to resume, so the journal must not hear of it. The
  // messages of both rounds are still here, as aws.reset() leaves them alone.
  expect(worker.heard.filter(({ type }) => type === 'stateUpdate')).toEqual([]);
});

it('sends a large file in parts, which goes on after a pause with those that are missing', async () => {
  const file = fileWith(large);
  aws.throttle(20 * MiB);
  // With one part at a time, the parts on the server are an unbroken run from number 1, which the
  // comparison of part numbers below needs.
  const paused = worker.upload(file, { queueSize: 1 });
  await partsSent(1);
  worker.pause(file);
  expect(await paused).toMatchObject({ success: false, paused: true, error: 'Upload paused by user' });
  expect(worker.row(file)).toMatchObject({ status: 'paused', region: 'us-east-1', identity: 'me' });
  const upload = { Bucket: bucketName, Key: file.s3Key, UploadId: worker.row(file)!.uploadId };
  const { Parts = [] } = await aws.client().send(new ListPartsCommand(upload));

  // Forgets the requests of the first run, whose CreateMultipartUpload would otherwise hide
  // whether the second run opened a new upload.
  aws.reset();
  expect(await worker.upload(file)).toMatchObject({ success: true });
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  const there = Parts.map(({ PartNumber }) => String(PartNumber));
  const sent = aws.requests('UploadPart').map(({ query }) => query.partNumber);
  // If parts 1 and 2 were there, exactly 3, 4 and 5 must follow. A part sent twice or left out
  // makes the lists differ. Sorting as text is enough for single digits.
  expect([...there, ...sent.toSorted()]).toEqual(['1', '2', '3', '4', '5']);
  expect((await read(file.s3Key)).content.equals(large)).toBe(true);
  expect([await openUploads(), worker.row(file)]).toEqual([[], undefined]);
});

it.each([
  ['while it runs', () => {}],
  ['while it is being paused', (file: Parameters<TestWorker['pause']>[0]) => worker.pause(file)],
])('throws the parts away when an upload is canceled %s', async (_, before) => {
  const file = fileWith(large);
  aws.throttle(20 * MiB);
  const upload = worker.upload(file);
  await partsSent(1);
  before(file);
  // In the second case this follows the pause at once, and the result must still be a cancel: no
  // row is left to resume from.
  worker.cancel(file);
  expect(await upload).toMatchObject({
    success: false,
    manuallyCanceled: true,
    error: 'Upload canceled by user',
  });
  expect([await openUploads(), worker.row(file)]).toEqual([[], undefined]);
});

it('keeps the row of a canceled upload whose parts are still there', async () => {
  const file = fileWith(large);
  aws.throttle(20 * MiB);
  const upload = worker.upload(file);
  await partsSent(1);
  // Has to be in place before the cancel, which makes the worker ask S3 to drop the parts.
  aws.fault('AbortMultipartUpload', { status: 403, code: 'AccessDenied', message: 'No' });
  worker.cancel(file);
  expect(await upload).toMatchObject({
    manuallyCanceled: true,
    error: 'Upload canceled, but remote multipart cleanup will retry: No',
  });
  expect(worker.row(file)).toMatchObject({ status: 'cleanup-required', canceled: true, cleanupError: 'No' });

  // The next upload of the file starts from scratch.
  aws.reset();
  // The row kept above is handed over as resume state, yet all five parts are sent again. The
  // empty list of open uploads shows that the old parts are gone by then too.
  expect(await worker.upload(file)).toMatchObject({ success: true });
  expect([aws.requests('UploadPart').length, await openUploads(), worker.row(file)]).toEqual([
    5,
    [],
    undefined,
  ]);
});

it('leaves nothing behind that S3 has opened without an answer', async () => {
  const answered = fileWith(large);
  // S3 carries the request out but its reply is cut off, so the worker never learns the upload ID.
  // The repeated request opens a second upload, and the first must not stay behind.
  aws.fault('CreateMultipartUpload', { cutReplyAfter: 0, times: 1 });
  expect(await worker.upload(answered)).toMatchObject({ success: true });
  expect(await openUploads()).toEqual([]);

  // Now the reply neither comes nor fails, so both uploads hang with an ID that only S3 knows.
  aws.fault('CreateMultipartUpload', { cutReplyAfter: 0, freeze: true });
  const [paused, canceled] = [fileWith(large), fileWith(large)];
  const uploads = [paused, canceled].map((file) => worker.upload(file));
  await expect.poll(openUploads).toHaveLength(2);
  worker.pause(paused);
  // The default session number is that of the last upload started, which is why the one to cancel
  // comes second in the list.
  worker.cancel(canceled);
  expect(await Promise.all(uploads)).toMatchObject([{ paused: true }, { manuallyCanceled: true }]);
  // The paused upload may keep what S3 has opened, to go on with it later. The canceled one may
  // not.
  expect([await openUploads(), worker.row(canceled)]).toEqual([[paused.s3Key], undefined]);
  aws.reset();
  expect(await worker.upload(paused)).toMatchObject({ success: true });
  expect([await openUploads(), worker.row(paused)]).toEqual([[], undefined]);
});

it('starts nothing that was canceled before, and the next upload all the same', async () => {
  const file = fileWith('hello');
  // No upload has this number yet, so the worker remembers the cancel under the pair of session
  // and key. The counter of TestWorker stays far below 1000, so no other test meets it.
  worker.cancel(file, 1000);
  worker.pause(file);
  expect(await worker.upload(file, { sessionId: 1000 })).toMatchObject({ manuallyCanceled: true });
  expect(operations()).toEqual([]);
  // Same key but a number from the counter, so the remembered cancel does not match. The early
  // pause must not hold it up either.
  expect(await worker.upload(file)).toMatchObject({ success: true });
});

it('finds that a write has arrived whose answer did not', async () => {
  await worker.upload(fileWith('first'));
  // With "*" a plain repetition is refused, because the object from the first try already exists.
  // The worker has to recognise it as its own and report success.
  for (const ifNoneMatch of [undefined, '*'] as const) {
    const file = fileWith('hello');
    const stop = aws.fault('PutObject', { cutReplyAfter: 0, times: 1 });
    // The upload is awaited before read() runs, so the ETag compared is that of the object as it
    // was finally stored.
    expect(await worker.upload(file, { ifNoneMatch })).toMatchObject({
      success: true,
      etag: (await read(file.s3Key)).object.ETag,
    });
    stop();
  }
  const file = fileWith(large);
  aws.fault('CompleteMultipartUpload', { cutReplyAfter: 0, times: 1 });
  expect(await worker.upload(file, { ifNoneMatch: '*' })).toMatchObject({ success: true });
  // The lost reply to the joining of parts must not make the worker send the whole file anew.
  expect(aws.requests('CreateMultipartUpload').length).toBe(1);
});

it('counts as done what S3 had written when it was paused', async () => {
  const file = fileWith('hello');
  aws.fault('PutObject', { cutReplyAfter: 0, freeze: true });
  const upload = worker.upload(file);
  // read() throws until the object exists, so the pause is sent only after S3 has written it. The
  // reply stays frozen, and the worker has to find out by itself.
  await vi.waitFor(() => read(file.s3Key), 20_000);
  worker.pause(file);
  expect(await upload).toMatchObject({ success: true });
});

it.each([
  ['small', 'mine'],
  ['large', large],
])('overwrites nothing that came meanwhile with a %s file', async (_, content) => {
  const file = fileWith(content);
  const Body = 'theirs';
  const { ETag } = await aws
    .client()
    .send(new PutObjectCommand({ Bucket: bucketName, Key: file.s3Key, Body }));
  expect(await worker.upload(file, { ifNoneMatch: '*' })).toMatchObject({
    success: false,
    preconditionFailed: true,
    error: 'An object with this name has appeared on S3 meanwhile; nothing was overwritten.',
  });
  // The local AWS does not look at this condition when it joins parts.
  aws.fault({ headers: { 'if-match': '"old"' } }, { status: 412, code: 'PreconditionFailed' });
  expect(await worker.upload(file, { ifMatch: '"old"' })).toMatchObject({
    preconditionFailed: true,
    error: 'The object changed on S3 since it was opened (precondition failed); nothing was overwritten.',
  });
  expect((await read(file.s3Key)).content.toString()).toBe(Body);
  expect(await openUploads()).toEqual([]);
  // The refusal above applies only to the made-up ETag, so a condition with the true one passes
  // and the file replaces the other object.
  expect(await worker.upload(file, { ifMatch: ETag })).toMatchObject({ success: true });
});

it.each([
  ['small', 'hello'],
  ['large', large],
])('ends at once with the words of a server that refuses a %s file', async (_, content) => {
  const refusal = { status: 403, code: 'AccessDenied', message: 'You may only look' };
  // Covers the first write of either size: PutObject for the small file, CreateMultipartUpload for
  // the large one.
  aws.fault({ operation: /^(PutObject|CreateMultipartUpload)$/ }, refusal);
  expect(await worker.upload(fileWith(content))).toMatchObject({ success: false, error: refusal.message });
  // The answer to a small file that was sent directly is read by the SDK, which asks again.
  expect(aws.requests({ method: /PUT|POST/ }).length).toBeLessThanOrEqual(2);
});

it('follows a bucket to its Region', async () => {
  const Bucket = 'far-away';
  const LocationConstraint = 'eu-west-1';
  await aws
    .client({ region: LocationConstraint })
    .send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration: { LocationConstraint } }));
  const file = { ...fileWith('hello'), bucketName: Bucket };
  expect(await worker.upload(file)).toMatchObject({ success: true });
  // Only the second upload is looked at from here. Its task still names us-east-1, so an empty
  // list for that Region shows that the worker remembered the move.
  aws.reset();
  expect(await worker.upload({ ...fileWith('next'), bucketName: Bucket })).toMatchObject({ success: true });
  expect(aws.requests({ region: 'us-east-1' })).toEqual([]);
  // Messages were not cleared in between, so this covers both uploads: one redirect, with the key
  // of the first file.
  expect(worker.heard.filter(({ type }) => type === 'regionRedirect')).toEqual([
    {
      type: 'regionRedirect',
      uploadKey: `far-away::${file.s3Key}`,
      bucketName: Bucket,
      oldRegion: 'us-east-1',
      newRegion: 'eu-west-1',
    },
  ]);
});

it.each([
  ['none', { status: 400, code: 'AccessControlListNotSupported' }, large],
  ['no public one', { status: 403, code: 'AccessDenied' }, 'small'],
])('does without an ACL where a bucket takes %s', async (_, refusal, content) => {
  const file = fileWith(content);
  // Only requests that ask for public-read are refused, so the upload can succeed once it is
  // repeated without that header.
  aws.fault({ headers: { 'x-amz-acl': 'public-read' } }, refusal);
  expect(await worker.upload(file, { hasWebsiteHosting: true })).toMatchObject({ success: true });
  expect(await openUploads()).toEqual([]);
});

it('sends nothing in parts that the journal does not know of', async () => {
  worker.journalError = 'The disk is full';
  expect(await worker.upload(fileWith(large))).toMatchObject({
    success: false,
    error: 'Could not persist multipart recovery state; the new multipart upload was aborted',
  });
  // The multipart upload is opened first, as its ID belongs in the journal. When the write is
  // refused it has to be aborted before any part goes out.
  expect([aws.requests('UploadPart'), await openUploads()]).toEqual([[], []]);
});

it('uses the keys of nobody else', async () => {
  // The sign-in stays the same, but AWS has told more of it.
  worker.tell({ type: 'editIdentity', identity: 'me, known to AWS' });
  // The task still says "me". Without CLI keys a sign-in keeps its earlier identities when it
  // gains one, so this upload still belongs to it.
  expect(await worker.upload(fileWith('hello'))).toMatchObject({ success: true });
  const file = fileWith(large);
  aws.throttle(20 * MiB);
  const upload = worker.upload(file);
  await partsSent(1);
  // Uploads that run keep their keys.
  const others = { accessKeyId: 'AKIAOTHER', secretAccessKey: 'other' };
  // Arrives while parts are being sent. The run holds on to the sign-in it began with, so the rest
  // still goes out under the first keys.
  worker.signIn({ credentials: others, editIdentity: 'other' });
  aws.throttle();
  expect(await upload).toMatchObject({ success: true });

  expect(await worker.upload(fileWith('hello'))).toMatchObject({
    paused: true,
    error: 'Upload paused: The credentials that started this upload are no longer available',
  });
  expect(aws.requests({ accessKeyId: 'AKIAOTHER' })).toEqual([]);
});

it('pauses what a sign-in that has expired was doing, so that it goes on after the next', async () => {
  const file = fileWith(large);
  aws.throttle(20 * MiB);
  const upload = worker.upload(file);
  await partsSent(1);
  aws.fault({ service: 's3' }, { status: 400, code: 'ExpiredToken' });
  // Signs out by sending null credentials, so no newer keys are there to take over when the old
  // ones are refused.
  worker.signIn({ editIdentity: null });
  expect(await upload).toMatchObject({
    paused: true,
    error: 'Upload paused: The sign-in has expired. The upload goes on after the next one.',
  });
  // A pause by the user writes "paused". Here the row stays "uploading", and the parts stay in the
  // bucket. No later test expects the bucket to be free of open uploads.
  expect(worker.row(file)).toMatchObject({ status: 'uploading' });
});

it('goes on with renewed keys when the old ones expire', async () => {
  const file = fileWith(large);
  aws.throttle(20 * MiB);
  const upload = worker.upload(file);
  await partsSent(1);
  // Same identity, new keys, and sent before the old ones are refused, so the run has something to
  // change to.
  worker.signIn({ credentials: renewedKeys });
  const { accessKeyId } = aws.credentials;
  // Limited to the old key ID. Requests signed with the renewed keys get through, and the single
  // CreateMultipartUpload below shows that the same upload went on.
  aws.fault({ service: 's3', accessKeyId }, { status: 400, code: 'ExpiredToken' });
  aws.throttle();
  expect(await upload).toMatchObject({ success: true });
  expect((await read(file.s3Key)).content.equals(large)).toBe(true);
  expect(aws.requests('CreateMultipartUpload')).toHaveLength(1);
});

it('waits for the network, and can be stopped meanwhile', async () => {
  // Names under .invalid are reserved and never resolve, so this behaves like a machine without a
  // network.
  const endpoint = 'http://nowhere.invalid';
  worker.signIn({ credentials: aws.credentials, endpointConfig: { endpoint, forcePathStyle: true } });
  const file = fileWith('hello');
  const upload = worker.upload(file);
  const waiting = { type: 'progress', statusMessage: 'Waiting for the network…' };
  await expect.poll(() => worker.heard).toContainEqual(expect.objectContaining(waiting));
  worker.pause(file);
  expect(await upload).toMatchObject({ paused: true });
});

it('refuses to save for somebody else what was edited in place', async () => {
  const file = fileWith('hello');
  expect(await worker.upload(file, { editInPlace: { sessionId: 'edit', identity: 'other' } })).toMatchObject({
    success: false,
    identityChanged: true,
  });
  // The identity is compared before anything is sent, so the server has seen no request at all.
  expect(operations()).toEqual([]);
});

it('says that a file is missing, and that one was changed during its upload', async () => {
  expect(await worker.upload({ ...fileWith(''), filePath: join(folder, 'missing') })).toMatchObject({
    success: false,
    error: expect.stringMatching(/^File not found or inaccessible: /),
  });
  const file = fileWith('hello');
  // Holds the reply back long enough for the file to be rewritten while the request is under way.
  aws.fault('PutObject', { delay: 500 });
  const upload = worker.upload(file);
  await expect.poll(operations).toContain('PutObject');
  // Eleven bytes instead of five, so the change shows in the size even where the modification time
  // is too coarse to tell.
  writeFileSync(file.filePath, 'other words');
  expect(await upload).toMatchObject({
    success: true,
    error: 'Warning: file was modified during upload (size or mtime changed)',
  });
});
