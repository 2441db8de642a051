import {
  closeSync,
  constants,
  fstatSync,
  open,
  openSync,
  read,
  readSync,
  type Stats,
  statSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { promisify } from 'node:util';
import { MultipartSourceChangedError } from '../../multipart/index.ts';

const openFile = promisify(open);
const readFile = promisify(read);

/** Opening a pipe would otherwise wait for its other end. Windows has no such flag. */
const readOnly = constants.O_RDONLY | (constants.O_NONBLOCK ?? 0);

/** In milliseconds. What takes longer is left to another thread, as it would hold up all other uploads. */
const moment = 5;
/** Where the last file was read within a moment: the next one there is read in this thread. */
let quickFolder: string | undefined;

/**
 * An open file that is to be uploaded. With many small files each call counts: to let another thread open or read a file
 * that is at hand takes ten times as long as to do it.
 */
export class SourceFile implements Disposable {
  readonly stats: Stats;
  readonly #path: string;
  readonly #fd: number;
  readonly #isQuick: boolean;
  /** How long it has taken to open the file. */
  readonly #openingTime: number;

  private constructor(path: string, fd: number, isQuick: boolean, openingTime: number) {
    this.#path = path;
    this.#fd = fd;
    this.#isQuick = isQuick;
    this.#openingTime = openingTime;
    this.stats = fstatSync(fd);
  }

  static async open(path: string): Promise<SourceFile> {
    const startedAt = performance.now();
    const isQuick = dirname(path) === quickFolder;
    const fd = isQuick ? openSync(path, readOnly) : await openFile(path, readOnly);
    const file = new SourceFile(path, fd, isQuick, performance.now() - startedAt);
    if (file.stats.isFile()) return file;
    file[Symbol.dispose]();
    throw new Error('It is not a regular file');
  }

  /** The content at one moment. Fails when that is not what was opened. */
  async readWhole(): Promise<Buffer> {
    const { size } = this.stats;
    const startedAt = performance.now();
    const content = Buffer.allocUnsafe(size);
    let length = 0;
    while (length < size) {
      const bytesRead = await this.#read(content.subarray(length), length);
      if (bytesRead === 0) break;
      length += bytesRead;
    }
    const time = this.#openingTime + performance.now() - startedAt;
    quickFolder = time < moment ? dirname(this.#path) : undefined;
    if (length < size || this.differsFrom(fstatSync(this.#fd))) throw new MultipartSourceChangedError();
    return content;
  }

  /** Whether the file's content is compressed as browsers expect it of an object that is marked with "gzip". */
  async isGzipped(): Promise<boolean> {
    const start = Buffer.alloc(2);
    await this.#read(start, 0);
    return start.equals(Buffer.of(0x1f, 0x8b));
  }

  /** Whether this tells of another file, or of another content. */
  differsFrom({
    size,
    mtimeMs = this.stats.mtimeMs,
  }: Pick<Stats, 'size'> & Partial<Pick<Stats, 'mtimeMs'>>): boolean {
    return size !== this.stats.size || Math.abs(mtimeMs - this.stats.mtimeMs) > 1;
  }

  /** Whether there is now another file, or another content, at its path. */
  hasChanged(): boolean {
    try {
      return this.differsFrom(statSync(this.#path));
    } catch {
      return false;
    }
  }

  [Symbol.dispose](): void {
    closeSync(this.#fd);
  }

  #read(into: Buffer, position: number): number | Promise<number> {
    // A file without blocks may have to come out of a cloud first.
    if (this.#isQuick && this.stats.blocks > 0) return readSync(this.#fd, into, 0, into.length, position);
    return readFile(this.#fd, into, 0, into.length, position).then(({ bytesRead }) => bytesRead);
  }
}
