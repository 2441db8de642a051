import { createHash } from 'node:crypto';
import { read } from 'node:fs';
import { promisify } from 'node:util';
import { parentPort } from 'node:worker_threads';
import { crc32 } from 'node:zlib';
import type { Digests, FromHashThread, Reading, ToHashThread } from './messages.ts';

// Reads and hashes files in a thread of its own, several by turns.

const readFile = promisify(read);
/** In bytes. Each reading waits for another thread, which takes long on a busy computer: so there are to be few. */
const chunkSize = 4 * 1024 * 1024;
/** The buffers of readings that have ended, for the next ones. */
const spare: Buffer[] = [];
const readings = new Map<number, HashReading>();

parentPort?.on('message', (message: ToHashThread) => {
  if (message.type === 'read') void run(message.id, message.reading);
  if (message.type === 'proceed') readings.get(message.id)?.proceed(message.upTo);
  if (message.type === 'stop') readings.get(message.id)?.stop();
});

async function run(id: number, reading: Reading): Promise<void> {
  const running = new HashReading(reading);
  readings.set(id, running);
  const buffers = [takeBuffer(), takeBuffer()] as const;
  const ended: FromHashThread = await running.digest(buffers).then(
    (digests) => ({ id, digests }),
    (error) => ({ id, error, code: error.code }),
  );
  readings.delete(id);
  spare.push(...buffers);
  parentPort?.postMessage(ended);
}

function takeBuffer(): Buffer {
  return spare.pop() ?? Buffer.allocUnsafeSlow(chunkSize);
}

class HashReading {
  readonly #reading: Reading;
  #upTo: number;
  #stopped = false;
  #wake = () => {};

  constructor(reading: Reading) {
    this.#reading = reading;
    this.#upTo = reading.upTo ?? reading.length;
  }

  proceed(upTo: number): void {
    this.#upTo = upTo;
    this.#wake();
  }

  stop(): void {
    this.#stopped = true;
    this.#wake();
  }

  /** While one chunk is hashed, the next is read. */
  async digest([current, other]: readonly [Buffer, Buffer]): Promise<Digests> {
    const { partSize } = this.#reading;
    const sha256 = this.#reading.sha256 === false ? undefined : createHash('sha256');
    const md5 = this.#reading.md5 ? createHash('md5') : undefined;
    const ofParts: number[] = [];
    let length = 0;
    let next = this.#read(current, 0);
    for (;;) {
      const chunk = await next;
      if (!chunk.length) break;
      next = this.#read(other, length + chunk.length);
      [current, other] = [other, current];
      sha256?.update(chunk);
      md5?.update(chunk);
      if (partSize) {
        const part = Math.floor(length / partSize);
        ofParts[part] = crc32(chunk, ofParts[part]);
      }
      length += chunk.length;
    }
    return {
      length,
      sha256: sha256?.digest('hex') ?? '',
      md5: md5?.digest('hex'),
      crc32: partSize ? ofParts : undefined,
    };
  }

  /** Reads on from there, never beyond the end of a part; nothing at the end of the file. */
  async #read(buffer: Buffer, position: number): Promise<Buffer> {
    const { fd, length, partSize = length } = this.#reading;
    const size = Math.min(buffer.length, length - position, partSize - (position % partSize));
    while (!this.#stopped && this.#upTo < position + size) {
      await new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
    }
    if (this.#stopped) throw new Error('The reading was stopped.');
    if (!size) return buffer.subarray(0, 0);
    const { bytesRead } = await readFile(fd, buffer, 0, size, position);
    return buffer.subarray(0, bytesRead);
  }
}
