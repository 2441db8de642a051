import { createHash } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { type AccessKey, refuseAccess } from '../aws/accessKeys.ts';
import { errorReply, wrongRegion } from '../aws/awsError.ts';
import type { AwsRequest } from '../aws/request.ts';
import { splitUrl } from '../aws/signature.ts';
import { Bucket, type BucketContent } from './bucket.ts';
import { type Content, isKept, md5Of } from './content.ts';
import { operations } from './operations.ts';
import { notImplemented, S3Error } from './s3Error.ts';
import type { Reply } from './send.ts';

export interface StorageOptions {
  /** Buckets by their names: `{ photos: { 'summer.png': bytes, 'notes.txt': 'text', 'many/': 1_000_000 } }`. */
  buckets?: Record<string, BucketContent>;
  /** Requests that are signed for another are refused. Left out, it is "us-east-1" and minds none. */
  region?: string;
  /** Operations that it answers with NotImplemented, as servers do that know less: `['ListObjectVersions']`. */
  lacking?: string[];
}

export interface Storage {
  region: string;
  servesAnyRegion: boolean;
  lacking: string[];
  credentials: AccessKey;
  buckets: Map<string, Bucket>;
}

/**
 * Without a Region the storage calls itself us-east-1 but accepts requests signed for others;
 * naming one, even us-east-1, makes it strict.
 */
export function makeStorage({ buckets = {}, region, lacking = [] }: StorageOptions): Storage {
  const credentials = {
    accessKeyId: 'CORVANEBENCHSERVER01',
    secretAccessKey: 'bench+secret/for+corvane/tests+only/0001',
  };
  return {
    region: region ?? 'us-east-1',
    servesAnyRegion: !region,
    lacking,
    credentials,
    buckets: new Map(Object.entries(buckets).map(([name, content]) => [name, new Bucket(content)])),
  };
}

/** Does what a request asks for, or says in S3's words why not. */
export async function answer(
  storage: Storage,
  request: AwsRequest,
  message: IncomingMessage,
  body: Content,
): Promise<Reply> {
  const { region } = request;
  try {
    // Comes before the signature, so a client with the wrong Region hears of that first. A request
    // that names no Region passes.
    if (region && region !== storage.region && !storage.servesAnyRegion)
      return await toReply(errorReply(request, wrongRegion(region, storage.region)));
    const refusal = refuseAccess(request, message, [storage.credentials], isKept(body) ? body : undefined);
    if (refusal) return await toReply(refusal);
    // Works without await only because perform is synchronous: what it throws still lands in the
    // catch below. Made async, it would need one.
    return perform(storage, request, message, body);
  } catch (error) {
    // Expected refusals keep their own status and code. Anything else is a fault of the server,
    // logged here and told to the client only as a 500.
    if (error instanceof S3Error) return await toReply(errorReply(request, error));
    console.error('The bench server failed:', error);
    return await toReply(errorReply(request, { status: 500, code: 'InternalError' }));
  }
}

function perform(storage: Storage, request: AwsRequest, message: IncomingMessage, body: Content): Reply {
  // Stops requests that name no access key, should refuseAccess have let them through.
  if (!request.accessKeyId) throw new S3Error(403, 'AccessDenied', 'Access Denied');
  // Repeated headers aside, which S3 has none of, each has one text.
  const headers = message.headers as Record<string, string>;
  // Refuses checksum headers instead of ignoring them, so a client that sends x-amz-checksum-crc32
  // gets a 400 before anything is stored.
  const unknown = Object.keys(headers).find((name) => /^x-amz-(checksum|sdk-checksum|trailer)/.test(name));
  if (unknown)
    throw new S3Error(400, 'InvalidArgument', `Unsupported header '${unknown}' received for this API call.`);
  const hash = headers['x-amz-content-sha256'] ?? '';
  // Only a value of 64 characters is compared as a hash; UNSIGNED-PAYLOAD or an absent header
  // skips this.
  if (isKept(body) && /^\w{64}$/.test(hash) && hash !== createHash('sha256').update(body).digest('hex'))
    throw new S3Error(400, 'XAmzContentSHA256Mismatch', 'The body is not the one that was signed.');
  const { 'content-md5': md5 } = headers;
  // The header has the MD5 in base64 while md5Of gives hex, hence the conversion.
  if (isKept(body) && md5 && md5 !== Buffer.from(md5Of(body), 'hex').toString('base64'))
    throw new S3Error(400, 'BadDigest', 'The Content-MD5 you specified did not match what we received.');

  const { bucket: bucketName = '', key = '' } = request;
  const isCall = request.service === 'lambda' && request.path.endsWith('/invocations');
  // The fallback counts only where the request was not recognised as an operation: a Lambda call
  // is known by the end of its path, and the rest fail as "this request".
  const { operation = isCall ? 'Invoke' : 'this request' } = request;
  const perform = operations[operation];
  if (!perform || storage.lacking.includes(operation)) throw notImplemented(operation);
  // A parameter without a value, as in "?uploads", becomes an empty text, so operations must test
  // for undefined, not for truth. Of repeated ones the last wins.
  const query = Object.fromEntries(new URLSearchParams(splitUrl(message)[1]));
  // The spread copies only the outer object; the Map of buckets is the shared one, so changes
  // last.
  const done = perform({ ...storage, bucketName, key, query, headers, body });
  const type = typeof done.body === 'string' && { 'content-type': 'application/xml' };
  // The operation's own status and headers win over these defaults.
  return { status: 200, body: '', ...done, headers: { ...type, ...done.headers } };
}

async function toReply(response: Response): Promise<Reply> {
  const { status, headers } = response;
  return { status, headers: Object.fromEntries(headers), body: await response.text() };
}
