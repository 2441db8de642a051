import { lstat } from 'node:fs/promises';

/** In milliseconds. */
const interval = 500;
const intervalWhileChanging = 200;
/** So long nobody may have written to a file that counts as saved. */
const quiet = 1000;
/** Editors that save by way of another file leave a gap; after this time the file is gone. */
const longestGap = 2000;

/** What a file looks like without reading it: every way of saving changes that. */
export interface FileLook {
  size: number;
  mtimeMs: number;
}

/** Nothing when there is no file. A link is looked at itself. */
export async function lookAt(path: string): Promise<FileLook | undefined> {
  try {
    const { size, mtimeMs } = await lstat(path);
    return { size, mtimeMs };
  } catch {
    return undefined;
  }
}

export function isSameLook(one: FileLook | undefined, other: FileLook | undefined): boolean {
  return one?.size === other?.size && one?.mtimeMs === other?.mtimeMs;
}

export interface FileWatchListener {
  /** The file was saved, in whichever way. */
  onSaved(): void;
  onGone(): void;
}

/**
 * Looks at one file again and again. The system's own notices are no better for that: each way of saving gives others, and
 * there is a limit to how many files it watches.
 */
export class FileWatch {
  readonly #path: string;
  readonly #listener: FileWatchListener;
  /** As the listener knows it. */
  #known: FileLook | undefined;
  #last: FileLook | undefined;
  /** Since when it has looked like that, by `performance.now()`. */
  #since = performance.now();
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;

  /** `known` is what the file was like when nothing was to be done: what was saved since is told. */
  constructor(path: string, known: FileLook | undefined, listener: FileWatchListener) {
    this.#path = path;
    this.#known = known;
    this.#last = known;
    this.#listener = listener;
    this.#schedule(0);
  }

  close(): void {
    this.#isClosed = true;
    clearTimeout(this.#timer);
  }

  #schedule(pause: number): void {
    if (!this.#isClosed) this.#timer = setTimeout(() => void this.#look(), pause).unref();
  }

  async #look(): Promise<void> {
    const now = await lookAt(this.#path);
    if (this.#isClosed) return;
    if (!isSameLook(now, this.#last)) {
      this.#last = now;
      this.#since = performance.now();
    }
    const rests = performance.now() - this.#since;
    if (!isSameLook(now, this.#known) && rests >= (now ? quiet : longestGap)) {
      this.#known = now;
      if (now) this.#listener.onSaved();
      else this.#listener.onGone();
    }
    this.#schedule(isSameLook(now, this.#known) ? interval : intervalWhileChanging);
  }
}
