import type { FileHandle } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { UploadPartCommand } from '@aws-sdk/client-s3';
import { hasCode } from '../../errors/awsErrors.ts';
import type { ConnectionMemory } from './connectionMemory.ts';
import { MultipartSourceChangedError } from './errors.ts';
import type { MultipartUploadAddress } from './listParts.ts';
import { RangeStream } from './rangeStream.ts';
import { fitForStreaming, watchRequest } from './streaming.ts';
import type { MultipartTransferController } from './transferController.ts';

interface PartRequest {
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
    // A reading that still runs could spoil the next part.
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
