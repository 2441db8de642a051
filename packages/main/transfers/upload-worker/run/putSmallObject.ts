import { hash } from 'node:crypto';
import { crc32 } from 'node:zlib';
import { PutObjectCommand, type PutObjectCommandInput, type S3Client } from '@aws-sdk/client-s3';
import type { HttpRequest, HttpResponse } from '@smithy/types';
import { repeatHeaders } from '../../../repeatHeaders.ts';
import { addressOf, type BucketAddress, pathOf } from '../../bucketAddress.ts';
import { crc32ToBase64, takesChecksums } from '../../multipart/index.ts';
import type { WrittenObject } from './writtenObject.ts';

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

export type SmallObject = PutObjectCommandInput & { Body: Buffer };

const hashOfNothing = hash('sha256', '');
/** What the SDK's requests have shown. */
const addresses = new WeakMap<S3Client, Map<string, BucketAddress | undefined>>();

/**
 * Writes small objects with half the work that the SDK does for each. The first one of a bucket goes through the SDK and
 * shows the way, and whatever does not succeed at once is sent again by the SDK, with its retries and errors.
 */
export async function putSmallObject(
  client: S3Client,
  input: SmallObject,
  sha256: string,
  abortSignal: AbortSignal,
): Promise<WrittenObject> {
  const address = addresses.get(client)?.get(input.Bucket!);
  const written = address && (await putDirectly(client, address, input, sha256, abortSignal));
  if (written) return written;
  const command = new PutObjectCommand(input);
  command.middlewareStack.use(repeatHeaders());
  if (!address) learnAddress(client, command);
  return client.send(command, { abortSignal });
}

function learnAddress(client: S3Client, command: PutObjectCommand): void {
  const { Bucket, Key } = command.input;
  command.middlewareStack.add(
    (next, context) => (args) => {
      const known = addresses.get(client) ?? new Map<string, BucketAddress | undefined>();
      addresses.set(
        client,
        known.set(Bucket!, addressOf(args.request as HttpRequest, Key!, context.endpointV2)),
      );
      return next(args);
    },
    { name: 'corvaneLearnAddress', step: 'finalizeRequest', priority: 'high' },
  );
}

/** Whether the server says that there is no such object, for a fraction of the work that the SDK does to find out. */
export async function isKnownFree(
  client: S3Client,
  bucket: string,
  key: string,
  abortSignal: AbortSignal,
): Promise<boolean> {
  const address = addresses.get(client)?.get(bucket);
  if (!address) return false;
  const request = { method: 'HEAD', key, headers: {}, sha256: hashOfNothing };
  const response = await sendDirectly(client, address, request, abortSignal).catch(() => undefined);
  return response?.statusCode === 404;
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
  try {
    const request = { method: 'PUT', key: input.Key!, headers, sha256, body: input.Body };
    const response = await sendDirectly(client, address, request, abortSignal);
    if (response.statusCode !== 200) return undefined;
    return {
      ETag: response.headers.etag,
      VersionId: response.headers['x-amz-version-id'],
      ChecksumCRC32: response.headers['x-amz-checksum-crc32'],
    };
  } catch (error) {
    if (abortSignal.aborted) throw error;
    return undefined;
  }
}

interface DirectRequest {
  method: string;
  key: string;
  headers: Record<string, string>;
  body?: Buffer;
  /** Of the body. */
  sha256: string;
}

async function sendDirectly(
  { config }: S3Client,
  address: BucketAddress,
  { method, key, headers, body, sha256 }: DirectRequest,
  abortSignal: AbortSignal,
): Promise<HttpResponse> {
  const { request, signing } = address;
  const signer = await config.signer();
  const signed = await signer.sign(
    {
      ...request,
      method,
      path: pathOf(address, key),
      headers: { ...request.headers, ...headers, 'x-amz-content-sha256': sha256 },
      body,
    },
    { ...signing, signingDate: new Date(Date.now() + config.systemClockOffset) },
  );
  const { response } = await config.requestHandler.handle(signed as never, { abortSignal });
  response.body.resume();
  return response;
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
