/*
 * Runs `sendPart` against a local HTTP server that reads the whole request and stays silent. The
 * body goes out untransformed, so no extra minute is added to the standstill of 300 milliseconds,
 * and the test sees the timeout soon.
 */
import { once } from 'node:events';
import { open } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { S3Client } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { ConnectionMemory } from './connectionMemory.ts';
import { MultipartUnansweredError } from './errors.ts';
import { sendPart } from './sendPart.ts';
import { MultipartTransferController } from './transferController.ts';

it('tells of a server that takes a part and does not answer', async () => {
  // `resume` drains the body, so the sending itself can finish and only the answer is lacking.
  // Port 0 lets the system choose a free one.
  const server = createServer((request) => request.resume()).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const client = new S3Client({
    endpoint: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    forcePathStyle: true,
    region: 'us-east-1',
    credentials: { accessKeyId: 'key', secretAccessKey: 'secret' },
    requestChecksumCalculation: 'WHEN_REQUIRED',
  });
  // This test's own source serves as the file; it has to hold at least the 100 bytes that the part
  // asks for.
  await using file = await open(import.meta.filename);
  const part = sendPart({
    address: { client, bucket: 'films', key: 'film.mp4', uploadId: '1' },
    number: 1,
    file,
    start: 0,
    length: 100,
    memory: new ConnectionMemory(),
    controller: new MultipartTransferController(),
    onBytes() {},
    longestStandstill: 300,
  });
  // The part is sent again a few times, and then the upload ends.
  await expect(part).rejects.toMatchObject({
    message: 'The server took a part of the file, but did not answer.',
    code: 'ETIMEDOUT',
  });
  // The promise has settled by now, so this looks at the same error again without sending
  // anything.
  await expect(part).rejects.toBeInstanceOf(MultipartUnansweredError);
  client.destroy();
  // `close` alone would wait for connections whose requests were never answered.
  server.closeAllConnections();
  server.close();
});
