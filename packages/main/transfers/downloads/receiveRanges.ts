import { Readable } from 'node:stream';
import tls from 'node:tls';
import { GetObjectCommand, type GetObjectCommandOutput } from '@aws-sdk/client-s3';
import type { DeserializeHandlerOutput, HttpRequest, HttpResponse } from '@smithy/types';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import { wrongRange } from './errors.ts';
import type { PartialFile } from './partialFile.ts';
import type { Answer, ByteRange, SignedRequest } from './receiving/messages.ts';
import { RangeReceiver } from './receiving/rangeReceiver.ts';

const mebibyte = 1024 * 1024;
const connections = 8;
/** A range takes no longer than a few seconds, as a stop loses those that others are still missing before. */
const ranges = { shortest: mebibyte, longest: 8 * mebibyte, quick: 500, slow: 4000 };

export interface RangesOptions extends Pick<DownloadOptions, 'send' | 'signal'> {
  target: DownloadTarget;
  file: PartialFile;
  /** Certificates, as PEM, that are trusted beside the usual ones. */
  extraCa?: string[] | undefined;
}

/** Whether so much is missing that it is worth several connections. */
export function isWorthRanges(missingBytes: number): boolean {
  return missingBytes > ranges.longest;
}

/**
 * Receives what is missing of an object over several connections at once, past the SDK's data path but with its
 * signatures, retries and errors. Answers what the server has said of the object, or nothing when it ignores ranges.
 */
export async function receiveRanges(options: RangesOptions): Promise<GetObjectCommandOutput | undefined> {
  const { target, file, signal, extraCa = [] } = options;
  const receiver = new RangeReceiver(
    {
      fd: file.fd,
      position: file.length,
      connections,
      longestRange: ranges.longest,
      ca: [...tls.getCACertificates('default'), ...extraCa],
    },
    (length) => file.grown(length),
  );
  const stop = () => void receiver.stop();
  signal?.addEventListener('abort', stop);
  let next = file.length;
  let length = ranges.shortest;
  let output: GetObjectCommandOutput | undefined;

  const receiveOn = async (connection: number) => {
    while (next < target.size) {
      const range = { start: next, end: Math.min(next + length, target.size) };
      next = range.end;
      const startedAt = performance.now();
      while (range.start < range.end) {
        const { received, ...answer } = await getRange(options, receiver, connection, range);
        if (!answer.output.ContentRange) throw new RangesIgnoredError();
        if (!received) throw wrongRange(target.key);
        output = answer.output;
        range.start += received;
      }
      const time = performance.now() - startedAt;
      if (time < ranges.quick) length = Math.min(length * 2, ranges.longest);
      if (time > ranges.slow) length = Math.max(length / 2, ranges.shortest);
    }
  };
  try {
    await Promise.all(Array.from({ length: connections }, (_, index) => receiveOn(index)));
    return output;
  } catch (error) {
    if (error instanceof RangesIgnoredError) return undefined;
    throw error;
  } finally {
    signal?.removeEventListener('abort', stop);
    await receiver.stop();
  }
}

class RangesIgnoredError extends Error {}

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

function toSignedRequest(request: HttpRequest): SignedRequest {
  const { protocol, hostname, port, method, path, query = {}, headers } = request;
  const parameters = Object.entries(query).map(
    ([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value ?? ''))}`,
  );
  const search = parameters.length ? `?${parameters.join('&')}` : '';
  return { protocol, hostname, port, method, path: path + search, headers: { ...headers } };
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
