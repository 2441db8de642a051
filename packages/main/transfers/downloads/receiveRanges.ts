import { Readable } from 'node:stream';
import { GetObjectCommand, type GetObjectCommandOutput } from '@aws-sdk/client-s3';
import type { DeserializeHandlerOutput, HttpRequest, HttpResponse } from '@smithy/types';
import { defaultTrustedCertificates } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import type { PartialFile } from './partialFile.ts';
import { connectionCount, longestWholeObject, shortestRange } from './receiving/limits.ts';
import { type Answer, type ByteRange, leftToClient } from './receiving/messages.ts';
import { nextLength } from './receiving/rangeLength.ts';
import { RangeReceiver } from './receiving/rangeReceiver.ts';
import { toSignedRequest } from './signedRequest.ts';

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
  /** The shortest wait for an answer so far, in milliseconds. */
  let distance = Number.POSITIVE_INFINITY;
  let output: GetObjectCommandOutput | undefined;

  const receiveByTurns = async () => {
    while (next < target.size) {
      const connection = await receiver.takeConnection();
      const range = { start: next, end: Math.min(next + length, target.size) };
      const size = range.end - next;
      next = range.end;
      const startedAt = performance.now();
      while (range.start < range.end) {
        const answer = await getRange(options, receiver, connection, range);
        output = answer.output;
        range.start += answer.received;
        distance = Math.min(distance, answer.waited);
      }
      length = nextLength(length, { size, time: performance.now() - startedAt, distance });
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
): Promise<{ output: GetObjectCommandOutput } & Pick<Answer, 'received' | 'waited'>> {
  let [received, waited] = [0, 0];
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
      ({ received, waited } = answer);
      return { response: toResponse(answer) } as DeserializeHandlerOutput<GetObjectCommandOutput>;
    },
    { name: 'corvaneReceiveRange', step: 'deserialize', priority: 'low' },
  );
  const output = await send(command, signal && { abortSignal: signal });
  // Empty, but the client takes the request for running until it has been read.
  (output.Body as Readable | undefined)?.resume();
  return { output, received, waited };
}

function toResponse({ status, headers, body }: Answer): HttpResponse {
  // Checksums are for bytes that do not pass here.
  const kept = Object.entries(headers).filter(([name]) => !name.startsWith('x-amz-checksum-'));
  return {
    statusCode: status,
    headers: Object.fromEntries(kept),
    body: Readable.from(body ? [Buffer.from(body)] : []),
  };
}
