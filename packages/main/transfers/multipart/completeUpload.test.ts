/*
 * Runs completeUpload against a local HTTP server whose answer to the completion request is
 * scripted by each test. Requests that look for the object get a 404, so the outcome depends on
 * that answer or on the time limit alone. The counters show how often the server was asked to
 * complete and how often the object was looked for.
 */
import { once } from 'node:events';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { S3Client } from '@aws-sdk/client-s3';
import { afterEach, expect, it } from 'vitest';
import { completeUpload } from './completeUpload.ts';
import { MultipartTransferController } from './transferController.ts';

/**
 * In milliseconds. With a patience of 100, a silent server is given up after about ten looks.
 */
const longestSilence = 1000;

let server: Server;
let client: S3Client;
let completions = 0;
/** How often the object was looked for. */
let looks = 0;
afterEach(() => {
  client.destroy();
  // A request that was never answered would otherwise keep its connection, and with it the server,
  // open.
  server.closeAllConnections();
  server.close();
});

/** Completes an upload at a server that joins its parts as the test says, and shows no object until then. */
async function complete(join: (response: ServerResponse) => unknown, size = 4) {
  completions = 0;
  looks = 0;
  server = createServer((request, response) => {
    if (request.method === 'HEAD') {
      looks += 1;
      // A missing object is no error to the look, which merely finds nothing and goes on waiting.
      return response.writeHead(404).end();
    }
    completions += 1;
    request.resume();
    return join(response);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  client = new S3Client({
    endpoint: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    forcePathStyle: true,
    region: 'us-east-1',
    credentials: { accessKeyId: 'key', secretAccessKey: 'secret' },
  });
  return await completeUpload({
    client,
    controller: new MultipartTransferController(),
    state: {
      uploadId: '1',
      bucket: 'films',
      key: 'film.mp4',
      filePath: '/film.mp4',
      partSize: 5,
      size,
      mtimeMs: 0,
      sha256: 'ab',
      createdAt: '',
      completionToken: 'mine',
    },
    parts: [{ PartNumber: 1, ETag: '"1"' }],
    patience: 100,
    longestSilence,
  });
}

it('gives up a server that says nothing', async () => {
  await expect(complete(() => {})).rejects.toMatchObject({
    name: 'MultipartUnansweredError',
    message: expect.stringContaining('did not confirm it'),
  });
  // The silence must not lead to a second completion request.
  expect(completions).toBe(1);
});

const result = '<CompleteMultipartUploadResult><ETag>"1-1"</ETag></CompleteMultipartUploadResult>';

it('waits for one that sends blanks while it is at it', async () => {
  const completed = complete(async (response) => {
    response.writeHead(200, { 'content-type': 'application/xml' });
    // Twenty blanks at 100 ms apart take two seconds, twice the longest silence. The wait survives
    // because each blank raises the socket's byte count, which sets the silence back to zero.
    for (let blanks = 0; blanks < 20; blanks++) {
      response.write(' ');
      await sleep(longestSilence / 10);
    }
    response.end(result);
  });
  expect(await completed).toMatchObject({ ETag: '"1-1"' });
});

it('waits longer for one that may have much to copy', async () => {
  const completed = complete(async (response) => {
    // More than 15 looks at 100 ms take over 1.5 seconds, beyond the usual limit of one. The size
    // of 1e9 bytes, divided by 50,000 bytes per millisecond, raises that limit to 20,000 ms.
    await expect.poll(() => looks).toBeGreaterThan(15);
    response.end(result);
  }, 1e9);
  expect(await completed).toMatchObject({ ETag: '"1-1"' });
});
