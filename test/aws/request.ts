import type { IncomingMessage } from 'node:http';
import { s3Operation } from './s3Operation.ts';
import { readSignature, splitUrl } from './signature.ts';

/** A request that reached the local AWS, as tests see it. Secrets are left out of it. */
export interface AwsRequest {
  method: string;
  host: string;
  /** As it was sent: still encoded, without the query. */
  path: string;
  query: Record<string, string>;
  headers: Record<string, string>;
  /** By its signing name, such as "s3", "sts" or "lambda". */
  service: string;
  /** By the name in the AWS documentation, where the request tells it. */
  operation: string | undefined;
  /** The Region and key that it is signed for; none in an unsigned request. */
  region: string | undefined;
  accessKeyId: string | undefined;
  bucket: string | undefined;
  key: string | undefined;
  /** The bytes that came so far. */
  bodySize: number;
  /** None while it runs, and for good when the reply did not get through. */
  status: number | undefined;
  /** Milliseconds, comparable with `performance.now()`. */
  startedAt: number;
  endedAt: number | undefined;
}

/**
 * Picks requests: by the name of the operation, by fields (a regular expression fits any of them, `query` and
 * `headers` take objects of the same kind), or by a function.
 */
export type Match = string | Fields<AwsRequest> | ((request: AwsRequest) => boolean);
type Fields<T> = { [K in keyof T]?: T[K] | RegExp | (T[K] extends object ? Fields<T[K]> : never) };

export function matches(request: AwsRequest, match: Match): boolean {
  if (typeof match === 'function') return match(request);
  return fits(request, typeof match === 'string' ? { operation: match } : match);
}

function fits(value: unknown, wanted: unknown): boolean {
  if (wanted instanceof RegExp) return value !== undefined && wanted.test(String(value));
  if (!(wanted instanceof Object)) return value === wanted;
  return Object.entries(wanted).every(([name, part]) => fits((value as Record<string, unknown>)[name], part));
}

/** Reads from a request's head what it wants of AWS. */
export function readRequest(message: IncomingMessage): AwsRequest {
  const { method = '', headers } = message;
  const [path, search] = splitUrl(message);
  const query = Object.fromEntries(new URLSearchParams(search));
  const signature = readSignature(message);
  const request: AwsRequest = {
    method,
    host: headers.host ?? '',
    path,
    query: withoutSecrets(query),
    headers: withoutSecrets(headers),
    service: signature?.service ?? (path === '/' && isForm(headers) ? 'sts' : 's3'),
    operation: headers['x-amz-target']?.toString().split('.').pop(),
    region: signature?.region,
    accessKeyId: signature?.accessKeyId,
    bucket: undefined,
    key: undefined,
    bodySize: 0,
    status: undefined,
    startedAt: performance.now(),
    endedAt: undefined,
  };
  if (path.startsWith('/v20180820/')) request.service = 's3-control';
  if (request.service !== 's3') return request;

  const inHost = bucketInHost(request);
  const [bucket, key] = inHost ? [inHost, path.slice(1)] : path.slice(1).split(/\/(.*)/s);
  request.bucket = bucket ? decode(bucket) : undefined;
  request.key = key ? decode(key) : undefined;
  request.operation = s3Operation(request);
  return request;
}

/** The bucket of an address such as http://photos.localhost:4000/summer.png. */
export function bucketInHost({ service, host }: AwsRequest): string | undefined {
  return service === 's3' ? /^(.+)\.localhost(:\d+)?$/.exec(host)?.[1] : undefined;
}

/** Whether a request speaks the older language of AWS: a form with the operation in `Action`, answered in XML. */
export function isForm(headers: { 'content-type'?: string | undefined }): boolean {
  return !!headers['content-type']?.startsWith('application/x-www-form-urlencoded');
}

function withoutSecrets(fields: Record<string, string | string[] | undefined>): Record<string, string> {
  const secret = /signature$|(security|bearer)[-_]token$|customer-key$|^cookie$/i;
  return Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [
      name,
      secret.test(name) ? '…' : String(value).replace(/(Signature=|Bearer ).*/, '$1…'),
    ]),
  );
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
