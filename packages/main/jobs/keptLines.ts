import {
  closeSync,
  existsSync,
  fdatasyncSync,
  ftruncateSync,
  openSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { readLines } from '../disk/readLines.ts';

/** How many come at once. */
const portion = 500;

/**
 * What a long job keeps of many objects, such as those that have failed, a line each. Their places in the file, in bytes, tell
 * the job's checkpoint which of them still count.
 */
export class KeptLines<Row> {
  readonly #path: string;

  constructor(path: string) {
    this.#path = path;
  }

  exist(): boolean {
    return existsSync(this.#path);
  }

  /** Adds rows behind a place, and answers where they end. */
  add(rows: readonly Row[], place: number): number {
    const lines = Buffer.from(rows.map((row) => `${JSON.stringify(row)}\n`).join(''));
    const file = openSync(this.#path, 'a', 0o600);
    try {
      // A run that was killed may have come so far, but not to its checkpoint.
      ftruncateSync(file, place);
      writeFileSync(file, lines);
      fdatasyncSync(file);
    } finally {
      closeSync(file);
    }
    return place + lines.length;
  }

  /** The rows between two places, a few at a time, and where these end. */
  async *read(start: number, end?: number): AsyncGenerator<{ rows: Row[]; place: number }> {
    let place = start;
    let rows: Row[] = [];
    for await (const line of readLines(this.#path, { start, end })) {
      place += Buffer.byteLength(line) + 1;
      rows.push(JSON.parse(line));
      if (rows.length < portion) continue;
      yield { rows, place };
      rows = [];
    }
    if (rows.length > 0) yield { rows, place };
  }

  remove(): void {
    rmSync(this.#path, { force: true });
  }
}
