/*
 * Sends real S3 commands to a local server that answers only when a test tells it to, and checks
 * when the handler gives up. The server collects open responses in `waiting`, whose length also
 * tells how often a request was sent. Timers are mostly faked, so limits of minutes pass at once,
 * while the network traffic stays real.
 */
import { once } from 'node:events';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import {
  CopyObjectCommand,
  DeleteObjectsCommand,
  GetObjectCommand,
  PutObjectAnnotationCommand,
  PutObjectCommand,
  PutObjectTaggingCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { WatchfulRequestHandler } from './watchfulRequestHandler.ts';

const minute = 60_000;
const object = { Bucket: 'photos', Key: 'a' };
const reading = new GetObjectCommand(object);
const tagging = new PutObjectTaggingCommand({ ...object, Tagging: { TagSet: [] } });
/**
 * The payload sets the limit: 30 seconds plus 1,000,000 bytes / 5000 bytes per second = 200 gives
 * the 230 expected below.
 */
const annotating = new PutObjectAnnotationCommand({
  ...object,
  AnnotationName: 'note',
  AnnotationPayload: Buffer.alloc(1_000_000),
});
const deleting = new DeleteObjectsCommand({ Bucket: 'photos', Delete: { Objects: [{ Key: 'a' }] } });
const copying = new CopyObjectCommand({ ...object, CopySource: 'photos/b' });

let server: Server;
let client: S3Client;
/** The requests that came in and wait for their answers. */
let waiting: ServerResponse[];

beforeEach(async () => {
  waiting = [];
  server = createServer((_, response) => waiting.push(response)).listen(0, '127.0.0.1');
  await once(server, 'listening');
  client = createClient(new WatchfulRequestHandler());
  // Faked after the server listens, and limited to these two functions, so that the sockets keep
  // working as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
  client.destroy();
  // Unanswered requests hold their connections open, and `close` alone would wait for them.
  server.closeAllConnections();
  server.close();
});

const createClient = (requestHandler: WatchfulRequestHandler) =>
  new S3Client({
    endpoint: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    forcePathStyle: true,
    region: 'us-east-1',
    credentials: { accessKeyId: 'key', secretAccessKey: 'secret' },
    requestHandler,
  });

/** Sends a request and settles when the server has it. */
async function send(
  command: typeof reading | typeof tagging | typeof annotating | typeof deleting | typeof copying,
  options = {},
) {
  // Caught at once, so a failure becomes a value and no unhandled rejection. The promise is handed
  // back inside an object because an `async` function would otherwise wait for the answer itself.
  const outcome = client.send(command as typeof reading, options).catch((error: Error) => error);
  await once(server, 'request');
  return { outcome };
}

it.each([
  ['a read', reading, 30],
  ['a change of tags', tagging, 30],
  ['a long annotation, which a bad line sends for minutes,', annotating, 230],
  ['a deletion', deleting, 300],
])('gives up %s that nobody answers, once', async (_, command, seconds) => {
  const { outcome } = await send(command);
  let isOver = false;
  void outcome.then(() => {
    isOver = true;
  });
  // Stops one millisecond short of the limit to show that the handler does not give up early.
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
  expect(isOver).toBe(false);
  // Goes well past the limit, so that a second attempt by the SDK would have time to reach the
  // server and show up in `waiting`.
  await vi.advanceTimersByTimeAsync(minute);
  expect(await outcome).toMatchObject({
    message: `The server did not answer within ${seconds} seconds.`,
    Code: 'TimeoutError',
  });
  expect(waiting).toHaveLength(1);
});

it('waits for a copy, and for the rest of what has begun to come', async () => {
  // The order matters: `send` settles once the request has arrived, so the copy is `waiting[0]`
  // and the read `waiting[1]`.
  const copy = await send(copying);
  const read = await send(reading);
  waiting[1]!.writeHead(200, { 'content-length': 4 }).write('te');
  const { Body } = (await read.outcome) as { Body: { transformToString(): Promise<string> } };
  // An hour is far beyond the 30 seconds for a read, but that timer was cleared when the response
  // began. The copy has no such timer.
  await vi.advanceTimersByTimeAsync(60 * minute);
  waiting[1]!.end('xt');
  expect(await Body.transformToString()).toBe('text');
  waiting[0]!.end('<CopyObjectResult><ETag>"1"</ETag></CopyObjectResult>');
  expect(await copy.outcome).toMatchObject({ CopyObjectResult: { ETag: '"1"' } });
});

it('gives up a write, once, when nothing has moved on its connection for a while', async () => {
  // Faked timers stand still unless advanced, and here 300 ms have to pass for real.
  vi.useRealTimers();
  client = createClient(new WatchfulRequestHandler({ socketTimeout: 300 }));
  // Writing content has no limit for the answer, so `socketTimeout` ends it. The handler reads the
  // 300 ms from the library's message and reports them as 0.3 seconds.
  const write = client.send(new PutObjectCommand({ ...object, Body: 'text' }));
  await expect(write).rejects.toMatchObject({
    message: 'The server did not answer within 0.3 seconds.',
    Code: 'TimeoutError',
  });
  expect(waiting).toHaveLength(1);
});

it('lets a request be broken off', async () => {
  const caller = new AbortController();
  const { outcome } = await send(reading, { abortSignal: caller.signal });
  // The handler's own timer has not fired, so the caller's `AbortError` is passed on instead of a
  // timeout.
  caller.abort();
  expect(await outcome).toMatchObject({ name: 'AbortError' });
});
