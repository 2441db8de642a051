import { once } from 'node:events';
import http, { type RequestListener, type Server } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { S3Client, type S3ClientConfig } from '@aws-sdk/client-s3';
import type { ServerAddress } from '../aws/environment.ts';
import { type AwsRequest, type Match, matches, readRequest } from '../aws/request.ts';
import { answer, makeStorage, type StorageOptions } from './answer.ts';
import { send } from './send.ts';

export interface BenchServerOptions extends StorageOptions {
  /** Milliseconds before each answer, as the way to a Region takes, and once more for a new connection. */
  delay?: number;
}

/** A storage of the test's own that speaks S3 as compatible servers do, over real HTTP on this machine. */
export interface BenchServer extends ServerAddress, AsyncDisposable {
  /** May be changed while it runs. */
  delay: number;
  /** To prepare data with, or to look at it: its requests are not recorded and not delayed. */
  client(options?: S3ClientConfig): S3Client;
  /** The requests so far, in the order of their arrival: `requests('PutObject').length`. */
  requests(match?: Match): AwsRequest[];
  /** Forgets the requests. */
  reset(): void;
  stop(): Promise<void>;
}

/**
 * Starts one at once; declare it with `await using`. Sign in with its `endpoint`, `region` and `credentials`, path
 * style. The options or requests make its buckets; objects come by them or by uploads, whole or in parts. It lists,
 * reads, writes, copies, tags and deletes objects. Computed folders may have a history; all else has the one version "null".
 * It answers anything else with NotImplemented, and refuses checksum headers, as many compatible servers do. It costs
 * almost nothing, so `npm run bench` measures against it.
 */
export async function startBenchServer(options: BenchServerOptions = {}): Promise<BenchServer> {
  const storage = makeStorage(options);
  const { region } = storage;
  let requests: AwsRequest[] = [];

  const exchange =
    (arrive: (request: AwsRequest, socket: Socket) => unknown): RequestListener =>
    async (message, response) => {
      const request = readRequest(message);
      const chunks = await message.toArray().catch(() => undefined);
      // The client has gone in the middle of its upload.
      if (!chunks) return;
      const body = Buffer.concat(chunks);
      request.bodySize = body.length;
      await arrive(request, message.socket);
      const reply = await answer(storage, request, message, body);
      request.status = reply.status;
      await send(response, reply).catch(() => {}); // who has gone in the middle of a download needs no more
      request.endedAt = performance.now();
    };
  const server = http.createServer(
    exchange((request, socket) => {
      requests.push(request);
      const ways = opened.delete(socket) ? 2 : 1;
      return running.delay && sleep(ways * running.delay);
    }),
  );
  const opened = new WeakSet<Socket>();
  server.on('connection', (socket) => opened.add(socket));
  const quiet = http.createServer(exchange(() => {}));

  const stop = async () => {
    await Promise.all([close(server), close(quiet)]);
  };
  const [endpoint, quietEndpoint] = await Promise.all([listen(server), listen(quiet)]);
  const running: BenchServer = {
    endpoint,
    region,
    credentials: storage.credentials,
    delay: options.delay ?? 0,
    client: (more) =>
      new S3Client({
        endpoint: quietEndpoint,
        region,
        credentials: storage.credentials,
        forcePathStyle: true,
        requestChecksumCalculation: 'WHEN_REQUIRED',
        responseChecksumValidation: 'WHEN_REQUIRED',
        ...more,
      }),
    requests: (match = {}) => requests.filter((request) => matches(request, match)),
    reset() {
      requests = [];
    },
    stop,
    [Symbol.asyncDispose]: stop,
  };
  return running;
}

async function listen(server: Server): Promise<string> {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

async function close(server: Server): Promise<void> {
  const closed = once(server.close(), 'close');
  server.closeAllConnections();
  await closed;
}
