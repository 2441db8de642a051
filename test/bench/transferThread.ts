import { createHash } from 'node:crypto';
import { once } from 'node:events';
import http, { type IncomingMessage, type ServerResponse } from 'node:http';
import https from 'node:https';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import type { Certificate } from '../support/certificates.ts';
import type { Content } from './content.ts';
import { type Reply, send } from './send.ts';
import type { Answered, Asked } from './transferServer.ts';

// One of the threads that move the bytes of a transfer server.
const waiting = new Map<number, (reply: Reply) => void>();
let asked = 0;
parentPort!.on('message', ({ id, reply }: Answered) => {
  waiting.get(id)?.(reply);
  waiting.delete(id);
});

const { certificate, delay, ...port } = workerData as {
  certificate?: Certificate;
  delay: number;
  port: number;
  reusePort: boolean;
};
const server = certificate ? https.createServer(certificate) : http.createServer();
server.on('request', (message: IncomingMessage, response: ServerResponse) => {
  exchange(message, response).catch(() => response.destroy()); // the client has gone
});
await once(server.listen({ ...port, host: '127.0.0.1' }), 'listening');
parentPort!.postMessage((server.address() as AddressInfo).port);

async function exchange(message: IncomingMessage, response: ServerResponse): Promise<void> {
  const body = await receive(message);
  const { method, url, headers, headersDistinct } = message;
  asked += 1;
  const id = asked;
  const { promise, resolve } = Promise.withResolvers<Reply>();
  waiting.set(id, resolve);
  parentPort!.postMessage({ id, message: { method, url, headers, headersDistinct }, body } satisfies Asked);
  const reply = await promise;
  if (delay) await wait(delay);
  await send(
    response,
    reply.body instanceof Uint8Array ? { ...reply, body: Buffer.from(reply.body) } : reply,
  );
}

/** Counts what is uploaded, and keeps only what asks for something, such as a list of parts. */
async function receive(message: IncomingMessage): Promise<Content> {
  if (message.method !== 'PUT') return await buffer(message);
  // Clients compare the checksum of a whole object with their own, but not those of parts.
  const hash = message.url!.includes('uploadId=') ? undefined : createHash('md5');
  let length = 0;
  message.on('data', (chunk: Buffer) => {
    length += chunk.length;
    hash?.update(chunk);
  });
  await once(message, 'end');
  return hash ? { length, md5: hash.digest('hex') } : { length };
}
