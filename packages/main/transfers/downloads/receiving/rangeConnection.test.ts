/*
 * Runs a `RangeConnection` against two local servers, one plain and one with TLS, which send
 * prepared text whatever the request says. The helper `get` puts that text into shared variables,
 * sends one request, and reduces the result to a plain object or an error code for comparison. As
 * both servers read the same variables, one exchange must end before the next begins. The count of
 * accepted sockets shows whether a connection was used again.
 */
import { once } from 'node:events';
import net, { type AddressInfo, type Socket } from 'node:net';
import { setImmediate as turn } from 'node:timers/promises';
import tls, { createSecureContext } from 'node:tls';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { makeCertificate } from '../../../../../test/support/certificates.ts';
import type { SignedRequest } from './messages.ts';
import { RangeConnection } from './rangeConnection.ts';

const certificate = makeCertificate({ name: 'storage', hosts: ['localhost'], ca: true });
const context = createSecureContext({ ca: certificate.cert });
/**
 * It has to be the same function for each request: `RangeConnection` compares it by identity and
 * hangs up when it changes, which would spoil the counts of connections.
 */
const trust = () => context;
/**
 * The end is exclusive, so these are the ten bytes that the headers call 10-19.
 */
const range = { start: 10, end: 20 };
const bytes = '0123456789';
const error = '<Error><Code>SlowDown</Code></Error>';
const found = [
  'HTTP/1.1 206 Partial Content',
  'Content-Length: 10',
  'Content-Range: bytes 10-19/500',
  'ETag: "1"',
];
const answerOf = (head: string[], body: string) => `${head.join('\r\n')}\r\n\r\n${body}`;

/** What the server sends for a request, in which pieces, and whether it hangs up afterwards. */
let pieces: string[] = [];
let hangsUp = false;
let onSent = () => {};
let connections = 0;
const server = net.createServer({ noDelay: true }, answer);
const secureServer = tls.createServer(certificate, answer);

function answer(socket: Socket) {
  connections++;
  // The client often destroys its socket while the server is still writing. Without a listener,
  // the resulting error would be thrown and end the test run.
  socket.on('error', () => {});
  // Relies on a request arriving in one piece: each further piece would set off another answer.
  socket.on('data', async () => {
    for (const piece of pieces) {
      socket.write(piece, 'latin1');
      // Each piece goes out by itself.
      for (let turns = 0; turns < 3; turns++) await turn();
    }
    onSent();
    if (hangsUp) socket.end();
  });
}

beforeAll(() =>
  Promise.all([server, secureServer].map((one) => once(one.listen(0, '127.0.0.1'), 'listening'))),
);
afterAll(() => {
  server.close();
  secureServer.close();
});

async function get(connection: RangeConnection, answer: string[], closes = false, isSecure = false) {
  pieces = answer;
  hangsUp = closes;
  const request: SignedRequest = {
    protocol: isSecure ? 'https:' : 'http:',
    hostname: 'localhost',
    port: ((isSecure ? secureServer : server).address() as AddressInfo).port,
    method: 'GET',
    path: '/photos/a.jpg',
    headers: { host: 'localhost', range: 'bytes=10-19', 'if-match': '"1"' },
  };
  try {
    // Turned into text at once, as the next range is received into the same memory.
    const { status, received, body } = await connection.get(request, range, trust);
    return {
      status,
      received: connection.bytes(received).toString(),
      ...(body && { body: Buffer.from(body).toString() }),
    };
  } catch (failure) {
    return (failure as NodeJS.ErrnoException).code;
  }
}

const isFound = { status: 206, received: bytes };
const isBusy = { status: 503, received: '', body: error };

