import net, { type Socket } from 'node:net';
import tls, { type SecureContext } from 'node:tls';
import { type AnswerHead, joinChunks, parseAnswerHead, parseContentRange } from './answerHead.ts';
import { type Answer, type ByteRange, leftToClient, type SignedRequest } from './messages.ts';
import { longestSilence, nothingArrived } from './silence.ts';

const longestHead = 64 * 1024;

interface Exchange {
  request: SignedRequest;
  range: ByteRange;
  startedAt: number;
  /** Milliseconds until the head was there. */
  waited: number;
  head?: AnswerHead;
  /** The answer brings just the bytes that were asked for. */
  isRange: boolean;
  /** The body's bytes that are in the buffer. */
  filled: number;
  ended: PromiseWithResolvers<Answer>;
}

/**
 * Asks for one range after the other, each read straight into the same buffer. It speaks only as much HTTP as that
 * takes, as Node.js's own client needs nearly twice the time.
 */
export class RangeConnection {
  readonly #head = Buffer.allocUnsafeSlow(longestHead);
  #body: Buffer | undefined;
  #headFilled = 0;
  #socket: Socket | undefined;
  /** Where the socket leads to, and whom it trusts. */
  #server = '';
  #trust: (() => SecureContext) | undefined;
  #exchange: Exchange | undefined;

  constructor(memory?: Buffer) {
    this.#body = memory;
  }

  /**
   * Ranges are received into this memory, so none may be longer. While there is none, an answer waits at the system, and
   * soon the server with it.
   */
  set memory(memory: Buffer | undefined) {
    this.#body = memory;
    if (memory) this.#socket?.setTimeout(longestSilence).resume();
  }

  /** How many bytes of the range under way have arrived. */
  get received(): number {
    return this.#exchange?.isRange ? this.#exchange.filled : 0;
  }

