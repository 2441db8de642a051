/*
 * Sends a real file from a temporary folder to two servers started for this run, and judges each
 * upload by the requests they recorded, the objects they hold and the uploads left open. The
 * callbacks of upload() keep the state in a shared variable, so a second call in the same test
 * goes on where the first one ended. File, key and state are set anew before each test, and so the
 * tests must run one after another.
 */
import { createHash, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { open, rename, truncate, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  GetObjectCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  PutObjectCommand,
  S3Client,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import type { HttpResponse } from '@smithy/types';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { type BenchServer, startBenchServer } from '../../../../test/bench/s3Server.ts';
import { isPreconditionFailedError } from '../../errors/awsErrors.ts';
import {
  abortMultipartUpload,
  listAllMultipartParts,
  MultipartTransferController,
  type MultipartUploadOptions,
  type MultipartUploadState,
  maybeThrottle,
  uploadFileMultipart,
} from './index.ts';

const bucket = 'films';
/**
 * The smallest size that S3 takes for any part but the last.
 */
const partSize = 5 * 1024 * 1024;
/**
 * 15,729,640 bytes: three full parts and a fourth of 1000 bytes. Being random, no two parts are
 * alike, so parts in the wrong order would show.
 */
const content = randomBytes(3 * partSize + 1000);
const folder = mkdtempSync(join(tmpdir(), 'corvane-multipart-'));
const filePath = join(folder, 'film.mp4');
/** In seconds, so that it can be set back exactly: when it was last read, and written. */
const writtenAt = [1_700_000_000, 1_700_000_000] as const;

let aws: LocalAws;
let compatible: BenchServer;
/**
 * The order counts: tests pick the client for AWS by index 0 and the one for the compatible server
 * by index 1.
 */
let clients: S3Client[];
/** What the caller has kept. */
let kept: MultipartUploadState | undefined;
/**
 * New for each test, since objects and open uploads of earlier tests stay on the servers.
 */
let key = '';
let uploads = 0;

beforeAll(async () => {
  [aws, compatible] = await Promise.all([startLocalAws(), startBenchServer({ buckets: { [bucket]: {} } })]);
  await aws.client().send(new CreateBucketCommand({ Bucket: bucket }));
  const { endpoint, region, credentials } = aws;
  const client = new S3Client({ endpoint, region, credentials });
  clients = [client, compatible.client({ endpoint: compatible.endpoint })];
});

beforeEach(async () => {
  // Forgets the recorded requests, but not the bucket, which is created only once.
  aws.reset();
  compatible.reset();
  kept = undefined;
  key = `film-${++uploads}.mp4`;
  // Tests edit, cut and replace the file, so it is written again each time. The times must be set
  // after that, because writing changes them.
  await writeFile(filePath, content);
  await utimes(filePath, ...writtenAt);
});

afterAll(async () => {
  for (const client of clients) client.destroy();
  await Promise.all([aws.stop(), compatible.stop()]);
  rmSync(folder, { recursive: true });
});

/**
 * The kept state is read at the moment of the call. Options come last and win, even when
 * undefined: existingState: undefined begins a new upload although one is kept.
 */
function upload(options: Partial<MultipartUploadOptions> = {}) {
  return uploadFileMultipart({
    client: clients[0]!,
    bucket,
    key,
    filePath,
    partSize,
    queueSize: 2,
    controller: new MultipartTransferController(),
    persistBeginning: async () => {},
    persistState: async (state) => {
      kept = state;
    },
    // Tests take an undefined state as the sign that nothing is left to go on with.
    clearState: async () => {
      kept = undefined;
    },
    existingState: kept,
    ...options,
  });
}

/**
 * Attempts are counted, not parts: one that was sent twice is listed twice. Parts go side by side,
 * so their order means nothing and is sorted away. The sorting is by text, which holds for numbers
 * of one digit.
 */
const sentParts = (server: Pick<LocalAws, 'requests'> = aws) =>
  server
    .requests('UploadPart')
    .map(({ query }) => Number(query.partNumber))
    .sort();

/**
 * Rejects while there is no object, which one test uses to wait for it.
 */
async function stored(server: Pick<LocalAws, 'client'> = aws) {
  const object = await server.client().send(new GetObjectCommand({ Bucket: bucket, Key: key }));
  return Buffer.from(await object.Body!.transformToByteArray());
}

/**
 * Looks at the current key only, and gives an empty list when the server names no uploads.
 */
async function openUploads(server: Pick<LocalAws, 'client'> = aws) {
  const { Uploads = [] } = await server.client().send(new ListMultipartUploadsCommand({ Bucket: bucket }));
  return Uploads.filter((each) => each.Key === key).map(({ UploadId }) => UploadId);
}

/** Sends a part as an earlier run of the program would have. */
const sendPart = (server: Pick<LocalAws, 'client'>, number: number, Body: Buffer) =>
  server.client().send(
    new UploadPartCommand({
      Bucket: bucket,
      Key: key,
      UploadId: kept!.uploadId,
      PartNumber: number,
      Body,
    }),
  );

/** Starts an upload that is paused before any part goes. */
async function pauseAtOnce(options: Partial<MultipartUploadOptions> = {}) {
  // Afterwards the upload is open at the server and its state is kept. Callers rely on both, to
  // add parts of their own or to go on.
  const controller = new MultipartTransferController();
  const paused = upload({ ...options, controller, onState: () => controller.stop('pause') });
  await expect(paused).rejects.toThrow('Upload paused by user');
}

test.each([
  ['AWS', 0],
  ['a compatible server', 1],
])('goes on at %s with the parts that are there', async (_name, index) => {
  const client = clients[index]!;
  const server = [aws, compatible][index]!;
  const controller = new MultipartTransferController();
  // With one part at a time, more than one part's size can only be reached once part 1 is through
  // and part 2 is on its way. The pause therefore leaves exactly part 1 behind.
  const onProgress = (loaded: number) => loaded > partSize && controller.stop('pause');
  const paused = upload({ client, controller, queueSize: 1, onProgress });
  await expect(paused).rejects.toMatchObject({ name: 'MultipartStoppedError', mode: 'pause' });
  // Leaves a gap at part 2, so that going on by the mere number of parts would send the wrong
  // ones.
  await sendPart(server, 3, content.subarray(2 * partSize, 3 * partSize));
  // From here on, only the requests of the second run count.
  server.reset();
  // On a slow line, pieces of a part wait for their turn, and must not be written over meanwhile.
  aws.throttle(20 * 1024 * 1024);

  const progress: number[] = [];
  const { output, resumedParts } = await upload({ client, onProgress: (loaded) => progress.push(loaded) });
  expect(sentParts(server)).toEqual([2, 4]);
  // Parts 1 and 3 count as loaded from the start, so progress begins at 10,485,760 bytes and not
  // at 0.
  expect([resumedParts, progress[0], progress.at(-1)]).toEqual([2, 2 * partSize, content.length]);
  expect(server.requests('CreateMultipartUpload')).toEqual([]);
  expect((await stored(server)).equals(content)).toBe(true);
  const head = await server.client().send(new HeadObjectCommand({ Bucket: bucket, Key: key }));
  expect(head.ETag).toBe(output.ETag);
  expect(head.Metadata).toEqual({
    'mirelo-source-sha256': createHash('sha256').update(content).digest('hex'),
    'mirelo-upload-token': expect.stringMatching(/^[0-9a-f-]{36}$/),
  });
  expect(kept).toBeUndefined();
});

test('gives AWS the checksum of each part and no empty word of leave', async () => {
  await upload();
  for (const { headers } of aws.requests('UploadPart')) {
    // A CRC32 has four bytes, which make six base64 characters and two equals signs.
    expect(headers['x-amz-checksum-crc32']).toMatch(/^[\w+/]{6}==$/);
    expect(headers).not.toHaveProperty('expect');
  }
  expect(aws.requests('UploadPart')).toHaveLength(4);
});

test.each<[string, Partial<MultipartUploadOptions>]>([
  ['part size', { partSize: partSize + 1 }],
  ['path', { filePath: `${folder}/./film.mp4` }],
  ['key', { key: 'elsewhere.mp4' }],
  ['content', {}],
])('starts anew when the earlier upload had another %s', async (name, options) => {
  // Each row changes one thing between the two runs. The other path leads to the same file but is
  // written differently, and a part size one byte larger still makes four parts, the last of 997
  // bytes.
  await pauseAtOnce();
  const earlier = await openUploads();
  // Of the same length, so the size does not give the change away.
  const changed = randomBytes(content.length);
  if (name === 'content') await writeFile(filePath, changed);
  await upload(options);
  // The key is still the old one here, so this shows that the earlier upload is gone even when the
  // new one went elsewhere.
  expect(await openUploads()).toEqual([]);
  expect(aws.requests('AbortMultipartUpload').map(({ query }) => query.uploadId)).toEqual(earlier);
  expect(sentParts()).toEqual([1, 2, 3, 4]);
  key = options.key ?? key;
  expect((await stored()).equals(name === 'content' ? changed : content)).toBe(true);
});

// The earlier upload is of no more use then: it is aborted and its state cleared, though no new
// one begins.
test('refuses to start anew when it must not', async () => {
  await pauseAtOnce();
  await writeFile(filePath, randomBytes(content.length));
  const refused = upload({ restartOnSourceMismatch: false });
  await expect(refused).rejects.toThrow('The local file changed during upload');
  expect([kept, await openUploads()]).toEqual([undefined, []]);
});

// Part 2 is one byte short. The upload stops with an error, but neither aborts what is at the
// server nor forgets its state.
test('keeps an upload with a part that cannot be of this file', async () => {
  await pauseAtOnce();
  await sendPart(aws, 2, content.subarray(0, partSize - 1));
  await expect(upload()).rejects.toThrow('Existing multipart part 2 has an unexpected size');
  expect(await openUploads()).toEqual([kept?.uploadId]);
});

test('finds out that an earlier upload was completed', async () => {
  // Success has cleared the kept state, so the returned one is handed in, as if the program had
  // ended before clearing it.
  const { state } = await upload();
  aws.reset();
  const again = await upload({ existingState: state });
  expect(again).toMatchObject({ resumedParts: 4, output: { ETag: expect.stringContaining('-4') } });
  // All four parts count as resumed, and nothing is sent.
  expect(aws.requests({ method: 'PUT' })).toEqual([]);

  // This object is of somebody else's making.
  await upload({ existingState: { ...state, completionToken: 'another' } });
  // The second run sent no parts, so these are all from the third. With another token in the
  // state, the object at the key does not count as the upload's own.
  expect(sentParts()).toEqual([1, 2, 3, 4]);
});

test.each([
  ['is lost', { cutReplyAfter: 0, times: 1 }],
  ['never comes', { cutReplyAfter: 0, freeze: true }],
])('succeeds when the answer to the completion %s', async (_name, fault) => {
  aws.fault('CompleteMultipartUpload', fault);
  // The condition makes it harder: the object is already there, so completing once more would be
  // refused because of the upload's own work. The short standstill ends the wait for an answer
  // that never comes.
  const { output } = await upload({ longestStandstill: 500, condition: { ifNoneMatch: '*' } });
  expect(output.ETag).toMatch(/-4"$/);
  expect((await stored()).equals(content)).toBe(true);
});

test('knows its own object when that keeps another completion from replacing it', async () => {
  // The completion fails as behind a proxy that does not wait for the parts to be joined.
  aws.fault('CompleteMultipartUpload', { cutReplyAfter: 0, times: 3 });
  // As long as these last, the upload cannot see that its object is there. The refusal with 412
  // then looks like somebody else's object, until a later look finds its own token.
  aws.fault('HeadObject', { status: 404, times: 3 });
  aws.fault('CompleteMultipartUpload', { status: 412, code: 'PreconditionFailed' });
  const { output } = await upload({ condition: { ifNoneMatch: '*' } });
  expect(output.ETag).toMatch(/-4"$/);
});

/** A client of a server that confirms an upload, but does something else with it. */
function clientOfLiar(join: () => unknown): S3Client {
  const client = compatible.client({ endpoint: compatible.endpoint });
  client.middlewareStack.add(
    (next, { commandName }) =>
      async (args) => {
        // Other commands go on to the real server. The completion ends here, before a request is
        // even built, and what then lies at the key is up to join.
        if (commandName !== 'CompleteMultipartUploadCommand') return await next(args);
        await join();
        // Has the form of an ETag for an object of four parts.
        return { output: { $metadata: {}, ETag: '"1-4"' }, response: undefined };
      },
    { step: 'initialize' },
  );
  return client;
}

/**
 * Called with the content alone, it stores an object without metadata, as a server would that
 * drops it. The key is read only at the call, so the rows below get that of their own test.
 */
const put = (Body: Buffer, Metadata?: Record<string, string>) =>
  compatible.client().send(new PutObjectCommand({ Bucket: bucket, Key: key, Body, Metadata }));

// The last column tells whether any object lies at the key after the failure.
test.each([
  ['lost the parts', () => put(Buffer.alloc(0)), 'has 0 of 15,729,640 bytes', true],
  ['lost the object', () => {}, 'does not have the object', false],
  [
    'the object of somebody else',
    () => put(content, { 'mirelo-upload-token': 'other' }),
    'has another object of this name',
    true,
  ],
])('does not believe a server that has %s', async (_name, join, finding, isTaken) => {
  await expect(upload({ client: clientOfLiar(join), longestStandstill: 2000 })).rejects.toMatchObject({
    message: `The server confirmed the upload, but ${finding}. The file on this computer is unchanged.`,
    isTaken,
  });
  // Although it failed, there is nothing to go on with: the server has confirmed the completion.
  expect(kept).toBeUndefined();
});

// In the second row the timer is not waited for, so the confirmation comes some 300 ms before the
// object. A first look that finds nothing must not count as a loss.
test.each([
  ['keeps no metadata', () => put(content)],
  ['shows the object only after a while', () => void setTimeout(put, 300, content)],
])('believes a server that %s', async (_name, join) => {
  expect(await upload({ client: clientOfLiar(join) })).toMatchObject({ output: { ETag: '"1-4"' } });
});

test('believes a server whose proxy does not pass on how long an object is', async () => {
  const client = compatible.client({ endpoint: compatible.endpoint });
  client.middlewareStack.add(
    (next) => async (args) => {
      const result = await next(args);
      // At low priority this runs nearer to the network than the SDK's own reading of the answer,
      // which therefore never sees the length. An unknown length must not be taken for a wrong
      // one.
      delete (result.response as HttpResponse).headers['content-length'];
      return result;
    },
    { step: 'deserialize', priority: 'low' },
  );
  expect(await upload({ client, longestStandstill: 500 })).toMatchObject({
    output: { ETag: expect.stringContaining('-4') },
  });
});

test('succeeds when a cancel comes too late', async () => {
  aws.fault('CompleteMultipartUpload', { cutReplyAfter: 0, freeze: true });
  const controller = new MultipartTransferController();
  const completed = upload({ controller });
  // Waits until the server has joined the parts. Its answer is frozen, so the upload does not know
  // yet, and the cancel comes when there is nothing left to cancel.
  await expect.poll(() => stored().catch(() => undefined)).toBeDefined();
  controller.stop('cancel');
  expect((await completed).output.ETag).toMatch(/-4"$/);
});

test('overwrites nothing that came meanwhile', async () => {
  await pauseAtOnce({ condition: { ifNoneMatch: '*' } });
  await aws.client().send(new PutObjectCommand({ Bucket: bucket, Key: key, Body: 'somebody else' }));
  // This call names no condition, so it has to come from the kept state of the first run.
  await expect(upload()).rejects.toSatisfy(isPreconditionFailedError);
  // The server could have overlooked the condition.
  expect(aws.requests('CompleteMultipartUpload')).toEqual([]);
  expect(String(await stored())).toBe('somebody else');
  // The parts stay at the server, and the state still names their upload.
  expect(await openUploads()).toEqual([kept?.uploadId]);
});

test('leaves no upload behind that could not be noted down', async () => {
  // An upload whose name is not kept could never be resumed or removed later, so it must be
  // aborted at once.
  const persistState = () => Promise.reject(new Error('The disk is full'));
  await expect(upload({ persistState })).rejects.toMatchObject({
    name: 'MultipartStatePersistenceError',
    message: 'Could not persist multipart recovery state; the new multipart upload was aborted',
  });
  expect(await openUploads()).toEqual([]);
  // Now the abort is refused too. The error has to carry that second failure, since an upload does
  // stay behind.
  aws.fault('AbortMultipartUpload', { status: 403, code: 'AccessDenied' });
  await expect(upload({ persistState })).rejects.toMatchObject({
    message: 'Could not persist multipart recovery state or abort the untracked upload',
    cleanupError: { name: 'AccessDenied' },
  });
  // In neither case does a part go before the state is kept.
  expect(sentParts()).toEqual([]);
});

/** Writes into the file in place and sets its time back, as some programs do. */
async function edit(position: number) {
  await using file = await open(filePath, 'r+');
  // Random content may have any other byte there already.
  await file.write(Buffer.of(content[position]! ^ 1), 0, 1, position);
  // Size and time of writing are now as before. The time of the last change to the file's entry
  // cannot be set by a program, and still gives the edit away.
  await file.utimes(...writtenAt);
}

test.each([
  ['edited before its part goes', () => edit(2 * partSize + 5), 'UploadPart'],
  ['edited after its part has gone', () => edit(5), { operation: 'UploadPart', query: { partNumber: '4' } }],
  [
    'replaced by another',
    async () => {
      // Written beside the file and then moved over it: an open handle goes on reading the old
      // bytes, so only a look at the path shows the change.
      await writeFile(`${filePath}.new`, randomBytes(content.length));
      await rename(`${filePath}.new`, filePath);
    },
    'UploadPart',
  ],
  ['cut short', () => truncate(filePath, partSize + 1), 'UploadPart'],
] as const)('makes no object of a file that is %s', async (_name, change, match) => {
  // The change happens while a part is on its way. Byte 10,485,765 is in part 3, not yet read when
  // part 1 goes. Byte 5 is in part 1, already sent when part 4 goes, so only the check at the end
  // can notice it.
  aws.fault(match, { times: 1, meanwhile: change });
  const refused = upload({ queueSize: 1 });
  await expect(refused).rejects.toMatchObject({ name: 'MultipartSourceChangedError' });
  expect(aws.requests('CompleteMultipartUpload')).toEqual([]);
});

test('does not mind a file that was only touched, or a path that leads elsewhere by now', async () => {
  // The bytes are the same but the times are not, which costs one more reading of the file and no
  // failure.
  aws.fault('UploadPart', { times: 1, meanwhile: () => utimes(filePath, 1, 1) });
  await upload();
  expect((await stored()).equals(content)).toBe(true);

  // With an open file from the caller, the upload reads through the handle, and the new file at
  // the path plays no part.
  await using fileHandle = await open(filePath);
  await rename(filePath, `${filePath}.old`);
  await writeFile(filePath, 'another film');
  await upload({ fileHandle });
  expect((await stored()).equals(content)).toBe(true);
});

test('sends a part again after a passing failure', async () => {
  const part = (partNumber: string) => ({ operation: 'UploadPart', query: { partNumber } });
  // Each fault adds one attempt: part 1 goes twice, part 2 three times, part 3 twice and part 4
  // once. The frozen connection of part 3 fails only after the standstill of one second.
  aws.fault(part('1'), { times: 1, status: 503, code: 'SlowDown' });
  aws.fault(part('2'), { times: 2, cutRequestAfter: 1_000_000 });
  aws.fault(part('3'), { times: 1, cutRequestAfter: 1_000_000, freeze: true });
  await upload({ longestStandstill: 1000 });
  expect(sentParts()).toEqual([1, 1, 2, 2, 2, 3, 3, 4]);
  expect((await stored()).equals(content)).toBe(true);
});

test('begins no new part once one has failed for good', async () => {
  // The first request passes and the later ones are refused. With two at a time, the upload must
  // stop before it has asked for all four, and it stays open to be resumed.
  aws.fault('UploadPart', { after: 1, status: 403, code: 'AccessDenied' });
  await expect(upload()).rejects.toMatchObject({ name: 'AccessDenied' });
  expect(sentParts().length).toBeLessThan(4);
  expect(await openUploads()).toEqual([kept?.uploadId]);
});

test('ends at once when it is stopped, whatever it is at', async () => {
  const reading = new MultipartTransferController();
  const unread = upload({ controller: reading });
  // Comes before the first request, while the source is still being looked at.
  reading.stop('pause');
  await expect(unread).rejects.toMatchObject({ mode: 'pause' });
  expect(aws.requests()).toEqual([]);

  for (const operation of ['CreateMultipartUpload', 'UploadPart', 'CompleteMultipartUpload']) {
    const controller = new MultipartTransferController();
    const takeBack = aws.fault(operation, { cutRequestAfter: 0, freeze: true });
    // The turn before has left its state behind, and going on from that would skip the creation.
    const stopped = upload({ controller, existingState: undefined });
    await expect.poll(() => aws.requests(operation).length).toBeGreaterThan(0);
    controller.stop('pause');
    // The pause becomes a cancel, and the last pause changes nothing.
    controller.stop('cancel');
    controller.stop('pause');
    await expect(stopped).rejects.toMatchObject({ name: 'MultipartStoppedError', mode: 'cancel' });
    // Otherwise the next turn would hang at this operation and never reach its own.
    takeBack();
  }
  const client = clients[0]!;
  const address = { client, bucket, key, uploadId: kept!.uploadId };
  await abortMultipartUpload(address);
  // Aborting an upload that is already gone must not fail.
  await abortMultipartUpload(address);
  expect(await openUploads()).not.toContain(kept!.uploadId);
});

test('keeps to a limit of the speed', async () => {
  const startedAt = performance.now();
  // Each part gets a limit of its own: parts 1 and 2 share the first second, part 3 takes the
  // next. The bound lies a little under two seconds to allow for inexact timers.
  await upload({ transformBody: (body) => maybeThrottle(body, partSize) });
  // Two parts go one after the other, with one second for each.
  expect(performance.now() - startedAt).toBeGreaterThan(1900);
  expect((await stored()).equals(content)).toBe(true);
});

test('refuses a source that is not what the caller has seen', async () => {
  // No MD5 is two characters long, so this can match no file.
  await expect(upload({ expectedSourceMd5: 'ab' })).rejects.toThrow('The local file changed');
  await upload({ expectedSourceMd5: createHash('md5').update(content).digest('hex') });
  await expect(upload({ filePath: folder })).rejects.toThrow(
    `Upload source is not a regular file: ${folder}`,
  );
  await expect(upload({ partSize: partSize - 1 })).rejects.toThrow(
    'Multipart part size must be at least 5 MiB',
  );
  // An empty file has no parts, and an upload needs at least one.
  await writeFile(filePath, '');
  await expect(upload()).rejects.toThrow('Multipart upload would require 0 parts; S3 allows at most 10,000');
});

test('lists more parts than one answer holds', async () => {
  const client = compatible.client();
  const place = { Bucket: bucket, Key: key };
  const { UploadId } = await client.send(new CreateMultipartUploadCommand(place));
  // S3 lists at most 1000 parts in one answer, so the last one needs a second request. Parts of
  // one byte will do, since the upload is never completed.
  const numbers = Array.from({ length: 1001 }, (_, index) => index + 1);
  const parts = numbers.map((PartNumber) => ({ ...place, UploadId, PartNumber, Body: 'x' }));
  await Promise.all(parts.map((part) => client.send(new UploadPartCommand(part))));
  const listed = await listAllMultipartParts({ client, bucket, key, uploadId: UploadId! });
  expect(listed.map(({ PartNumber }) => PartNumber)).toEqual(numbers);
});
