import { type FSWatcher, watch } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { PathPatterns } from '../../scan/pathPatterns.ts';
import type { WatchedProfile } from './messages.ts';

/** All in milliseconds. */
const quietTime = 3000;
/** So long the changed files must stay as they are. */
const stableTime = 1000;
const lookInterval = 5000;
/** So many of the files that have changed last are looked at: earlier ones are written by now. */
const mostFiles = 100;

/** Stands for the place of a folder that cannot be reached. */
const away = 'away';

export interface WatchListener {
  /** Something has changed, and is quiet now. */
  onChange(): void;
  /** The folder is not watched any more. */
  onError(error: NodeJS.ErrnoException): void;
}

/** Watches one folder, and waits for it while it is away. */
export class FolderWatch {
  readonly #path: string;
  readonly #patterns: PathPatterns;
  readonly #listener: WatchListener;
  readonly #looks: NodeJS.Timeout;
  #isClosed = false;
  #watcher: FSWatcher | undefined;
  /** Which folder is watched; nothing before that is known. */
  #place: string | undefined;
  #settling: NodeJS.Timeout | undefined;
  readonly #changed = new Set<string>();
  /** Something has come, gone or got another name. */
  #hasMoved = false;

  constructor({ localPath, excludePatterns }: Omit<WatchedProfile, 'id'>, listener: WatchListener) {
    this.#path = localPath;
    this.#patterns = new PathPatterns({ excludePatterns });
    this.#listener = listener;
    // The system does not tell of a drive that is pulled out, nor of one that comes back.
    this.#looks = setInterval(() => void this.#look(), lookInterval);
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
    const place = await findPlace(this.#path);
    if (this.#isClosed || place === this.#place) return;
    const isKnown = this.#place !== undefined;
    this.#place = place;
    this.#open();
    if (isKnown) this.#wait();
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
    this.#changed.delete(name);
    this.#changed.add(name);
    if (this.#changed.size > mostFiles) this.#changed.delete(this.#changed.values().next().value!);
    this.#wait();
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

  /** Tells of a change once nothing has changed for a while. `state` is what the files were like at the last look. */
  #wait(milliseconds = quietTime - stableTime, state?: string): void {
    clearTimeout(this.#settling);
    const timer = setTimeout(async () => {
      const now = await describeFiles([...this.#changed].map((name) => join(this.#path, name)));
      if (this.#isClosed || timer !== this.#settling) return;
      if (now !== state) this.#wait(stableTime, now);
      else this.#report();
    }, milliseconds);
    this.#settling = timer;
  }

  #report(): void {
    this.#changed.clear();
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

/** The same as long as nothing is written to the files. */
async function describeFiles(paths: string[]): Promise<string> {
  const states = paths.map((path) =>
    stat(path).then(
      ({ size, mtimeMs }) => `${size}:${mtimeMs}`,
      () => '',
    ),
  );
  return (await Promise.all(states)).join();
}
