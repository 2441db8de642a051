import { createHash } from 'node:crypto';
import type { S3Client } from '@aws-sdk/client-s3';

const FLEXIBLE_VALUE_HEADER = /^x-amz-checksum-(?:crc32|crc32c|crc64nvme|sha1|sha256)$/i;

/** Marks a call whose caller chose a checksum, in the context that all middlewares of the call share. */
const CALLER_REQUESTED_CHECKSUM = 'corvaneCallerRequestedChecksum';

interface BuiltRequest {
  headers: Record<string, string>;
  body?: unknown;
}

/** Whether an operation's input names a checksum. ChecksumMode does not: it only asks for a check of the answer. */
export function inputRequestsChecksum(input: object | undefined): boolean {
  return Object.entries(input ?? {}).some(
    ([name, value]) => name.startsWith('Checksum') && name !== 'ChecksumMode' && (value ?? '') !== '',
  );
}

/**
 * Replaces the checksum that the S3 client added to a request by Content-MD5, and tells whether it did. Only a
 * buffered body is touched: a stream may be read once only, and carries its checksum behind it.
 */
export function rewriteRequiredChecksumToMd5(
  request: BuiltRequest,
  callerRequestedChecksum: boolean,
): boolean {
  const { headers, body } = request;
  const names = Object.keys(headers);
  const has = (wanted: string) => names.some((name) => name.toLowerCase() === wanted);
  const values = names.filter((name) => FLEXIBLE_VALUE_HEADER.test(name));
  const buffered = typeof body === 'string' || body instanceof Uint8Array;
  if (callerRequestedChecksum || !buffered || !values.length) return false;
  if (has('x-amz-trailer') || has('content-md5')) return false;

  const algorithm = names.filter((name) => name.toLowerCase() === 'x-amz-sdk-checksum-algorithm');
  for (const name of [...values, ...algorithm]) delete headers[name];
  headers['content-md5'] = createHash('md5').update(body).digest('base64');
  return true;
}

/** Installed again on the same client, each middleware takes its own place. */
export function installLegacyMd5({ middlewareStack }: S3Client): void {
  middlewareStack.add(
    (next, context) => (call) => {
      context[CALLER_REQUESTED_CHECKSUM] = inputRequestsChecksum(call.input);
      // A copy, because the client writes its own choice into the input, which the caller may send again.
      return next({ ...call, input: { ...call.input } });
    },
    { name: 'corvaneCompatibleChecksumIntent', step: 'initialize', priority: 'high', override: true },
  );
  middlewareStack.add(
    (next, context) => (call) => {
      const request = call.request as Partial<BuiltRequest>;
      if (request.headers) {
        rewriteRequiredChecksumToMd5(request as BuiltRequest, context[CALLER_REQUESTED_CHECKSUM]);
      }
      return next(call);
    },
    { name: 'corvaneCompatibleLegacyMd5', step: 'build', priority: 'low', override: true },
  );
}
