import { type FSWatcher, watch } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { PathPatterns } from '../../scan/pathPatterns.ts';
import type { WatchedProfile } from './messages.ts';
import { SettlingChanges, type SettlingListener } from './settlingChanges.ts';

/** In milliseconds. */
const lookInterval = 5000;

/** Stands for the place of a folder that cannot be reached. */
const away = 'away';

interface WatchListener extends SettlingListener {
  /** The folder is not watched any more. */
  onError(error: NodeJS.ErrnoException): void;
}

/** Watches one folder, and waits for it while it is away. */
export class FolderWatch {
  readonly #path: string;
  readonly #patterns: PathPatterns;
  readonly #listener: WatchListener;
  readonly #changes: SettlingChanges;
  readonly #looks: NodeJS.Timeout;
  #isClosed = false;
  /** A drive that does not answer is asked once. */
  #isLooking = false;
  #watcher: FSWatcher | undefined;
  /** Which folder is watched; nothing before that is known. */
  #place: string | undefined;
  /** Something has come, gone or got another name. */
  #hasMoved = false;

  constructor({ localPath, excludePatterns }: Omit<WatchedProfile, 'id'>, listener: WatchListener) {
    this.#path = localPath;
    this.#patterns = new PathPatterns({ excludePatterns });
    this.#listener = listener;
    this.#changes = new SettlingChanges(localPath, {
      onChanging: (isChanging) => listener.onChanging(isChanging),
      onChange: () => {
        // A folder that was replaced at once by one of the same name is not watched any more.
        if (this.#hasMoved) this.#open();
        listener.onChange();
      },
    });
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
    this.#changes.close();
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
    if (isKnown) this.#changes.add('');
  }

  /** Begins a new watch before the former one ends, so that nothing is missed. */
  #open(): void {
    const former = this.#watcher;
    this.#watcher = undefined;
    this.#hasMoved = false;
    try {
      if (this.#place !== away) this.#watcher = this.#watch();
    } catch (error) {
      // The folder may be back at once: the next look finds it.
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') this.#place = away;
      else void this.#onLost(error as Error);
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
    if (this.#isInExcluded(pathOf(name))) return;
    // Without a name it is the folder itself that has changed, or more than the system could count.
    if (kind === 'rename' || !name) this.#hasMoved = true;
    this.#changes.add(name);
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
