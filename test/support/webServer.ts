import { EventEmitter, once } from 'node:events';
import http, { type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';

/** What the server has to give. */
export interface WebFile {
  content: Buffer | string;
  /** As the header has it, so with its quotes: `"1"`. */
  etag?: string;
  lastModified?: string;
  contentType?: string;
  /** The server does not say how long it is. */
  hasNoLength?: boolean;
}

/** What is other than usual about an answer. Bytes are those of its body. */
export interface WebFault {
  /** Refuses, with this text. */
  status?: number;
  text?: string;
  /** Sends this in place of an answer, and nothing after it. */
  raw?: string;
  /** Sends elsewhere: a path, or a whole address. */
  redirectTo?: string;
  ignoresRange?: boolean;
  /** Sends the range whatever the file has become. */
  ignoresIfRange?: boolean;
  /** Answers nothing until `release` is called. */
  isSilent?: boolean;
  /** Falls silent after so many bytes until `release` is called. */
  holdAfter?: number;
  /** Breaks the connection after so many bytes, the last of which may be lost with it. */
  cutAfter?: number;
  /** Ends a range after so many bytes, though more was asked for. */
  longestRange?: number;
}

export interface WebRequest {
  path: string;
  headers: IncomingHttpHeaders;
}

/** A web server on this machine that knows ranges, and can be told to fail. */
export interface WebServer {
  /** `http://127.0.0.1:…` */
  readonly origin: string;
  /** This server under another host's name: `http://localhost:…` */
  readonly otherOrigin: string;
  /** What it has at every path. Can be replaced or changed at any time. */
  file: WebFile;
  /** What it has at single paths instead. */
  readonly files: Map<string, WebFile>;
  /** For the next requests, one each. */
  readonly next: WebFault[];
  /** For all requests after those. */
  always: WebFault;
  /** All that have come, in order. */
  readonly requests: WebRequest[];
  /** Settles when an answer is held back, at once when one is. */
  held(): Promise<void>;
  /** Goes on with all answers that are held back. */
  release(): void;
}

/** Starts a web server that goes with the test. */
export async function startWebServer(file: WebFile): Promise<WebServer> {
  const requests: WebRequest[] = [];
  const next: WebFault[] = [];
  const events = new EventEmitter();
  const heldBack = new Set<ServerResponse>();

  const hold = async (response: ServerResponse) => {
    heldBack.add(response);
    response.once('close', () => heldBack.delete(response));
    events.emit('held');
    await Promise.race([once(events, 'release'), once(response, 'close')]);
    heldBack.delete(response);
  };

  const server = http.createServer(async (request, response) => {
    requests.push({ path: request.url!, headers: request.headers });
    const fault = next.shift() ?? web.always;
    if (fault.isSilent) await hold(response);
    if (fault.raw !== undefined) {
      request.socket.write(fault.raw);
    } else if (fault.redirectTo !== undefined) {
      response.writeHead(302, { Location: fault.redirectTo }).end('It is over there.');
    } else if (fault.status) {
      response.writeHead(fault.status).end(fault.text);
    } else {
      const body = writeHead(request, response, web.files.get(request.url!) ?? web.file, fault);
      const { holdAfter = body.length, cutAfter } = fault;
      const stop = cutAfter ?? holdAfter;
      response.write(body.subarray(0, stop), () => cutAfter !== undefined && response.destroy());
      if (cutAfter !== undefined) return;
      if (holdAfter < body.length) await hold(response);
      response.end(body.subarray(stop));
    }
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(async () => {
    const closed = once(server.close(), 'close');
    server.closeAllConnections();
    await closed;
  });

  const { port } = server.address() as AddressInfo;
  const web: WebServer = {
    origin: `http://127.0.0.1:${port}`,
    otherOrigin: `http://localhost:${port}`,
    file,
    files: new Map(),
    next,
    always: {},
    requests,
    held: async () => void (heldBack.size > 0 || (await once(events, 'held'))),
    release: () => void events.emit('release'),
  };
  return web;
}

/** Says what comes, and answers the body. */
function writeHead(
  request: IncomingMessage,
  response: ServerResponse,
  file: WebFile,
  fault: WebFault,
): Buffer {
  const content = Buffer.from(file.content);
  const { etag, lastModified, contentType = 'application/octet-stream', hasNoLength } = file;
  response.setHeader('Content-Type', contentType);
  if (etag) response.setHeader('ETag', etag);
  if (lastModified) response.setHeader('Last-Modified', lastModified);

  const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? '') ?? [];
  const condition = request.headers['if-range'];
  // A weak ETag promises no equal bytes, so it never holds here.
  const isSame =
    !condition ||
    fault.ignoresIfRange ||
    condition === lastModified ||
    (condition === etag && !etag.startsWith('W/'));
  let status = 200;
  let body = content;
  if (first && isSame && !fault.ignoresRange) {
    const start = Number(first);
    const { longestRange = content.length } = fault;
    const end = Math.min(content.length, start + longestRange, last ? Number(last) + 1 : content.length);
    const isThere = start < end;
    status = isThere ? 206 : 416;
    body = content.subarray(start, end);
    const range = isThere ? `${start}-${end - 1}` : '*';
    response.setHeader('Content-Range', `bytes ${range}/${content.length}`);
  }
  if (!hasNoLength) response.setHeader('Content-Length', body.length);
  response.writeHead(status);
  response.flushHeaders();
  return body;
}
