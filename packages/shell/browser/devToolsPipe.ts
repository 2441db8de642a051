import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';
import { tellSafely } from '../events.ts';

type Commands = ProtocolMapping.Commands;
/** Sends a command of the browser's control protocol. */
export type Send = <Method extends keyof Commands>(
  method: Method,
  ...params: Commands[Method]['paramsType']
) => Promise<Commands[Method]['returnType']>;

type Events = ProtocolMapping.Events;

/** A notice of the browser; `sessionId` names the page it came from, if any. */
export type Notice = {
  [Method in keyof Events]: { method: Method; params: Events[Method][0]; sessionId?: string };
}[keyof Events];

type Reply = { id: number; result?: unknown; error?: { message: string } };

interface Waiting {
  sessionId: string | undefined;
  method: string;
  resolve(result: never): void;
  reject(error: Error): void;
}

/** The browser is not there any more, or never got as far as opening its window. */
export class BrowserEndedError extends Error {}

const zero = Buffer.of(0);

/** Speaks the browser's control protocol over its pair of pipes: JSON messages, each ended by a zero byte. */
export class DevToolsPipe {
  readonly #out: Writable;
  readonly #onNotice: (notice: Notice) => void;
  readonly #waiting = new Map<number, Waiting>();
  #lastId = 0;
  #closed = false;
  /** The pieces of a message whose end has not come yet; joined once, so that large messages stay cheap. */
  #pieces: Buffer[] = [];

  constructor(out: Writable, into: Readable, onNotice: (notice: Notice) => void) {
    this.#out = out;
    this.#onNotice = onNotice;
    out.on('error', () => this.close());
    into.on('error', () => this.close());
    into.on('close', () => this.close());
    into.on('data', (chunk: Buffer) => this.#read(chunk));
  }

  /** Sends one command, to a page's session or to the browser itself, and settles with its result. */
  send<Method extends keyof Commands>(
    sessionId: string | undefined,
    method: Method,
    ...[params]: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']> {
    if (this.#closed) return Promise.reject(new BrowserEndedError(`${method}: the browser has ended.`));
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { sessionId, method, resolve, reject });
      this.#out.write(JSON.stringify({ id, method, params, sessionId }));
      this.#out.write(zero);
    });
  }

  /** Fails the commands that still wait for a page that is gone: the browser answers them no more. */
  endSession(sessionId: string): void {
    for (const [id, waiting] of this.#waiting) {
      if (waiting.sessionId !== sessionId) continue;
      this.#waiting.delete(id);
      waiting.reject(new Error(`${waiting.method}: the page is gone.`));
    }
  }

  /** Fails every command that still waits; later ones fail at once. */
  close(): void {
    if (this.#closed) return;
    this.#closed = true;
    for (const { method, reject } of this.#waiting.values()) {
      reject(new BrowserEndedError(`${method}: the browser has ended.`));
    }
    this.#waiting.clear();
  }

  #read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#pieces.push(chunk.subarray(start, end));
      const message = this.#pieces.length === 1 ? this.#pieces[0]! : Buffer.concat(this.#pieces);
      this.#pieces = [];
      start = end + 1;
      tellSafely(() => this.#take(JSON.parse(message.toString('utf8')) as Reply | Notice));
    }
    if (start < chunk.length) this.#pieces.push(chunk.subarray(start));
  }

  #take(message: Reply | Notice): void {
    if (!('id' in message)) {
      this.#onNotice(message);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result as never);
  }
}