  /**
   * Answers when the range has arrived, or as much of it as came before the connection broke, or with an error of the
   * server. Any other answer is left to the client.
   */
  get(request: SignedRequest, range: ByteRange, trust: () => SecureContext): Promise<Answer> {
    const ended = Promise.withResolvers<Answer>();
    const startedAt = performance.now();
    this.#exchange = { request, range, startedAt, waited: 0, isRange: false, filled: 0, ended };
    this.#headFilled = 0;
    const server = `${request.protocol}//${request.hostname}:${request.port}`;
    if (server !== this.#server || trust !== this.#trust) this.#hangUp();
    this.#server = server;
    this.#trust = trust;
    if (this.#socket) this.#waitForMemory(this.#socket);
    else this.#socket = this.#connect(request, trust);
    const headers = Object.entries(request.headers).map(([name, value]) => `${name}: ${value}\r\n`);
    this.#socket.write(`${request.method} ${request.path} HTTP/1.1\r\n${headers.join('')}\r\n`, 'latin1');
    return ended.promise;
  }

  /** The bytes of the last range; they are overwritten by the next one. */
  bytes(length: number): Buffer {
    return this.#body!.subarray(0, length);
  }

  /** Ends what runs, with what has arrived. */
  close(): void {
    this.#breakOff(hungUp());
  }

  #connect({ protocol, hostname, port }: SignedRequest, trust: () => SecureContext): Socket {
    const host = hostname.replace(/^\[|\]$/g, '');
    const isSecure = protocol === 'https:';
    const options = {
      host,
      port: port ?? (isSecure ? 443 : 80),
      noDelay: true,
      onread: {
        buffer: () => this.#free(),
        callback: (length: number) => {
          // What a connection that was given up still brings has no place any more.
          if (this.#socket === socket) this.#read(length);
          return true;
        },
      },
    };
    const socket: Socket = isSecure
      ? tls.connect({
          ...options,
          ...(!net.isIP(host) && { servername: host }),
          ALPNProtocols: ['http/1.1'],
          secureContext: trust(),
        })
      : net.connect(options);
    let reason: Error = hungUp();
    socket
      .setTimeout(longestSilence, () => socket.destroy(nothingArrived()))
      .on(isSecure ? 'secureConnect' : 'connect', () => this.#waitForMemory(socket))
      .on('error', (error) => {
        reason = error;
      })
      .on('close', () => {
        if (this.#socket === socket) this.#breakOff(reason);
      });
    return socket;
  }

  #waitForMemory(socket: Socket): void {
    if (!this.#body) socket.setTimeout(0).pause();
  }

  /** Where the next bytes go. */
  #free(): Buffer {
    const exchange = this.#exchange;
    if (!exchange?.head) return this.#head.subarray(this.#headFilled);
    // Never beyond the range, so that the next answer's first lines find their own place.
    const end = exchange.isRange ? lengthOf(exchange.range) : undefined;
    return this.#body!.subarray(exchange.filled, end);
  }

  #read(length: number): void {
    const exchange = this.#exchange;
    if (exchange?.head) exchange.filled += length;
    else if (exchange) this.#readHead(exchange, length);
    // Nobody has asked for these bytes.
    else this.#hangUp();
    if (exchange?.head) this.#check(exchange, exchange.head);
  }

  #readHead(exchange: Exchange, length: number): void {
    this.#headFilled += length;
    for (;;) {
      const arrived = this.#head.subarray(0, this.#headFilled);
      const end = arrived.indexOf('\r\n\r\n');
      if (end < 0 && arrived.length < longestHead) return;
      const head = end < 0 ? undefined : parseAnswerHead(arrived.toString('latin1', 0, end));
      // Without memory nothing is let in but what came before the request.
      if (!head || !this.#body) {
        this.#breakOff(unsuited());
        return;
      }
      if (head.status >= 200) {
        exchange.head = head;
        exchange.waited = performance.now() - exchange.startedAt;
        exchange.isRange = bringsRange(head, exchange);
        exchange.filled = arrived.copy(this.#body, 0, end + 4);
        return;
      }
      // A status below 200 is only a sign of life before the answer.
      this.#headFilled = arrived.copy(this.#head, 0, end + 4);
    }
  }

  /** Ends the exchange when all of the answer is there that matters. */
  #check({ isRange, range, filled }: Exchange, head: AnswerHead): void {
    if (isRange) {
      const wanted = lengthOf(range);
      if (filled < wanted) return;
      if (filled > wanted || /\bclose\b/i.test(head.headers.connection ?? '')) this.#hangUp();
      this.#end({ ...head, received: wanted });
    } else if (head.status < 300) this.#breakOff(unsuited());
    else if (errorBody(head, this.bytes(filled)).isWhole || filled === this.#body!.length) {
      this.#breakOff(hungUp());
    }
  }

  /** Hangs up, and ends the exchange with what has arrived, if that is of use. */
  #breakOff(reason: Error): void {
    this.#hangUp();
    const { head, isRange, filled = 0, ended } = this.#exchange ?? {};
    if (head && isRange && filled > 0) this.#end({ ...head, received: filled });
    else if (head && head.status >= 300) {
      this.#end({ ...head, received: 0, body: errorBody(head, this.bytes(filled)).body });
    } else {
      ended?.reject(reason);
      this.#exchange = undefined;
    }
  }

  #end(answer: Omit<Answer, 'waited'>): void {
    const { ended, waited = 0 } = this.#exchange ?? {};
    ended?.resolve({ ...answer, waited });
    this.#exchange = undefined;
    this.#headFilled = 0;
  }

  #hangUp(): void {
    this.#socket?.destroy();
    this.#socket = undefined;
  }
}

/** Whether an answer brings just the bytes that were asked for, and of the same revision. */
function bringsRange({ status, headers }: AnswerHead, { request, range }: Exchange): boolean {
  const { etag, 'content-length': length, 'content-range': contentRange } = headers;
  const isWhole = request.headers.range === undefined;
  const { start, end } = (isWhole ? range : parseContentRange(contentRange)) ?? {};
  return (
    status === (isWhole ? 200 : 206) &&
    !headers['transfer-encoding'] &&
    Number(length) === lengthOf(range) &&
    start === range.start &&
    end === range.end &&
    (!etag || etag === request.headers['if-match'])
  );
}

function lengthOf({ start, end }: ByteRange): number {
  return end - start;
}

function errorBody({ headers }: AnswerHead, arrived: Buffer): { body: Buffer; isWhole: boolean } {
  if (headers['transfer-encoding']) return joinChunks(arrived);
  return { body: arrived, isWhole: arrived.length >= Number(headers['content-length'] ?? Infinity) };
}

function hungUp(): Error {
  return Object.assign(new Error('socket hang up'), { code: 'ECONNRESET' });
}

function unsuited(): Error {
  return Object.assign(new Error('Only the client can read this answer.'), { code: leftToClient });
}
