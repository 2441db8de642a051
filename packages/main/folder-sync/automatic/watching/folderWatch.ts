import { type FSWatcher, watch } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { PathPatterns } from '../../scan/pathPatterns.ts';
import type { WatchedProfile } from './messages.ts';

/** All in milliseconds. */
const quietTime = 3000;
/** No file waits longer for others that are written to without pause. */
const longestWait = 10_000;
const settlingInterval = 500;
const lookInterval = 5000;
/** So many of the files that have changed last are looked at: earlier ones are written by now. */
const mostFiles = 100;

/** Stands for the place of a folder that cannot be reached. */
const away = 'away';

export interface WatchListener {
  /** Whether there are changes that are not quiet yet. */
  onChanging(isChanging: boolean): void;
  /** Something has changed, and has rested since. */
  onChange(): void;
  /** The folder is not watched any more. */
  onError(error: NodeJS.ErrnoException): void;
}

interface ChangedPath {
  /** The same as long as nothing is written to it; nothing before the first look. */
  state?: string;
  /** Since when it rests. */
  since: number;
}

/** Watches one folder, and waits for it while it is away. */
export class FolderWatch {
  readonly #path: string;
  readonly #patterns: PathPatterns;
  readonly #listener: WatchListener;
  readonly #looks: NodeJS.Timeout;
  #isClosed = false;
  /** A drive that does not answer is asked once. */
  #isLooking = false;
  #watcher: FSWatcher | undefined;
  /** Which folder is watched; nothing before that is known. */
  #place: string | undefined;
  #settling: NodeJS.Timeout | undefined;
  /** What has changed, by its path below the folder. */
  readonly #changed = new Map<string, ChangedPath>();
  /** Something has come, gone or got another name. */
  #hasMoved = false;

  constructor({ localPath, excludePatterns }: Omit<WatchedProfile, 'id'>, listener: WatchListener) {
    this.#path = localPath;
    this.#patterns = new PathPatterns({ excludePatterns });
    this.#listener = listener;
    // The system does not tell of a drive that is pulled out, nor of one that comes back.
    this.#looks = setInterval(() => this.#isLooking || void this.#look(), lookInterval);
    this.renew();
  }

  /** Watches the folder as if for the first time: what was lost without a word is found again. */
  renew(): void {
    this.#place = undefined;
    void this.#look();
  }

  close(): void {
    this.#isClosed = true;
    clearInterval(this.#looks);
    clearTimeout(this.#settling);
    this.#watcher?.close();
  }

  fail(error: NodeJS.ErrnoException): void {
    if (this.#isClosed) return;
    this.close();
    this.#listener.onError(error);
  }

  /** For failures that only name a path. */
  holds(path: string): boolean {
    return path === this.#path || path.startsWith(join(this.#path, sep));
  }

  async #look(): Promise<void> {
    this.#isLooking = true;
    const place = await findPlace(this.#path);
    this.#isLooking = false;
    if (this.#isClosed || place === this.#place) return;
    const isKnown = this.#place !== undefined;
    this.#place = place;
    this.#open();
    if (isKnown) this.#note('');
  }

  /** Begins anew before it ends the former watch, so that nothing is missed. */
  #open(): void {
    const former = this.#watcher;
    this.#watcher = undefined;
    this.#hasMoved = false;
    try {
      if (this.#place !== away) this.#watcher = this.#watch();
    } catch (error) {
      void this.#onLost(error as Error);
    }
    former?.close();
  }

  #watch(): FSWatcher {
    const ignore = (name: string) => this.#patterns.matchesExclude(pathOf(name));
    return watch(this.#path, { recursive: true, ignore })
      .on('change', (kind, name) => this.#onEvent(kind, String(name ?? '')))
      .on('error', (error) => void this.#onLost(error));
  }

  #onEvent(kind: string, name: string): void {
    const path = pathOf(name);
    if (this.#isInExcluded(path)) return;
    // Without a name it is the folder itself, or more than the system could count.
    if (kind === 'rename' || !name) this.#hasMoved = true;
    this.#note(name);
  }

  #note(name: string): void {
    this.#changed.delete(name);
    this.#changed.set(name, { since: performance.now() });
    if (this.#changed.size > mostFiles) this.#changed.delete(this.#changed.keys().next().value!);
    if (this.#settling) return;
    this.#settling = setTimeout(() => void this.#settle(), settlingInterval);
    this.#listener.onChanging(true);
  }

  /** Some systems also tell of what lies in folders that are ignored. */
  #isInExcluded(path: string): boolean {
    const segments = path.split('/');
    return segments.some((_, index) => this.#patterns.matchesExclude(segments.slice(0, index + 1).join('/')));
  }

  /** A folder that has gone is no failure: it is awaited. */
  async #onLost(error: NodeJS.ErrnoException): Promise<void> {
    if ((await findPlace(this.#path)) === away) await this.#look();
    else this.fail(error);
  }

  /** Tells of changes once all of them have rested for a while, or one for long. */
  async #settle(): Promise<void> {
    // One after the other: a drive that does not answer would take up all threads of the program.
    for (const [name, changed] of [...this.#changed]) await this.#examine(name, changed);
    if (this.#isClosed) return;
    const now = performance.now();
    const rests = [...this.#changed.values()].map(({ since }) => now - since);
    if (Math.min(...rests) >= quietTime || Math.max(...rests) >= longestWait) this.#report(now);
    this.#settling =
      this.#changed.size > 0 ? setTimeout(() => void this.#settle(), settlingInterval) : undefined;
    if (!this.#settling) this.#listener.onChanging(false);
  }

  /** The system does not always tell that a file still grows. */
  async #examine(name: string, changed: ChangedPath): Promise<void> {
    const state = await describe(join(this.#path, name));
    if (changed.state !== undefined && state !== changed.state) changed.since = performance.now();
    changed.state = state;
  }

  #report(now: number): void {
    for (const [name, { since }] of this.#changed) if (now - since >= quietTime) this.#changed.delete(name);
    // A folder that was replaced at once by one of the same name is not watched any more.
    if (this.#hasMoved) this.#open();
    this.#listener.onChange();
  }
}

function pathOf(name: string): string {
  return name.replaceAll(sep, '/').normalize('NFC');
}

async function findPlace(path: string): Promise<string> {
  try {
    const { dev, ino } = await stat(path, { bigint: true });
    return `${dev}:${ino}`;
  } catch {
    return away;
  }
}

/** Its size and time; empty when it has gone. */
function describe(path: string): Promise<string> {
  return stat(path).then(
    ({ size, mtimeMs }) => `${size}:${mtimeMs}`,
    () => '',
  );
}
