import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';

/** What the bench has it do. */
export interface VectorServerData {
  vectors: number;
  dimension: number;
  /** Milliseconds before each answer. */
  delay: number;
}

const { vectors, dimension, delay } = workerData as VectorServerData;

// All pages have the same vectors, but for their number: a page ends at 1 MB.
const vector = JSON.stringify({
  key: 'handbook-page-0001',
  data: { float32: Array.from({ length: dimension }, (_, at) => Math.fround(Math.sin(at))) },
  metadata: { page: 1, s3Uri: 's3://manuals/handbook.pdf' },
});
const perPage = Math.ceil(2 ** 20 / vector.length);
/** Ready to be sent: the server must not be what the program waits for. */
const fullPage = Buffer.from(listOf(perPage));

function listOf(count: number): string {
  return `"vectors":[${Array(count).fill(vector).join(',')}]}`;
}

interface Wanted {
  segmentCount?: number;
  nextToken?: string;
}

// Answers as S3 Vectors does when an index is listed, in as many parts side by side as are asked for.
const server = http.createServer(async (request, reply) => {
  const { segmentCount = 1, nextToken = '0' } = (await json(request)) as Wanted;
  await sleep(delay);
  const start = Number(nextToken);
  const end = Math.min(start + perPage, Math.ceil(vectors / segmentCount));
  const more = end < vectors / segmentCount ? `"nextToken":"${end}",` : '';
  reply.setHeader('content-type', 'application/json');
  reply.write(`{${more}`);
  reply.end(end - start === perPage ? fullPage : listOf(end - start));
});
server.listen(0, '127.0.0.1', () => parentPort!.postMessage((server.address() as AddressInfo).port));
