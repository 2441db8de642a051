import type { PutObjectCommand, S3Client } from '@aws-sdk/client-s3';
import type { HttpRequest, HttpResponse } from '@smithy/types';
import { addressOf, type BucketAddress, pathOf } from '../../bucketAddress.ts';

/** What the SDK's requests have shown. */
const addresses = new WeakMap<S3Client, Map<string, BucketAddress | undefined>>();

/** Where the requests for a bucket go, once the SDK has sent one there. */
export function knownAddress(client: S3Client, bucket: string): BucketAddress | undefined {
  return addresses.get(client)?.get(bucket);
}

/** Lets a command that the SDK is about to send show the way to its bucket. */
export function learnAddress(client: S3Client, command: PutObjectCommand): void {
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

interface DirectRequest {
  method: 'HEAD' | 'PUT';
  key: string;
  headers?: Record<string, string>;
  body?: Buffer;
  /** Of the body. */
  sha256: string;
}

/** Signs and sends a request for a fraction of the work that the SDK does, and without its retries and errors. */
export async function sendDirectly(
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
      // The way was learned from a PUT, whose query says that it is one.
      ...(method === 'HEAD' && { query: {} }),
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
