import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import {
  GetObjectCommand,
  type GetObjectCommandOutput,
  HeadObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { describeS3ReadError } from '../../connections/index.ts';
import { hasCode, httpStatusOf, isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';

/** An object that other programs may read. */
export interface ServedObject {
  readonly bucket: string;
  readonly key: string;
  /** Lets web pages of any origin read it. */
  readonly allowCors: boolean;
  /** The revision that the first reader got. */
  eTag?: string | undefined;
  /** Why the last reader got nothing, for the user. */
  failure?: string | undefined;
}

/** One part of the object, as players ask for it; more than one at once is not served. */
const oneRange = /^bytes=\d*-\d*$/;

const replaced = 'The object has been replaced. Start a new proxy for its new content.';

/** Answers one request of a reader with the object, or a part of it, as it comes from S3. */
export async function serveObject(
  request: IncomingMessage,
  response: ServerResponse,
  object: ServedObject,
  getClient: () => S3Client,
): Promise<void> {
  const { method = '' } = request;
  const methods = object.allowCors ? 'GET, HEAD, OPTIONS' : 'GET, HEAD';
  if (method === 'OPTIONS' && object.allowCors) {
    const headers = {
      'access-control-allow-origin': '*',
      'access-control-allow-methods': methods,
      'access-control-allow-headers': 'Range',
      'access-control-max-age': '300',
      'cache-control': 'no-store',
    };
    return void response.writeHead(204, headers).end();
  }
  if (method !== 'GET' && method !== 'HEAD')
    return refuse(response, 405, 'Method not allowed', { allow: methods });

  // A reader that leaves ends the download from S3, whether that has begun to answer or not.
  const reader = new AbortController();
  response.once('close', () => reader.abort());
  try {
    const found = await readObject(request, object, getClient(), reader.signal);
    object.failure = undefined;
    response.writeHead(found.ContentRange ? 206 : 200, headersOf(found, object));
    if (found.Body) await pipeline(found.Body as Readable, response);
    else response.end();
  } catch (error) {
    // The response is broken off then, so that nobody takes a part for the whole.
    if (reader.signal.aborted || response.headersSent) return;
    object.failure = describeFailure(error);
    console.warn(`[localObjectProxy] ${object.key}: ${object.failure}`);
    if (isPreconditionFailedError(error)) refuse(response, 410, replaced);
    else if (httpStatusOf(error) === 404) refuse(response, 404, 'Object not found');
    else refuse(response, 502, 'Upstream object request failed');
  }
}

/** Answers without the object. */
export function refuse(
  response: ServerResponse,
  status: number,
  reason: string,
  headers?: OutgoingHttpHeaders,
): void {
  response
    .writeHead(status, {
      'content-type': 'text/plain; charset=utf-8',
      'cache-control': 'no-store',
      ...headers,
    })
    .end(reason);
}

/** Asks S3 for what the reader asks for. Parts are always those of one revision, as readers put them together. */
async function readObject(
  { method, headers }: IncomingMessage,
  object: ServedObject,
  client: S3Client,
  abortSignal: AbortSignal,
): Promise<GetObjectCommandOutput> {
  const { bucket, key, eTag } = object;
  const read = async (part?: { Range: string; IfMatch: string | undefined }) => {
    const input = { Bucket: bucket, Key: key, ...part };
    const found: GetObjectCommandOutput =
      method === 'HEAD'
        ? await client.send(new HeadObjectCommand(input), { abortSignal })
        : await client.send(new GetObjectCommand(input), { abortSignal });
    object.eTag ??= found.ETag;
    if (!found.ContentRange || found.ETag === object.eTag) return found;
    // Not every server looks at the condition, and the first readers have none.
    (found.Body as Readable | undefined)?.destroy();
    throw codedError('PreconditionFailed', replaced);
  };
  const { range = '', 'if-range': revision = eTag } = headers;
  // Who has begun with another revision is to get the whole.
  if (!oneRange.test(range) || revision !== eTag) return await read();
  try {
    return await read({ Range: range, IfMatch: eTag });
  } catch (error) {
    // An empty object has no first byte, with which players begin.
    if (httpStatusOf(error) === 416 && /^bytes=0*-/.test(range)) return await read();
    throw error;
  }
}

function headersOf(found: GetObjectCommandOutput, { allowCors }: ServedObject): OutgoingHttpHeaders {
  const type = found.ContentType || 'application/octet-stream';
  const headers = {
    'content-type': type,
    'content-encoding': found.ContentEncoding,
    'content-length': found.ContentLength,
    'content-range': found.ContentRange,
    etag: found.ETag,
    'last-modified': found.LastModified?.toUTCString(),
    'accept-ranges': found.AcceptRanges || 'bytes',
    'cache-control': 'private, no-store',
    'x-content-type-options': 'nosniff',
    // A browser shows a page, but runs nothing in it. The player that it makes for a film has to get the film. Behind a
    // comma stands a second type, which browsers prefer.
    'content-security-policy': `default-src 'none'; ${/^(video|audio)\/[^,]*$/i.test(type) ? "media-src 'self'" : 'sandbox'}`,
    'referrer-policy': 'no-referrer',
    'access-control-allow-origin': allowCors ? '*' : undefined,
  };
  return Object.fromEntries(
    Object.entries(headers).filter(([, value]) => value !== undefined && value !== ''),
  );
}

function describeFailure(error: unknown): string {
  if (isPreconditionFailedError(error)) return replaced;
  if (hasCode(error, 'InvalidObjectState')) return 'The object is archived. Restore it first.';
  return describeS3ReadError(error, 'The last attempt failed').error;
}