// Each row has a name, the answer, the expected result, and whether the server hangs up
// afterwards. In the chunked error, the lengths are hexadecimal: 7 and 1D, which is 29, make up
// the 36 characters of `error`.
test.each<[string, string, unknown, boolean?]>([
  ['a range', answerOf(found, bytes), isFound],
  [
    'a range after signs of life',
    `HTTP/1.1 100 Continue\r\n\r\n${answerOf(['HTTP/1.1 103 Early Hints', 'Link: </>'], '')}${answerOf(found, bytes)}`,
    isFound,
  ],
  [
    'a range in an odd spelling',
    answerOf(
      [
        'HTTP/1.1 206',
        'content-length:10',
        'CONTENT-RANGE:   bytes 10-19/*  ',
        'constructor: x',
        'X-Empty:',
        'connection: Close',
      ],
      bytes,
    ),
    isFound,
    true,
  ],
  ['a range that breaks off', answerOf(found, '0123'), { status: 206, received: '0123' }, true],
  ['an error', answerOf(['HTTP/1.1 503 Slow Down', `Content-Length: ${error.length}`], error), isBusy],
  [
    'an error in chunks',
    answerOf(
      ['HTTP/1.1 503 Slow Down', 'Transfer-Encoding: chunked'],
      `7\r\n${error.slice(0, 7)}\r\n1D;note=x\r\n${error.slice(7)}\r\n0\r\n\r\n`,
    ),
    isBusy,
  ],
  ['an error that ends with its connection', answerOf(['HTTP/1.1 503 Slow Down'], error), isBusy, true],
  ['nothing', '', 'ECONNRESET', true],
  ['a part of the first lines', 'HTTP/1.1 206 Partial', 'ECONNRESET', true],
  ['the whole object', answerOf(['HTTP/1.1 200 OK', 'Content-Length: 500'], bytes), 'LeftToClient'],
  ['another range', answerOf(found, bytes).replace('10-19', '11-20'), 'LeftToClient'],
  ['another revision', answerOf(found, bytes).replace('"1"', '"2"'), 'LeftToClient'],
  ['a range in chunks', answerOf([...found, 'Transfer-Encoding: chunked'], `a\r\n${bytes}`), 'LeftToClient'],
  ['an older kind of HTTP', answerOf(found, bytes).replace('1.1', '1.0'), 'LeftToClient'],
  ['no HTTP', 'Hello!\r\n\r\n', 'LeftToClient'],
])('understands %s, however the answer is cut', async (_, answer, expected, closes) => {
  // One connection serves all cuts, so anything left over from one answer would upset the next.
  const connection = new RangeConnection(Buffer.alloc(1000));
  for (let cut = 0; cut <= answer.length; cut++) {
    // At both ends of the loop one part is empty and dropped, so the answer goes out whole. For an
    // empty answer nothing is sent before the server hangs up.
    const cuts = [answer.slice(0, cut), answer.slice(cut)].filter(Boolean);
    expect(await get(connection, cuts, closes), `cut at ${cut}`).toEqual(expected);
  }
  expect(await get(connection, [...answer], closes), 'byte by byte').toEqual(expected);
  connection.close();
});

test('uses a connection again until something goes wrong', async () => {
  const connection = new RangeConnection(Buffer.alloc(1000));
  connections = 0;
  const good = [answerOf(found, bytes)];
  for (let index = 0; index < 3; index++) expect(await get(connection, good)).toEqual(isFound);
  expect(connections).toBe(1);
  // More than was asked for: what follows could be taken for the next answer.
  expect(await get(connection, [`${answerOf(found, bytes)}more`])).toEqual(isFound);
  expect(await get(connection, good)).toEqual(isFound);
  // The surplus makes 14 bytes where 10 were wanted. The range still counts as received, but the
  // socket is given up, so the next request needs a second one.
  expect(connections).toBe(2);
  connection.close();
});

test.each([false, true])(
  'lets an answer wait until there is memory for it (with TLS: %s)',
  async (isSecure) => {
    const connection = new RangeConnection();
    connections = 0;
    for (let index = 0; index < 3; index++) {
      const sent = Promise.withResolvers<void>();
      // Set before the request goes out, or the server could be done before anybody listens.
      onSent = sent.resolve;
      const answer = get(connection, [answerOf(found, bytes)], false, isSecure);
      await sent.promise;
      // Gives the bytes time to reach the client. If it read them now, without memory, the
      // exchange would fail with `LeftToClient`.
      for (let turns = 0; turns < 10; turns++) await turn();
      connection.memory = Buffer.alloc(10);
      expect(await answer).toEqual(isFound);
      // Makes the next request pause the socket that is already open, where the first one paused
      // it on connecting.
      connection.memory = undefined;
    }
    expect(connections).toBe(1);
    connection.close();
  },
);
