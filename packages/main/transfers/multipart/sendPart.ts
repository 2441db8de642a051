import type { FileHandle } from 'node:fs/promises';
import { ClientRequest } from 'node:http';
import type { Readable } from 'node:stream';
import { UploadPartCommand } from '@aws-sdk/client-s3';
import { hasCode } from '../../awsErrors.ts';
import type { ConnectionMemory } from './connectionMemory.ts';
import { MultipartSourceChangedError, MultipartUnansweredError } from './errors.ts';
import type { MultipartUploadAddress } from './listParts.ts';
import { RangeStream } from './rangeStream.ts';
import type { MultipartTransferController } from './transferController.ts';

export interface PartRequest {
  address: MultipartUploadAddress;
  number: number;
  /** What the part's bytes must have, in base64; none for servers that take no checksum. */
  crc32?: string | undefined;
  file: FileHandle;
  start: number;
  length: number;
  memory: ConnectionMemory;
  controller: MultipartTransferController;
  transformBody?: ((body: Readable) => Readable) | undefined;
  onBytes(length: number): void;
  /** In milliseconds. A connection on which nothing moves for longer is given up. */
  longestStandstill: number;
}

/** Pieces for a body that someone else slows down or wraps, who may keep several of them. */
const slowChunkSize = 64 * 1024;

/** How S3 refuses bytes that do not have the checksum of the file's first reading. */
const checksumErrors = ['BadDigest', 'XAmzContentChecksumMismatch'];

/** Sends one part, once, and answers its ETag. */
export async function sendPart(request: PartRequest): Promise<string> {
  const { address, number, crc32, file, start, length, memory, controller, transformBody } = request;
  const failure = new AbortController();
  const fail = (error: unknown) => failure.abort(error);
  let left = length;
  const onChunk = (size: number) => {
    left -= size;
    request.onBytes(size);
  };
  // Only a connection has done with a piece when it asks for the next but one.
  let goesStraight = false;
  const nextMemory = () => (goesStraight ? memory.next() : Buffer.allocUnsafeSlow(slowChunkSize));
  const source = new RangeStream(file, { start, end: start + length, memory: nextMemory, onChunk });
  // The request would wait for the missing bytes.
  source.on('end', () => left && fail(new MultipartSourceChangedError()));
  const body = transformBody?.(source) ?? source;
  const isTransformed = body !== source;
  const streams = new Set([source, body]);
  const untrack = [...streams].map((stream) => controller.track(stream.on('error', fail)));
  // A limit of the speed may hold a piece back for a minute.
  watchRequest(body, request.longestStandstill + (isTransformed ? 60_000 : 0), () => {
    goesStraight = !isTransformed;
  });
  const command = new UploadPartCommand({
    Bucket: address.bucket,
    Key: address.key,
    UploadId: address.uploadId,
    PartNumber: number,
    Body: body,
    ContentLength: length,
    ...(crc32 && { ChecksumAlgorithm: 'CRC32', ChecksumCRC32: crc32 }),
  });
  fitForStreaming(command);
  try {
    const abortSignal = AbortSignal.any([controller.signal, failure.signal]);
    const { ETag } = await address.client.send(command, { abortSignal });
    // Otherwise a reading that still runs could spoil the next part.
    if (left) throw new Error(`S3 answered before it had all of part ${number}`);
    if (!ETag) throw new Error(`S3 did not return an ETag for part ${number}`);
    return ETag;
  } catch (error) {
    if (failure.signal.aborted) throw failure.signal.reason;
    throw hasCode(error, ...checksumErrors) ? new MultipartSourceChangedError({ cause: error }) : error;
  } finally {
    for (const stop of untrack) stop();
    for (const stream of streams) stream.destroy();
  }
}

/** For each part, the SDK would open a connection of its own, wait for leave to send, and warn when it has to go again. */
function fitForStreaming({ middlewareStack }: UploadPartCommand): void {
  middlewareStack.add(
    (next, context) => (args) => {
      const { headers, body } = args.request as { headers: Record<string, string>; body: Readable };
      // To add a checksum, the SDK wraps the body in a stream to which nobody listens. A stop would end the program.
      body.on('error', () => {});
      delete headers.Expect;
      delete context.logger;
      return next(args);
    },
    { name: 'corvaneStreaming', step: 'build', priority: 'low' },
  );
}

/** The SDK does not show its request, but pipes the body into it. */
function watchRequest(body: Readable, longestStandstill: number, onStart: () => void): void {
  const pipe = body.pipe;
  body.pipe = (destination, options) => {
    if (destination instanceof ClientRequest) {
      onStart();
      giveUpAtStandstill(destination, longestStandstill);
      // A request that was refused early would keep its connection.
      body.on('close', () => destination.writableEnded || destination.destroy());
    }
    return pipe.call(body, destination, options) as typeof destination;
  };
}

function giveUpAtStandstill(request: ClientRequest, longest: number): void {
  const startedAt = performance.now();
  request.setTimeout(longest);
  request.on('timeout', () => {
    const error = request.writableFinished
      ? new MultipartUnansweredError('The server took a part of the file, but did not answer.')
      : new Error(`Nothing moved on the connection for ${longest / 1000} seconds.`);
    request.destroy(Object.assign(error, { code: 'ETIMEDOUT' }));
  });
  // Of what the system has taken, much may still wait for a slow line.
  request.on('finish', () => request.setTimeout(Math.max(2 * longest, 4 * (performance.now() - startedAt))));
}
