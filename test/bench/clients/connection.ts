import { connect, type Socket } from 'node:net';

interface Exchange {
  head: string;
  /** How many bytes of the reply's body are still to come; not known before its head is complete. */
  left: number | undefined;
  onBytes(bytes: Buffer): void;
  resolve(head: string): void;
  reject(error: Error): void;
}

/**
 * A connection to a server that keeps it open and tells the length of each body. It reads everything into one buffer,
 * which is what lets Node.js receive as fast as other programs do.
 */
export class Connection {
  readonly #host: string;
  readonly #socket: Socket;
  #exchange: Exchange | undefined;

  constructor({ host, hostname, port }: URL) {
    this.#host = host;
    const callback = (size: number, buffer: Uint8Array) => {
      this.#receive((buffer as Buffer).subarray(0, size));
      return true;
    };
    this.#socket = connect({
      host: hostname,
      port: Number(port),
      noDelay: true,
      onread: { buffer: Buffer.allocUnsafeSlow(512 * 1024), callback },
    });
    this.#socket.on('error', (error) => this.#exchange?.reject(error));
  }

  /** Sends a request and returns the head of the reply once all of it has come. */
  exchange(head: string[], body?: Buffer, onBytes = (_: Buffer) => {}): Promise<string> {
    return new Promise((resolve, reject) => {
      this.#exchange = { head: '', left: undefined, onBytes, resolve, reject };
      this.#socket.write([...head, `host: ${this.#host}`, '', ''].join('\r\n'));
      if (body) this.#socket.write(body);
    });
  }

  close(): void {
    this.#socket.destroy();
  }

  #receive(bytes: Buffer): void {
    const exchange = this.#exchange!;
    let rest = bytes;
    if (exchange.left === undefined) {
      const end = bytes.indexOf('\r\n\r\n');
      exchange.head += bytes.toString('latin1', 0, end < 0 ? bytes.length : end);
      if (end < 0) return;
      exchange.left = Number(/^content-length: *(\d+)/im.exec(exchange.head)?.[1] ?? 0);
      rest = bytes.subarray(end + 4);
    }
    exchange.left -= rest.length;
    if (rest.length) exchange.onBytes(rest);
    if (exchange.left === 0) exchange.resolve(exchange.head);
  }
}
