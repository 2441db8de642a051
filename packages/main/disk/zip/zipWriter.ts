import { closeSync, fsyncSync, openSync, readSync, writeSync } from 'node:fs';
import { constants, crc32, deflateRawSync } from 'node:zlib';
import { directoryRecord, endRecords, fileHeader } from './zipRecords.ts';

/** So much of a file is read and packed at a time. */
const chunkSize = 1024 * 1024;
/** How far back packed data refers to what was before it. */
const windowSize = 32 * 1024;

interface ZipOptions {
  /** Hears of each part of a file that is in the archive. */
  onPacked?(length: number): void;
  /** From 1, which is fast, to 9, which is small. */
  level?: number;
}

/**
 * Writes a ZIP file for a thread of its own: each call returns when its file is in the archive. Of that file it keeps
 * only its record in the list at the end, about 100 bytes, as there can be a million.
 */
export class ZipWriter implements Disposable {
  readonly #archive: number;
  readonly #options: ZipOptions;
  /** The chunk that is being packed, after the end of the one before it. */
  readonly #buffer = Buffer.allocUnsafe(windowSize + chunkSize);
  #position = 0;
  #count = 0;
  /** The list: many records in each buffer, but for the newest. */
  readonly #directory: Buffer[] = [];
  #newest: Buffer[] = [];

  /** Replaces what is at this path. */
  constructor(path: string, options: ZipOptions = {}) {
    this.#archive = openSync(path, 'w');
    this.#options = options;
  }

  /** Adds a file that has to be this long. Its name in the archive has "/" between folders. */
  add(path: string, nameInArchive: string, size: number, isProgram?: boolean): void {
    const name = Buffer.from(nameInArchive);
    const offset = this.#position;
    // The header's place is kept, as only the data tells what stands in it.
    this.#position += fileHeader({ name, size, crc32: 0, packedSize: 0 }).length;
    const start = this.#position;
    const sum = this.#addData(path, size);
    const entry = { name, size, crc32: sum, packedSize: this.#position - start, offset, isProgram };
    this.#writeAt(offset, fileHeader(entry));
    this.#count++;
    this.#newest.push(directoryRecord(entry));
    if (this.#newest.length === 1000) this.#joinNewest();
  }

  /** Completes the archive, and returns once it survives a power cut. */
  finish(): void {
    this.#joinNewest();
    const start = this.#position;
    for (const records of this.#directory) this.#write(records);
    this.#write(endRecords(this.#count, start, this.#position - start));
    fsyncSync(this.#archive);
  }

  [Symbol.dispose](): void {
    closeSync(this.#archive);
  }

  /** Answers the file's checksum. */
  #addData(path: string, size: number): number {
    const file = openSync(path, 'r');
    try {
      let sum = 0;
      let done = 0;
      do {
        const length = this.#readChunk(file);
        const chunk = this.#buffer.subarray(windowSize, windowSize + length);
        sum = crc32(chunk, sum);
        const before = this.#buffer.subarray(windowSize - Math.min(done, windowSize), windowSize);
        done += length;
        if (length < chunkSize ? done !== size : done > size) {
          throw Object.assign(new Error(`${path} is not ${size} bytes long.`), { code: 'SizeMismatch' });
        }
        this.#write(pack(chunk, before, done === size, this.#options.level));
        this.#buffer.copyWithin(0, length, length + windowSize);
        this.#options.onPacked?.(length);
      } while (done < size);
      return sum;
    } finally {
      closeSync(file);
    }
  }

  /** Answers how much there was; less than a whole chunk only at the file's end. */
  #readChunk(file: number): number {
    let length = 0;
    for (;;) {
      const read = readSync(file, this.#buffer, windowSize + length, chunkSize - length, null);
      length += read;
      if (read === 0 || length === chunkSize) return length;
    }
  }

  #write(bytes: Buffer): void {
    this.#writeAt(this.#position, bytes);
    this.#position += bytes.length;
  }

  #writeAt(position: number, bytes: Buffer): void {
    for (let done = 0; done < bytes.length; ) {
      done += writeSync(this.#archive, bytes, done, bytes.length - done, position + done);
    }
  }

  #joinNewest(): void {
    this.#directory.push(Buffer.concat(this.#newest));
    this.#newest = [];
  }
}

/** Packs a part of a file, so that the parts joined are the whole file packed. */
function pack(chunk: Buffer, before: Buffer, isLast: boolean, level = 6): Buffer {
  return deflateRawSync(chunk, {
    level: isPacked(chunk) ? 0 : level,
    dictionary: before.length > 0 ? before : undefined,
    // Room for all of the chunk: the usual 16 KB are too much for a small file, and too little for a long one.
    chunkSize: chunk.length + 1024,
    finishFlush: isLast ? constants.Z_FINISH : constants.Z_SYNC_FLUSH,
  });
}

/** Whether a chunk would not get shorter, like pictures and films: finding that out by packing it takes 5 times as long. */
function isPacked(chunk: Buffer): boolean {
  const middle = chunk.length >> 1;
  const sample = chunk.subarray(middle, middle + windowSize / 2);
  if (sample.length < windowSize / 2) return false;
  return deflateRawSync(sample, { level: 1 }).length > sample.length * 0.97;
}
