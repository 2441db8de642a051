import type { FileHandle } from 'node:fs/promises';
import { Readable } from 'node:stream';

const mebibyte = 1024 * 1024;

interface RangeReading {
  /** Where the range begins and where it ends; the byte there is not read any more. */
  start: number;
  end?: number | undefined;
  /** The memory for the next chunk. Each chunk has its own when this is left out. */
  memory(): Buffer;
  onChunk?(length: number): void;
}

/** A range of an open file, up to the last byte given, or else to the end. The file stays open. */
export function fileHandleRangeStream(
  file: FileHandle,
  start: number,
  lastByte?: number,
  chunkSize = mebibyte,
): Readable {
  const end = lastByte === undefined ? undefined : lastByte + 1;
  return new RangeStream(file, { start, end, memory: () => Buffer.allocUnsafeSlow(chunkSize) });
}

export class RangeStream extends Readable {
  readonly #file: FileHandle;
  readonly #reading: RangeReading;
  #position: number;

  constructor(file: FileHandle, reading: RangeReading) {
    // Any chunk fills the stream, so one at most is read ahead.
    super({ highWaterMark: 1 });
    this.#file = file;
    this.#reading = reading;
    this.#position = reading.start;
  }

  override _read(): void {
    this.#readChunk().then(
      (chunk) => this.push(chunk),
      (error) => this.destroy(error),
    );
  }

  /** Reads as much as the memory holds, so that only the last chunk is smaller; null at the end. */
  async #readChunk(): Promise<Buffer | null> {
    const { end = Number.POSITIVE_INFINITY, memory, onChunk } = this.#reading;
    if (this.#position >= end) return null;
    const chunk = memory();
    const size = Math.min(chunk.length, end - this.#position);
    let length = 0;
    while (length < size) {
      const { bytesRead } = await this.#file.read(chunk, length, size - length, this.#position + length);
      if (!bytesRead) break;
      length += bytesRead;
    }
    this.#position += length;
    if (length) onChunk?.(length);
    return length ? chunk.subarray(0, length) : null;
  }
}
