/*
 * Checks what bucket listing makes of a server's answers, by sending a real S3 client to a local
 * HTTP server. A test puts status and body into the shared `reply` before it lists, so the tests
 * must run one after another.
 */
import { once } from 'node:events';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { S3Client } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { listBucketNames } from './listBuckets.ts';

let reply: [status: number, body: string];
const server = http.createServer((_, response) => {
  response.statusCode = reply[0];
  response.end(reply[1]);
});
let host: string;
beforeAll(async () => {
  // Port 0 lets the system choose a free port, so `host` is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.close();
  // Ends connections that are still open, which could otherwise hold up the closing.
  server.closeAllConnections();
});

async function list(endpoint: string): Promise<string[]> {
  const credentials = { accessKeyId: 'key', secretAccessKey: 'secret' };
  // With a single attempt a failure shows at once instead of after retries.
  const client = new S3Client({ endpoint, credentials, region: 'us-east-1', maxAttempts: 1 });
  try {
    return await listBucketNames(client);
  } finally {
    client.destroy();
  }
}

test('a server without buckets has none', async () => {
  // The empty `Buckets` element still marks an S3 answer. Without it the listing would fail as not
  // being S3.
  reply = [200, '<ListAllMyBucketsResult><Buckets/></ListAllMyBucketsResult>'];
  expect(await list(`http://${host}`)).toEqual([]);
});

const page = '<!doctype html><html><head><title>Console</title></head><body/></html>';

// The first three answers carry no S3 error code, so the status is reported. The fourth has a code
// but no message, so the code is named. The last keeps the server's own words.
test.each([
  [200, page, /^The server did not answer as S3 storage does \(HTTP 200\)/],
  [200, 'ok', /^The server did not answer as S3 storage does \(HTTP 200\)/],
  [404, page, /^The server did not answer as S3 storage does \(HTTP 404\)/],
  [403, '<Error><Code>SignatureDoesNotMatch</Code></Error>', /with the error SignatureDoesNotMatch\.$/],
  [403, '<Error><Code>AccessDenied</Code><Message>Not you.</Message></Error>', /^Not you\.$/],
])('an answer with HTTP %i and %s is a failure that says why', async (status, body, reason) => {
  reply = [status, body];
  await expect(list(`http://${host}`)).rejects.toThrow(reason);
});

test('says in words that no connection can be made', async () => {
  // A TLS handshake with this plain HTTP server fails. The expected string need only be part of
  // the message, so further advice may follow it.
  await expect(list(`https://${host}`)).rejects.toThrow('The server does not speak HTTPS at this endpoint.');
  await expect(list('http://127.0.0.1:1')).rejects.toThrow(
    'The server cannot be reached: connect ECONNREFUSED 127.0.0.1:1',
  );
});
