import { write } from 'node:fs';
import { promisify } from 'node:util';

const writeFile = promisify(write);

interface Piece {
  bytes: Uint8Array;
  written: PromiseWithResolvers<void>;
}

/** Fills a file from a position on without ever leaving a gap: what comes early waits for what belongs before it. */
export class OrderedWriter {
  readonly #fd: number;
  readonly #onFilled: (position: number) => void;
  readonly #waiting = new Map<number, Piece>();
  #position: number;
  #idle = Promise.resolve();

  constructor(fd: number, position: number, onFilled: (position: number) => void) {
    this.#fd = fd;
    this.#position = position;
    this.#onFilled = onFilled;
  }

  /** The bytes must stay as they are until they are written. */
  write(position: number, bytes: Uint8Array): Promise<void> {
    const written = Promise.withResolvers<void>();
    this.#waiting.set(position, { bytes, written });
    this.#idle = this.#idle.then(() => this.#writeWhatFits());
    return written.promise;
  }

  /** Settles when nothing more can be written without a gap. */
  async idle(): Promise<void> {
    await this.#idle;
  }

  async #writeWhatFits(): Promise<void> {
    for (let piece = this.#take(); piece; piece = this.#take()) {
      try {
        await this.#writeAll(piece.bytes);
        piece.written.resolve();
      } catch (error) {
        piece.written.reject(error);
      }
    }
  }

  /** The piece that belongs to the file's end, if it has come. */
  #take(): Piece | undefined {
    const piece = this.#waiting.get(this.#position);
    this.#waiting.delete(this.#position);
    return piece;
  }

  async #writeAll(bytes: Uint8Array): Promise<void> {
    for (let done = 0; done < bytes.length; ) {
      const { bytesWritten } = await writeFile(this.#fd, bytes, done, bytes.length - done, this.#position);
      done += bytesWritten;
      this.#position += bytesWritten;
      this.#onFilled(this.#position);
    }
  }
}
