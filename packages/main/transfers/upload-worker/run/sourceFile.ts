import { closeSync, constants, fstatSync, open, read, type Stats, statSync } from 'node:fs';
import { promisify } from 'node:util';
import { MultipartSourceChangedError } from '../../multipart/index.ts';

const openFile = promisify(open);
const readFile = promisify(read);

/** Opening a pipe would otherwise wait for its other end. Windows has no such flag. */
const readOnly = constants.O_RDONLY | (constants.O_NONBLOCK ?? 0);

/**
 * An open file that is to be uploaded. With many small files each call counts: to ask for a known file's size and time
 * takes a moment, and to let another thread do it several times as long. Opening and reading can take long.
 */
export class SourceFile implements Disposable {
  readonly stats: Stats;
  readonly #path: string;
  readonly #fd: number;

  private constructor(path: string, fd: number) {
    this.#path = path;
    this.#fd = fd;
    this.stats = fstatSync(fd);
  }

  static async open(path: string): Promise<SourceFile> {
    const file = new SourceFile(path, await openFile(path, readOnly));
    if (file.stats.isFile()) return file;
    file[Symbol.dispose]();
    throw new Error('It is not a regular file');
  }

  /** The content at one moment. Fails when that is not what was opened. */
  async readWhole(): Promise<Buffer> {
    const { size } = this.stats;
    const content = Buffer.allocUnsafe(size);
    let length = 0;
    while (length < size) {
      const { bytesRead } = await readFile(this.#fd, content, length, size - length, length);
      if (bytesRead === 0) break;
      length += bytesRead;
    }
    if (length < size || this.#differsFrom(fstatSync(this.#fd))) throw new MultipartSourceChangedError();
    return content;
  }

  /** Whether there is now another file, or another content, at its path. */
  hasChanged(): boolean {
    try {
      return this.#differsFrom(statSync(this.#path));
    } catch {
      return false;
    }
  }

  [Symbol.dispose](): void {
    closeSync(this.#fd);
  }

  #differsFrom({ size, mtimeMs }: Stats): boolean {
    return size !== this.stats.size || Math.abs(mtimeMs - this.stats.mtimeMs) > 1;
  }
}
