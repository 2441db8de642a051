/*
 * Writes a finished reply to the HTTP response. Bodies that were kept are sent as they are, while
 * for those of which only the length is known, filler bytes of that length are streamed.
 */
import { randomBytes } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { type Content, isKept } from './content.ts';

export interface Reply {
  status: number;
  headers: Record<string, string>;
  body: string | Content;
}

/** Sent again and again in place of bytes that were not kept. */
const filler = randomBytes(1024 * 1024);

/** Answers a request. */
export async function send(response: ServerResponse, { status, headers, body }: Reply): Promise<void> {
  response.statusCode = status;
  response.setHeaders(new Map(Object.entries(headers)));
  const { method } = response.req;
  // The answer to HEAD has no body, so the length has to be told here.
  if (method === 'HEAD') response.setHeader('content-length', body.length);
  if (typeof body === 'string' || isKept(body)) {
    response.end(body);
  } else if (method === 'HEAD') {
    response.end();
  } else {
    // Without it Node.js would send the stream in chunks and the client would not learn the size
    // beforehand.
    response.setHeader('content-length', body.length);
    await pipeline(Readable.from(fill(body.length)), response);
  }
}

function* fill(length: number) {
  // `subarray` stops at the end of the filler, so 2.5 MiB go out as 1, 1 and 0.5 MiB; a length of
  // 0 yields nothing.
  for (let left = length; left > 0; left -= filler.length) yield filler.subarray(0, left);
}
