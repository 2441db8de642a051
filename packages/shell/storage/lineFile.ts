import {
  appendFileSync,
  closeSync,
  fdatasyncSync,
  fstatSync,
  ftruncateSync,
  openSync,
  readFileSync,
} from 'node:fs';
import { appendFile, open, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { flushFolder, renameFile, replaceFile } from './replaceFile.ts';

interface LineFileOptions {
  /** Is given each line that the file has at first, and answers whether it makes sense. */
  read(line: string): boolean;
  /** The lines that still count. The file is made of them anew when most of it does not. */
  getLines(): Iterable<string>;
}

/** In milliseconds. */
const settlingDelay = 1000;
/** In characters: what is shorter is not worth writing anew. */
const longEnough = 1024 * 1024;

/**
 * A file to which lines are appended. They are in it when the call returns, and survive a power cut soon after. A write
 * that is cut short costs its own lines only, and no space. Nothing else may write to the file meanwhile.
 */
export class LineFile {
  readonly #path: string;
  readonly #getLines: () => Iterable<string>;
  #damaged: string[];
  /** Whether the file may end in half a line. */
  #isTorn: boolean;
  #length: number;
  /** How much of the length survives a power cut. */
  #flushedLength: number;
  #settling: NodeJS.Timeout | undefined;
  /** What is appended while the file is written anew. */
  #meanwhile: string | undefined;

  /** A missing file is made with the first line. */
  constructor(path: string, { read, getLines }: LineFileOptions) {
    const text = readIfThere(path);
    this.#path = path;
    this.#getLines = getLines;
    this.#damaged = text.split('\n').filter((line) => line && !read(line));
    this.#isTorn = text !== '' && !text.endsWith('\n');
    this.#length = text.length;
    this.#flushedLength = text.length;
  }

  append(lines: readonly string[]): void {
    const text = joined(lines);
    const start = this.#isTorn ? '\n' : '';
    this.#isTorn = true;
    const file = openSync(this.#path, 'a', 0o600);
    try {
      const { size } = fstatSync(file);
      try {
        appendFileSync(file, start + text);
      } catch (error) {
        // On a full disk it would take whatever the user frees, again and again.
        ftruncateSync(file, size);
        throw error;
      }
    } finally {
      closeSync(file);
    }
    this.#isTorn = false;
    this.#length += text.length;
    if (this.#meanwhile !== undefined) this.#meanwhile += text;
    this.#settleSoon();
  }

  /** Puts these lines in the place of all others, in one step. */
  replace(lines: readonly string[]): void {
    const text = joined(lines);
    replaceFile(this.#path, text);
    this.#damaged = [];
    this.#isTorn = false;
    this.#length = text.length;
    this.#flushedLength = text.length;
    // What is being written anew has the lines of before.
    this.#meanwhile = undefined;
  }

  /** Returns once all lines survive a power cut. */
  flush(): void {
    if (this.#flushedLength === this.#length) return;
    const file = openSync(this.#path, 'r+');
    try {
      fdatasyncSync(file);
    } finally {
      closeSync(file);
    }
  }

  /** After a while, and without holding up the program: makes new lines last, and a long file short. */
  #settleSoon(): void {
    this.#settling ??= setTimeout(async () => {
      try {
        await (this.#isTooLong() ? this.#rewrite() : this.#flushInBackground());
        this.#settling = undefined;
        if (this.#flushedLength < this.#length) this.#settleSoon();
      } catch (error) {
        this.#settling = undefined;
        // Whoever has deleted the file needs it no more.
        if ((error as NodeJS.ErrnoException).code !== 'ENOENT') {
          console.warn(`${this.#path} could not be flushed or made shorter:`, error);
        }
      }
    }, settlingDelay).unref();
  }

  #isTooLong(): boolean {
    if (this.#length < longEnough) return false;
    let counting = 0;
    for (const line of this.#getLines()) counting += line.length;
    return this.#length > 2 * counting;
  }

  async #flushInBackground(): Promise<void> {
    const length = this.#length;
    await using file = await open(this.#path, 'r+');
    await file.datasync();
    this.#flushedLength = Math.min(length, this.#length);
  }

  async #rewrite(): Promise<void> {
    const temporary = `${this.#path}.tmp`;
    try {
      if (this.#damaged.length > 0) {
        const aside = `${this.#path}.damaged`;
        await appendFile(aside, joined(this.#damaged), { mode: 0o600, flush: true });
        console.warn(`${this.#path} had damaged lines. They are kept in ${aside}`);
        this.#damaged = [];
      }
      const text = joined(this.#getLines());
      this.#meanwhile = '';
      await writeFile(temporary, text, { mode: 0o600, flush: true });
      if (this.#meanwhile === undefined) {
        await rm(temporary);
        return;
      }
      // From here on nothing comes in between.
      appendFileSync(temporary, this.#meanwhile);
      renameFile(temporary, this.#path);
      this.#isTorn = false;
      this.#flushedLength = text.length;
      this.#length = text.length + this.#meanwhile.length;
    } catch (error) {
      await rm(temporary, { force: true });
      throw error;
    } finally {
      this.#meanwhile = undefined;
    }
    await flushFolder(dirname(this.#path));
  }
}

function joined(lines: Iterable<string>): string {
  return [...lines, ''].join('\n');
}

function readIfThere(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return '';
    throw error;
  }
}
