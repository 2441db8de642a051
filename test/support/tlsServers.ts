import { once } from 'node:events';
import http, { type RequestListener } from 'node:http';
import https from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Certificate } from './certificates.ts';

/** An HTTPS server on this machine. */
export interface TlsServer extends AsyncDisposable {
  port: number;
  /** How many requests have come in. */
  readonly requests: number;
  /** How many connections are open now. */
  readonly connections: number;
}

/** Starts an HTTPS server that shows a certificate, and says "ok" unless told otherwise. */
export async function startTlsServer(
  { cert, key }: Certificate,
  answer: RequestListener = (_, response) => response.end('ok'),
): Promise<TlsServer> {
  let requests = 0;
  let connections = 0;
  const server = https.createServer({ cert, key }, (request, response) => {
    requests++;
    answer(request, response);
  });
  server.on('connection', (socket) => {
    connections++;
    socket.on('close', () => connections--);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    port: (server.address() as AddressInfo).port,
    get requests() {
      return requests;
    },
    get connections() {
      return connections;
    },
    async [Symbol.asyncDispose]() {
      const closed = once(server.close(), 'close');
      server.closeAllConnections();
      await closed;
    },
  };
}

/** Answers what the HTTP server at `origin` answers: `startTlsServer(certificate, passOnTo(aws.endpoint))`. */
export function passOnTo(origin: string): RequestListener {
  return (request, response) => {
    const { url = '/', method, headers } = request;
    const onward = http.request(new URL(url, origin), { method, headers }, (reply) => {
      response.writeHead(reply.statusCode!, reply.headers);
      reply.pipe(response);
    });
    onward.on('error', () => response.destroy());
    request.pipe(onward);
  };
}
