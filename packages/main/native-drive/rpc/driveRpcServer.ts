import { once } from 'node:events';
import { chmod, mkdir, rm } from 'node:fs/promises';
import { createServer, type Server } from 'node:net';
import { dirname } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { DriveConnection, type RpcServices } from './driveConnection.ts';

/** Serves the components of the operating system that show the drives. They have no keys, and ask for all that they do. */
export class DriveRpcServer {
  readonly #services: RpcServices;

  constructor(services: RpcServices) {
    this.#services = services;
  }

  attach(input: Readable, output: Writable): Pick<DriveConnection, 'close'> {
    return new DriveConnection(this.#services, input, output);
  }
}

/** Serves whoever comes to a socket that only the user's own programs can reach. */
export async function listenUnixSocket(path: string, server: DriveRpcServer): Promise<Server> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  await rm(path, { force: true });
  const listener = createServer((socket) => {
    socket.setNoDelay(true);
    const connection = server.attach(socket, socket);
    socket.on('close', connection.close).on('error', () => socket.destroy());
  });
  await once(listener.listen(path), 'listening');
  await chmod(path, 0o600).catch(() => {});
  return listener;
}
