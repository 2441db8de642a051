import { once } from 'node:events';
import http from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';

/** A proxy on this machine for HTTPS requests. */
export interface ConnectProxy extends AsyncDisposable {
  url: string;
  /** Where each tunnel was asked for, as `host:port`, in order. */
  readonly tunnels: string[];
  /** How many connections to the proxy are open now. */
  readonly connections: number;
}

export interface ConnectProxyOptions {
  /** Serves only those who have these, as `user:password`. */
  credentials?: string;
  /** Takes connections, but never answers. */
  silent?: boolean;
  /** Leads all to this port, whichever was asked for. */
  port?: number;
}

/** Starts a proxy that counts. Every host name leads to this machine, so that a test can use any name. */
export async function startConnectProxy(options: ConnectProxyOptions = {}): Promise<ConnectProxy> {
  const { credentials, silent = false, port } = options;
  const tunnels: string[] = [];
  const sockets = new Set<Socket>();
  const expected = credentials && `Basic ${Buffer.from(credentials).toString('base64')}`;
  const server = http.createServer((_, response) => response.writeHead(405).end());
  server.on('connection', (socket) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
  });
  server.on('connect', (request, client: Socket) => {
    client.on('error', () => {}).on('end', () => client.end());
    tunnels.push(request.url!);
    if (silent) {
      client.resume();
      return;
    }
    if (expected && request.headers['proxy-authorization'] !== expected) {
      client.resume().write('HTTP/1.1 407 Proxy Authentication Required\r\nContent-Length: 0\r\n\r\n');
      return;
    }
    const target = connect(port ?? Number(request.url!.split(':').at(-1)), '127.0.0.1', () => {
      client.write('HTTP/1.1 200 Connection Established\r\n\r\n');
      client.pipe(target).pipe(client);
    });
    target.on('error', () => client.destroy()).on('close', () => client.destroy());
    client.on('close', () => target.destroy());
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    tunnels,
    get connections() {
      return sockets.size;
    },
    async [Symbol.asyncDispose]() {
      const closed = once(server.close(), 'close');
      for (const socket of sockets) socket.destroy();
      await closed;
    },
  };
}
