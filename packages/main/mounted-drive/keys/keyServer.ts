/*
 * Answers HTTP requests on the loopback address with the keys of one identity, picked by the token
 * in the authorization header. Messages from the parent thread fill two maps, from tokens to
 * leases and from identities to keys, and a request reads both anew, so renewed keys reach a
 * running rclone the next time it asks.
 */
import { timingSafeEqual } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { parentPort, workerData } from 'node:worker_threads';
import type { DriveKeys } from '../../connections/index.ts';
import { advertisedExpiration } from './advertisedExpiration.ts';
import type { FromKeyServer, ToKeyServer } from './messages.ts';

/*
 * Hands out keys to the rclones of drives, in a thread of its own: the main thread may be waiting for a file of the very drive
 * that needs keys to answer.
 */

const leases = new Map<string, { identity: string; label: string }>();
const known = new Map<string, { keys: DriveKeys | null; error: string | null }>();

const post = (message: FromKeyServer) => parentPort!.postMessage(message);

parentPort!.on('message', (message: ToKeyServer) => {
  if (message.kind === 'lease') leases.set(message.token, message);
  else if (message.kind === 'release') leases.delete(message.token);
  else {
    const { identity, keys, error } = message;
    known.set(identity, { keys: keys ?? known.get(identity)?.keys ?? null, error });
  }
});

const server = createServer((request, response) => {
  const answer = (status: number, body: object) =>
    response
      .writeHead(status, { 'content-type': 'application/json', 'cache-control': 'no-store' })
      .end(JSON.stringify(body));
  if (request.method !== 'GET' || request.url !== '/credentials')
    return answer(404, { message: 'Not found' });
  const token = findToken(request.headers.authorization);
  const lease = token && leases.get(token);
  if (!lease) return answer(403, { message: 'Unknown token' });
  const { keys, error } = known.get(lease.identity) ?? { keys: null, error: null };
  // Keys without an expiry pass. Those that end at this very moment do not: an expiresAt of 1000
  // at time 1000 gives 503.
  if (!keys || (keys.expiresAt && keys.expiresAt <= Date.now())) {
    const message = error ?? `Sign in to ${lease.label} in Corvane again to keep this drive working.`;
    post({ kind: 'served', token, error: message });
    return answer(503, { message });
  }
  // The error can be set although keys are served: a renewal has failed, but the keys before it
  // still hold. The broker puts it in lastError of the lease, and null clears that.
  post({ kind: 'served', token, error });
  return answer(200, {
    AccessKeyId: keys.accessKeyId,
    SecretAccessKey: keys.secretAccessKey,
    Token: keys.sessionToken ?? '',
    Expiration: new Date(advertisedExpiration(keys.expiresAt, Date.now())).toISOString(),
  });
});

/** Compares with all of them, each in constant time. */
function findToken(given = ''): string | undefined {
  const bytes = Buffer.from(given);
  let found: string | undefined;
  for (const token of leases.keys()) {
    const expected = Buffer.from(token);
    // timingSafeEqual throws when the lengths differ, so they are compared first.
    if (bytes.length === expected.length && timingSafeEqual(bytes, expected)) found = token;
  }
  return found;
}

const listen = (port: number) => server.listen(port, '127.0.0.1');
server.on('listening', () => post({ kind: 'listening', port: (server.address() as AddressInfo).port }));
// Another program has taken the port of the server before.
server.once('error', () => listen(0));
// The first start passes 0, so the system picks a free port. A later start passes the port from
// before, which running rclones have in their environment.
listen(workerData.port);
