import { once } from 'node:events';
import http, { type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { errorReply } from './awsError.ts';
import { type Backend, type Reply, toReply } from './backend.ts';
import { refuseTime, timeOfAws } from './clock.ts';
import { type Fault, Faults } from './faults.ts';
import { Line } from './line.ts';
import { type AwsRequest, isForm, readRequest } from './request.ts';

/** Made once: an error for each request would cost more than the rest of it. */
const hasGone = Object.assign(new Error('The client has gone'), { code: 'GONE' });

/** A server in front of the backend: it tells of every request, and breaks those that a test wants broken. */
export class AwsProxy {
  readonly faults = new Faults();
  readonly line = new Line();
  #backend: Backend;
  #record: (request: AwsRequest) => void;
  #server = http.createServer({ keepAliveTimeout: 0, requestTimeout: 0 });

  constructor(backend: Backend, record: (request: AwsRequest) => void = () => {}) {
    this.#backend = backend;
    this.#record = record;
    const exchange = (message: IncomingMessage, response: ServerResponse) =>
      void this.#exchange(message, response);
    this.#server.on('request', exchange).on('checkContinue', exchange);
  }

  /** Starts to listen, on any free port unless one is given, and returns the address. */
  async start(port = 0): Promise<string> {
    await once(this.#server.listen(port, '127.0.0.1'), 'listening');
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  async stop(): Promise<void> {
    const closed = once(this.#server.close(), 'close');
    this.#server.closeAllConnections();
    await closed;
  }

  async #exchange(message: IncomingMessage, response: ServerResponse): Promise<void> {
    const request = readRequest(message);
    this.#record(request);
    const gone = new AbortController();
    response.on('close', () => {
      request.endedAt = performance.now();
      gone.abort(hasGone);
    });
    try {
      const body = receive(request, message, response);
      const whole = this.#backend.needsWhole(request) ? await buffer(body) : undefined;
      if (isForm(message.headers))
        request.operation ??= new URLSearchParams(whole?.toString() ?? '').get('Action') ?? undefined;

      const fault = this.faults.next(request);
      const cut = () => endTransfer(gone.signal, fault.freeze);
      if (fault.ignoreRange) delete message.headers.range;
      if (fault.ignoreConditions) forgetConditions(request.headers, message.headers);
      await (typeof fault.delay === 'number' ? sleep(fault.delay) : fault.delay);
      await fault.meanwhile?.();
      gone.signal.throwIfAborted();
      if (fault.cutRequestAfter === 0) await cut();
      const rest = this.line.carry(whole ? [whole] : body, cut, fault.cutRequestAfter);
      const asked = fault.ignoreQuery ? { ...request, query: {} } : request;
      let reply = refuse(request, message, fault);
      if (!reply) {
        using _ = await this.#backend.takeTurn(asked);
        reply = await this.#backend.answer(asked, message, whole);
        // Not before: it is signed.
        if (fault.ignoreQuery) message.url = message.url?.replace(/\?.*/, '');
        reply ??= await this.#backend.forward(asked, message, rest, gone.signal);
      }

      if (fault.cutReplyAfter === 0) await cut();
      request.status = reply.status;
      const time = fault.minutesAhead && { date: timeOfAws(fault.minutesAhead).toUTCString() };
      response.writeHead(reply.status, { ...reply.headers, ...time });
      await pipeline(this.line.carry(reply.body, cut, fault.cutReplyAfter), response);
    } catch (error) {
      request.status = undefined;
      response.destroy();
      // Broken connections have a code. Anything else is a mistake, in an answer of the test or in here.
      if (!(error instanceof Error && 'code' in error)) console.error('The local AWS failed:', error);
    }
  }
}

function forgetConditions(...heads: IncomingHttpHeaders[]): void {
  for (const headers of heads) {
    for (const name in headers) if (/(^|-)if-/.test(name)) delete headers[name];
  }
}

/** A request's body as it comes. A client that waits for a go-ahead gets it when the reading begins. */
async function* receive(request: AwsRequest, message: IncomingMessage, response: ServerResponse) {
  if (message.headers.expect) response.writeContinue();
  for await (const chunk of message) {
    request.bodySize += chunk.length;
    yield chunk as Buffer;
  }
}

/** Breaks off by an error, once what was passed on before is out, or after the client has gone. */
async function endTransfer(gone: AbortSignal, isFrozen = false): Promise<never> {
  if (isFrozen && !gone.aborted) await once(gone, 'abort');
  await sleep(1);
  throw Object.assign(new Error('Cut by a fault'), { code: 'CUT' });
}

function refuse(
  request: AwsRequest,
  message: IncomingMessage,
  { status, code = 'InternalError', message: text = code, minutesAhead = 0 }: Fault,
): Reply | undefined {
  const refusal = status
    ? errorReply(request, { status, code, message: text })
    : minutesAhead && refuseTime(request, message, minutesAhead);
  return refusal ? toReply(refusal) : undefined;
}
