import { lstat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { FileContent } from '@corvane/bridge/edit-in-place/editSession.ts';
import { isDiskFullAt } from '../../disk/cutOff.ts';

/** In milliseconds. */
const interval = 500;
const intervalWhileChanging = 200;
/** So long nobody may have written to a file that counts as saved. */
const quiet = 1000;
/** Editors that save by way of another file leave a gap; after this time the file is gone. */
const longestGap = 2000;
/** Longer than that between two looks, the computer has slept, or nearly so. */
const longestPause = 10_000;

/** What a file looks like without reading it: every way of saving changes that. */
export type FileLook = Omit<FileContent, 'sha256'>;

/** How a file looks now; nothing when there is none. A link is looked at itself. */
export async function lookOf(path: string): Promise<FileLook | undefined> {
  try {
    const { size, mtimeMs, ctimeMs } = await lstat(path);
    return { size, mtimeMs, ctimeMs };
  } catch {
    return undefined;
  }
}

/** How a file looks now; nothing only when it stays away, as its program may just be saving it. */
export async function lookPatiently(path: string, pace = 1): Promise<FileLook | undefined> {
  for (let left = longestGap / intervalWhileChanging; ; left--) {
    const now = await lookOf(path);
    if (now || left === 0 || !(await lookOf(dirname(path)))) return now;
    await sleep(intervalWhileChanging * pace);
  }
}

export function isSameLook(one: FileLook | undefined, other: FileLook | undefined): boolean {
  const fields = ['size', 'mtimeMs', 'ctimeMs'] as const;
  return fields.every((field) => one?.[field] === other?.[field]);
}

/** Whether nobody has written to the file in between: its name and rights may have changed. */
export function isSameSave(one: FileLook | undefined, other: FileLook | undefined): boolean {
  return one?.size === other?.size && one?.mtimeMs === other?.mtimeMs;
}

interface FileWatchListener {
  /** The file was saved, in whichever way, perhaps while its disk was full. */
  onSaved(look: FileLook, wasDiskFull: boolean): void;
  onGone(): void;
}

/**
 * Looks at one file again and again. The system's own notices are no better for that: each way of saving gives others, and
 * there is a limit to how many files it watches.
 */
export class FileWatch {
  readonly #path: string;
  readonly #listener: FileWatchListener;
  readonly #pace: number;
  /** As the listener knows it. */
  #known: FileLook | undefined;
  #last: FileLook | undefined;
  /** Since when it has looked like that, by `performance.now()`, as the next one. */
  #since = performance.now();
  #lastLook = this.#since;
  #isDiskFull = false;
  /** Whether the disk was full about when the file was last written to, or since. */
  #wasDiskFull = false;
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;

  /**
   * `known` is what the file was like when nothing was to be done: what was saved since is told. All waiting takes `pace` times
   * as long as usual.
   */
  constructor(path: string, known: FileLook | undefined, listener: FileWatchListener, pace = 1) {
    this.#path = path;
    this.#pace = pace;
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
    if (!this.#isClosed) this.#timer = setTimeout(() => void this.#look(), pause * this.#pace).unref();
  }

  async #look(): Promise<void> {
    const [now, isDiskFull] = await Promise.all([lookOf(this.#path), isDiskFullAt(dirname(this.#path))]);
    if (this.#isClosed) return;
    this.#wasDiskFull = isDiskFull || (isSameSave(now, this.#last) ? this.#wasDiskFull : this.#isDiskFull);
    this.#isDiskFull = isDiskFull;
    const time = performance.now();
    // Whoever was writing before goes on now, too.
    const hasSlept = time - this.#lastLook > longestPause * this.#pace;
    this.#lastLook = time;
    if (hasSlept || !isSameLook(now, this.#last)) {
      this.#last = now;
      this.#since = time;
    }
    if (!isSameLook(now, this.#known) && time - this.#since >= (now ? quiet : longestGap) * this.#pace) {
      this.#known = now;
      if (now) this.#listener.onSaved(now, this.#wasDiskFull);
      else this.#listener.onGone();
    }
    this.#schedule(isSameLook(now, this.#known) ? interval : intervalWhileChanging);
  }
}
