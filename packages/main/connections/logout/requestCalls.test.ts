/*
 * Runs an S3 client against a local HTTP server to see what becomes of its calls once the request
 * they belong to has ended. Each test wraps calls in `answerUntil` with its own `RequestEnd`, and
 * ends that either before they start or once the server has received them.
 */
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import {
  AbortMultipartUploadCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  HeadObjectCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import { expect, it, onTestFinished } from 'vitest';
import { answerUntil, endWithRequest, RequestEnd, uninterrupted } from './requestCalls.ts';

/** A server that answers all requests with this status, if any, and a client whose calls end with their request. */
async function connect(status: number | undefined, onRequest = (_: ServerResponse) => {}) {
  const server = createServer((_, response) => {
    onRequest(response);
    // Without a status the response stays open, so the call hangs until its request ends or the
    // test itself writes an answer.
    if (status) response.writeHead(status).end();
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const client = endWithRequest(
    new S3Client({
      region: 'us-east-1',
      endpoint: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
      forcePathStyle: true,
      credentials: { accessKeyId: 'key', secretAccessKey: 'secret' },
    }),
  );
  onTestFinished(() => {
    client.destroy();
    server.close();
    server.closeAllConnections();
  });
  const address = { Bucket: 'photos', Key: 'film' };
  return {
    look: () => client.send(new HeadObjectCommand(address)),
    read: () => client.send(new GetObjectCommand(address)),
    remove: () => client.send(new DeleteObjectCommand(address)),
    abort: () => client.send(new AbortMultipartUploadCommand({ ...address, UploadId: '1' })),
  };
}

it('refuses the calls of a request that is to end, but for what must be brought to its end', async () => {
  const { look, abort } = await connect(200);
  const end = new RequestEnd();
  end.end(new Error('Too late'));
  await answerUntil(end, async () => {
    await expect(look()).rejects.toThrow('Too late');
    // Runs with no current request, so there is no signal to refuse it; the abort below passes by
    // its command name instead.
    await uninterrupted(look);
    await abort();
  });
  await look();
});

it('sends no call again once its request is to end', async () => {
  let sent = 0;
  const end = new RequestEnd();
  // The client would repeat a call after a 503. The end comes before that answer, so the second
  // try is refused ahead of the network and the count stays at 1.
  const { remove } = await connect(503, () => {
    sent++;
    end.end(new Error('Too late'));
  });
  await expect(answerUntil(end, remove)).rejects.toThrow('Too late');
  expect(sent).toBe(1);
});

it('waits for no server that does not answer what only reads', async () => {
  const end = new RequestEnd();
  // A Head command gets a last moment of 0, so the call fails on the abort itself, without a
  // timer.
  const { look } = await connect(undefined, () => end.end(new Error('Too late')));
  await expect(answerUntil(end, look)).rejects.toThrow('Too late');
});

it('closes the connection of an answer that comes too late to be read', async () => {
  const end = new RequestEnd();
  const asked = Promise.withResolvers<ServerResponse>();
  const { read } = await connect(undefined, asked.resolve);
  const reading = answerUntil(end, read);
  const response = await asked.promise;
  end.end(new Error('Too late'));
  await expect(reading).rejects.toThrow('Too late');
  // Only 1 MB of the announced 1 GB is written, so the response cannot finish by itself: it closes
  // because the client destroys the late body.
  response.writeHead(200, { 'content-length': 1e9 }).write(Buffer.alloc(1e6));
  await once(response, 'close');
});
