/*
 * Runs an HTTP server on the loopback address that serves one buffer, whole or by range, whatever
 * URL is asked for. `start` has to finish before `client` is called without an endpoint, since the
 * port is known only then. Each GET is recorded in `requests` and offered to `misbehave`, which
 * may answer it instead; otherwise the regular answer follows. Content, ETag and misbehaviour can
 * be changed between requests.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import http, { type IncomingHttpHeaders, type RequestListener, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { S3Client } from '@aws-sdk/client-s3';

export interface TestRequest {
  url: string;
  headers: IncomingHttpHeaders;
  /**
   * `end` is exclusive, unlike in the header: `bytes=0-9` gives 0 and 10.
   */
  start: number;
  end: number;
  /** How many requests came before. */
  index: number;
}

export interface TestStorageOptions {
  content: Buffer;
  eTag?: string | undefined;
  /** Answers in the place of the storage, and says so. */
  misbehave?: ((request: TestRequest, response: ServerResponse) => boolean) | undefined;
}

/** A storage with one object, that does with a request what no good one would. */
export class TestStorage implements AsyncDisposable {
  readonly requests: TestRequest[] = [];
  readonly #server = http.createServer((request, response) => this.answer(request, response));
  content: Buffer;
  eTag: string | undefined;
  misbehave: TestStorageOptions['misbehave'];

  /**
   * An `eTag` of undefined counts as left out and gets the MD5. To serve none, set the field to
   * undefined afterwards.
   */
  constructor({ content, eTag = `"${md5(content)}"`, misbehave }: TestStorageOptions) {
    this.content = content;
    this.eTag = eTag;
    this.misbehave = misbehave;
  }

  async start(): Promise<this> {
    // Port 0 lets the system pick a free one, so that tests can run side by side.
    await once(this.#server.listen(0, '127.0.0.1'), 'listening');
    return this;
  }

  client(endpoint = `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`): S3Client {
    const credentials = { accessKeyId: 'test', secretAccessKey: 'test' };
    return new S3Client({ endpoint, region: 'us-east-1', credentials, forcePathStyle: true });
  }

  readonly answer: RequestListener = ({ method, url = '', headers }, response) => {
    const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(headers.range ?? '') ?? [];
    const start = Number(first ?? 0);
    const end = last ? Number(last) + 1 : this.content.length;
    if (this.eTag) response.setHeader('etag', this.eTag);
    // Other methods, such as HEAD, are neither recorded nor offered to `misbehave`, so they do not
    // shift `index`.
    if (method === 'GET') {
      const request = { url, headers, start, end, index: this.requests.length };
      this.requests.push(request);
      if (this.misbehave?.(request, response)) return;
    }
    const length = String(end - start);
    if (headers.range) {
      const range = `bytes ${start}-${end - 1}/${this.content.length}`;
      response.writeHead(206, { 'content-range': range, 'content-length': length });
    } else response.writeHead(200, { 'content-length': length });
    response.end(method === 'GET' ? this.content.subarray(start, end) : undefined);
  };

  async [Symbol.asyncDispose](): Promise<void> {
    const closed = once(this.#server.close(), 'close');
    // The server's `close` event waits for open connections; a client that keeps one alive would
    // hold up the disposal.
    this.#server.closeAllConnections();
    await closed;
  }
}

export function md5(content: Buffer): string {
  return createHash('md5').update(content).digest('hex');
}
