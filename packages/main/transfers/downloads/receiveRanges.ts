import { Readable } from 'node:stream';
import { GetObjectCommand, type GetObjectCommandOutput } from '@aws-sdk/client-s3';
import type { DeserializeHandlerOutput, HttpRequest, HttpResponse } from '@smithy/types';
import { defaultTrustedCertificates } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import type { PartialFile } from './partialFile.ts';
import { connectionCount, longestRange, longestWholeObject } from './receiving/limits.ts';
import { type Answer, type ByteRange, leftToClient } from './receiving/messages.ts';
import { RangeReceiver } from './receiving/rangeReceiver.ts';
import { toSignedRequest } from './signedRequest.ts';

/** In bytes. A range should take no more than a few seconds: what waits for one before it is lost at a stop. */
const shortestRange = longestRange / 16;
/** In milliseconds. */
const slow = 4000;
/** One that is twice as long is not slow then. Much of the time may be that until the first byte. */
const quick = slow / 2;

export interface RangesOptions extends Pick<DownloadOptions, 'send' | 'signal'> {
  target: DownloadTarget;
  file: PartialFile;
  /** Certificates, as PEM, that are trusted beside the usual ones. */
  extraCa?: string[] | undefined;
}

/** Whether so much is missing that it is worth several connections. */
export function isWorthRanges(missingBytes: number): boolean {
  return missingBytes > longestWholeObject;
}

/**
 * Receives what is missing of an object over several connections at once, past the SDK's data path but with its
 * signatures, retries and errors. Answers what the storage has said of the object, or nothing when that path is needed
 * after all: for a storage that ignores ranges, for example.
 */
export async function receiveRanges(options: RangesOptions): Promise<GetObjectCommandOutput | undefined> {
  const { target, file, signal, extraCa = [] } = options;
  const ca = [...defaultTrustedCertificates(), ...extraCa];
  const receiver = new RangeReceiver({ fd: file.fd, position: file.length, ca }, (length) =>
    file.grown(length),
  );
  const stop = () => void receiver.stop();
  signal?.addEventListener('abort', stop);
  if (signal?.aborted) stop();
  let next = file.length;
  let length = shortestRange;
  let output: GetObjectCommandOutput | undefined;

  const receiveByTurns = async () => {
    while (next < target.size) {
      const connection = await receiver.takeConnection();
      const range = { start: next, end: Math.min(next + length, target.size) };
      next = range.end;
      const startedAt = performance.now();
      while (range.start < range.end) {
        const answer = await getRange(options, receiver, connection, range);
        output = answer.output;
        range.start += answer.received;
      }
      const time = performance.now() - startedAt;
      if (time < quick) length = Math.min(length * 2, longestRange);
      if (time > slow) length = Math.max(length / 2, shortestRange);
      receiver.giveBackConnection(connection);
    }
  };
  try {
    await Promise.all(Array.from({ length: connectionCount }, receiveByTurns));
    return output;
  } catch (error) {
    if (hasCode(error, leftToClient)) return undefined;
    throw error;
  } finally {
    signal?.removeEventListener('abort', stop);
    await receiver.stop();
  }
}

async function getRange(
  { target, send, signal }: RangesOptions,
  receiver: RangeReceiver,
  connection: number,
  range: ByteRange,
): Promise<{ output: GetObjectCommandOutput; received: number }> {
  let received = 0;
  const command = new GetObjectCommand({
    Bucket: target.bucket,
    Key: target.key,
    VersionId: target.versionId,
    IfMatch: target.eTag,
    Range: `bytes=${range.start}-${range.end - 1}`,
  });
  // In the place of the client's own request handler.
  command.middlewareStack.add(
    () => async (args) => {
      const request = toSignedRequest(args.request as HttpRequest);
      const answer = await receiver.get({ connection, request, range: { ...range } });
      received = answer.received;
      return { response: toResponse(answer) } as DeserializeHandlerOutput<GetObjectCommandOutput>;
    },
    { name: 'corvaneReceiveRange', step: 'deserialize', priority: 'low' },
  );
  const output = await send(command, signal && { abortSignal: signal });
  // Empty, but the client takes the request for running until it has been read.
  (output.Body as Readable | undefined)?.resume();
  return { output, received };
}

function toResponse({ status, headers, body }: Answer): HttpResponse {
  // They are for bytes that do not pass here.
  const kept = Object.entries(headers).filter(([name]) => !name.startsWith('x-amz-checksum-'));
  return {
    statusCode: status,
    headers: Object.fromEntries(kept),
    body: Readable.from(body ? [Buffer.from(body)] : []),
  };
}
