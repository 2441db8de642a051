import http, { type IncomingMessage } from 'node:http';
import https from 'node:https';
import { addAbortSignal } from 'node:stream';
import type { NetworkSettings } from '../../connections/index.ts';
import { filterHeaders, hasHeader, type RequestHeaders } from './requestHeaders.ts';
import { sourceAgent } from './sourceAgent.ts';
import { readSourceFailure } from './sourceFailure.ts';

interface SourceRequest {
  headers?: RequestHeaders | undefined;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  /** Ends the request, and the answer's body. */
  signal: AbortSignal;
}

/** What the source's server has answered. */
export interface SourceAnswer {
  /** Not read yet. */
  body: IncomingMessage;
  statusCode: number;
  contentLength: number | undefined;
  contentType: string | undefined;
  /** The file is packed like this, although nobody has asked for that. */
  contentEncoding: string | undefined;
  contentRange: string | undefined;
  etag: string | undefined;
  lastModified: string | undefined;
}

const mostRedirects = 5;

const defaultHeaders: RequestHeaders = {
  'User-Agent': 'OndrithCorvane-UrlUpload/1.0',
  Accept: '*/*',
  // The file as it is: its size is compared with what the server says.
  'Accept-Encoding': 'identity',
};

/** All others may be the key to what the user has at the first server. */
const forEveryServer = ['accept', 'user-agent', 'range', 'if-range'];

/** Asks for the file at an address. Fails with a `SourceFailure` when the server answers anything else. */
export async function fetchUrlStream(address: string, request: SourceRequest): Promise<SourceAnswer> {
  let url = checkAddress(URL.parse(address));
  let headers = request.headers ?? {};
  for (let redirects = 0; ; redirects++) {
    headers = withCredentialsOf(url, headers);
    const answer = await get(url, { ...request, headers });
    const { statusCode = 0 } = answer;
    const { location } = answer.headers;
    if (statusCode >= 300 && statusCode < 400 && location !== undefined) {
      answer.destroy();
      if (redirects === mostRedirects) throw new Error(`Too many redirects (>${mostRedirects})`);
      const next = checkAddress(URL.parse(location, url.href));
      if (next.origin !== url.origin) {
        headers = filterHeaders(headers, (name) => forEveryServer.includes(name));
      }
      url = next;
    } else if (statusCode >= 200 && statusCode < 300) {
      return describe(answer);
    } else {
      throw await readSourceFailure(answer);
    }
  }
}

function checkAddress(url: URL | null): URL {
  if (!url) throw new Error('The source leads to an address that cannot be read.');
  if (url.protocol !== 'http:' && url.protocol !== 'https:') {
    throw new Error(`Unsupported URL scheme: ${url.protocol}`);
  }
  return url;
}

/** A user name and password in the address go as a header, so that they are kept or dropped like the others. */
function withCredentialsOf({ username, password }: URL, headers: RequestHeaders): RequestHeaders {
  if (!(username || password) || hasHeader(headers, 'Authorization')) return headers;
  const credentials = Buffer.from(`${decode(username)}:${decode(password)}`).toString('base64');
  return { ...headers, Authorization: `Basic ${credentials}` };
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

async function get(url: URL, { headers = {}, network, signal }: SourceRequest): Promise<IncomingMessage> {
  const address = new URL(url);
  address.username = '';
  address.password = '';
  const defaults = filterHeaders(defaultHeaders, (name) => !hasHeader(headers, name));
  const agent = sourceAgent(url, network);
  const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>();
  const { get } = url.protocol === 'https:' ? https : http;
  get(address, { headers: { ...defaults, ...headers }, agent: agent ?? false, signal })
    .on('response', (answer) => resolve(addAbortSignal(signal, answer)))
    .on('error', reject)
    // The first byte may take long. Meanwhile only this tells that the server is still there.
    .on('socket', (socket) => socket.setKeepAlive(true, 30_000))
    .on('close', () => {
      // The server may want to speak something else than HTTP.
      reject(new Error('The source server has given no answer.'));
      agent?.destroy();
    });
  return await promise;
}

function describe(body: IncomingMessage): SourceAnswer {
  const { headers, statusCode = 0 } = body;
  const length = headers['content-length'];
  return {
    body,
    statusCode,
    contentLength: length === undefined ? undefined : Number(length),
    contentType: headers['content-type'],
    contentEncoding: headers['content-encoding'],
    contentRange: headers['content-range'],
    etag: headers.etag,
    lastModified: headers['last-modified'],
  };
}
