import { stat } from 'node:fs/promises';
import { join } from 'node:path';

/** All in milliseconds. */
const quietTime = 3000;
/** No file waits longer for others that are written to without pause. */
const longestWait = 10_000;
const interval = 500;
/** How many of the files that have changed last are looked at: earlier ones are written by now. */
const mostFiles = 100;

interface ChangedPath {
  /** What the file looks like, which stays as long as nothing is written to it; nothing before the first look. */
  state?: string;
  /** Since when the file rests. */
  since: number;
}

export interface SettlingListener {
  /** Whether there are changes that do not rest yet. */
  onChanging(isChanging: boolean): void;
  /** Something has changed, and has rested since. */
  onChange(): void;
}

/** Gathers what changes in a folder, and tells of it once nobody writes to it any more. */
export class SettlingChanges {
  readonly #folder: string;
  readonly #listener: SettlingListener;
  /** The changed files, by their paths below the folder. */
  readonly #changed = new Map<string, ChangedPath>();
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;

  constructor(folder: string, listener: SettlingListener) {
    this.#folder = folder;
    this.#listener = listener;
  }

  /** Takes a path below the folder; an empty one is the folder itself. */
  add(path: string): void {
    this.#changed.delete(path);
    this.#changed.set(path, { since: performance.now() });
    if (this.#changed.size > mostFiles) this.#changed.delete(this.#changed.keys().next().value!);
    if (this.#timer) return;
    this.#wait();
    this.#listener.onChanging(true);
  }

  close(): void {
    this.#isClosed = true;
    clearTimeout(this.#timer);
  }

  #wait(): void {
    this.#timer = setTimeout(() => void this.#look(), interval);
  }

  /** Tells of changes once all of them have rested for a while, or one for long. */
  async #look(): Promise<void> {
    // Looks at one file after the other: a drive that does not answer would take up all threads of the program.
    for (const [path, changed] of [...this.#changed]) await this.#examine(path, changed);
    if (this.#isClosed) return;
    const now = performance.now();
    const rests = [...this.#changed.values()].map(({ since }) => now - since);
    if (Math.min(...rests) >= quietTime || Math.max(...rests) >= longestWait) {
      for (const [path, { since }] of this.#changed) if (now - since >= quietTime) this.#changed.delete(path);
      this.#listener.onChange();
    }
    if (this.#changed.size > 0) return this.#wait();
    this.#timer = undefined;
    this.#listener.onChanging(false);
  }

  /** The system does not always tell that a file still grows. */
  async #examine(path: string, changed: ChangedPath): Promise<void> {
    const state = await describe(join(this.#folder, path));
    if (changed.state !== undefined && state !== changed.state) changed.since = performance.now();
    changed.state = state;
  }
}

/** A file's size and time; empty when it has gone. */
function describe(path: string): Promise<string> {
  return stat(path).then(
    ({ size, mtimeMs }) => `${size}:${mtimeMs}`,
    () => '',
  );
}
