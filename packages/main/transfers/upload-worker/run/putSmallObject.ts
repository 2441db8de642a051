import { Readable } from 'node:stream';
import { crc32 } from 'node:zlib';
import { PutObjectCommand, type PutObjectCommandInput, type S3Client } from '@aws-sdk/client-s3';
import type { HttpRequest } from '@smithy/types';
import { codedError } from '../../../errors/codedError.ts';
import { lookBeforeRepeating, lookBeforeSending } from '../../../s3/copying/lookBeforeRepeating.ts';
import { repeatHeaders } from '../../../s3/repeatHeaders.ts';
import type { BucketAddress } from '../../bucketAddress.ts';
import { crc32ToBase64, maybeThrottle, takesChecksums } from '../../multipart/index.ts';
import { knownAddress, learnAddress, sendDirectly } from './directRequests.ts';
import type { WrittenObject } from './writtenObject.ts';

/** In bytes. */
const pacedPiece = 16 * 1024;

/** The headers of what can be sent without the SDK's help. The checksum is added here. */
const headerNames: { [Name in keyof PutObjectCommandInput]?: string } = {
  ACL: 'x-amz-acl',
  ContentDisposition: 'content-disposition',
  ContentLength: 'content-length',
  ContentMD5: 'content-md5',
  ContentType: 'content-type',
  IfMatch: 'if-match',
  IfNoneMatch: 'if-none-match',
};

type SmallObject = PutObjectCommandInput & { Body: Buffer };

interface SendingOptions {
  bytesPerSecond?: number | undefined;
  /** Fails where the object may not be written any more. Asked before it is sent again. */
  beforeRepeating?: (() => Promise<unknown>) | undefined;
}

/**
 * Writes small objects with half the work that the SDK does for each. The first one of a bucket goes through the SDK and
 * shows the way, and whatever does not succeed at once is sent again by the SDK, with its retries and errors.
 */
export async function putSmallObject(
  client: S3Client,
  input: SmallObject,
  sha256: string,
  abortSignal: AbortSignal,
  { bytesPerSecond = 0, beforeRepeating }: SendingOptions = {},
): Promise<WrittenObject> {
  const address = bytesPerSecond ? undefined : knownAddress(client, input.Bucket!);
  const written = address && (await putDirectly(client, address, input, sha256, abortSignal));
  if (written) return written;
  const command = new PutObjectCommand(input);
  command.middlewareStack.use(repeatHeaders());
  if (beforeRepeating)
    command.middlewareStack.use((address ? lookBeforeSending : lookBeforeRepeating)(beforeRepeating));
  if (bytesPerSecond) paceBody(command, input.Body, bytesPerSecond);
  else if (!address) learnAddress(client, command);
  return client.send(command, { abortSignal });
}

/** Lets each try take the time that a limit gives it. */
function paceBody({ middlewareStack }: PutObjectCommand, body: Buffer, bytesPerSecond: number): void {
  const pieces = function* () {
    for (let at = 0; at < body.length; at += pacedPiece) yield body.subarray(at, at + pacedPiece);
  };
  middlewareStack.add(
    (next) => (args) => {
      (args.request as HttpRequest).body = maybeThrottle(Readable.from(pieces()), bytesPerSecond);
      return next(args);
    },
    { name: 'corvanePaceBody', step: 'deserialize' },
  );
}

/** Answers nothing when S3 did not write the object, or when that is not known. */
async function putDirectly(
  client: S3Client,
  address: BucketAddress,
  input: SmallObject,
  sha256: string,
  abortSignal: AbortSignal,
): Promise<WrittenObject | undefined> {
  const headers = headersOf(input);
  if (!headers) return undefined;
  if (await takesChecksums(client)) {
    headers['x-amz-checksum-crc32'] = crc32ToBase64(crc32(input.Body));
    headers['x-amz-sdk-checksum-algorithm'] = 'CRC32';
  }
  const request = { method: 'PUT', key: input.Key!, headers, sha256, body: input.Body } as const;
  const response = await sendDirectly(client, address, request, abortSignal).catch((error) => {
    if (abortSignal.aborted) throw error;
  });
  // The SDK would be refused as well.
  if (response?.statusCode === 412) throw codedError('PreconditionFailed', 'The object is not as expected.');
  if (response?.statusCode !== 200) return undefined;
  return {
    ETag: response.headers.etag,
    VersionId: response.headers['x-amz-version-id'],
    ChecksumCRC32: response.headers['x-amz-checksum-crc32'],
  };
}

/** Nothing when the input has more than can be sent here. */
function headersOf(input: SmallObject): Record<string, string> | undefined {
  const { Bucket: _, Key: __, Body: ___, Metadata = {}, ...rest } = input;
  const headers: Record<string, string> = {};
  for (const [name, value] of Object.entries(rest)) {
    if (value === undefined) continue;
    const header = headerNames[name as keyof PutObjectCommandInput];
    if (!header) return undefined;
    headers[header] = String(value);
  }
  for (const [name, value] of Object.entries(Metadata)) headers[`x-amz-meta-${name.toLowerCase()}`] = value;
  return headers;
}
