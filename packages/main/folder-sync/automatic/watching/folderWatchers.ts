import type { EventEmitter } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { FromWatchThread, ToWatchThread, WatchedProfile } from './messages.ts';

/** In milliseconds. */
const restartPause = 10_000;
const mostRestarts = 3;
/** In milliseconds: failures that lie further apart have nothing to do with each other. */
const longestMemory = 60 * 60_000;

interface WatchedFolder {
  profile: WatchedProfile;
  restarts: number;
  failedAt: number;
  restart?: NodeJS.Timeout;
  isPolled: boolean;
  isChanging: boolean;
}

export interface WatchThread extends EventEmitter {
  postMessage(message: ToWatchThread): void;
  terminate(): unknown;
}

export interface WatchersListener {
  /** A folder has begun to change, or become quiet. */
  onChanging(): void;
  /** A folder has changed, and is quiet now. */
  onChange(profileId: string): void;
  /** A folder cannot be watched, or can be again. The reason is for the user. */
  onPollingMode(profileId: string, reason?: string): void;
}

/** Watches the folders of profiles. Those where that fails again and again are looked through instead. */
export class FolderWatchers {
  readonly #listener: WatchersListener;
  readonly #folders = new Map<string, WatchedFolder>();
  readonly #startThread: () => WatchThread;
  #thread: WatchThread | undefined;

  constructor(listener: WatchersListener, startThread = startWatchThread) {
    this.#listener = listener;
    this.#startThread = startThread;
  }

  get profileIds(): string[] {
    return [...this.#folders.keys()];
  }

  has(profileId: string): boolean {
    return this.#folders.has(profileId);
  }

  /** Those that cannot be watched. */
  get polledProfileIds(): string[] {
    return [...this.#folders.values()].filter(({ isPolled }) => isPolled).map(({ profile }) => profile.id);
  }

  /** Whether its folder changes now, or may do so unseen. */
  isChanging(profileId: string): boolean {
    return this.#folders.get(profileId)?.isChanging === true;
  }

  /** Begins anew for a profile that is watched already. */
  watch({ id, localPath, excludePatterns }: WatchedProfile): void {
    this.#forget(id);
    const profile = { id, localPath, excludePatterns };
    this.#folders.set(id, { profile, restarts: 0, failedAt: 0, isPolled: false, isChanging: false });
    this.#post({ type: 'watch', profile });
  }

  /** Finds again what was lost without a word, such as while the computer slept, and tries again what could not be watched. */
  renew(profileId: string): void {
    const folder = this.#folders.get(profileId);
    if (folder?.isPolled) this.#post({ type: 'watch', profile: folder.profile });
    else if (folder) this.#post({ type: 'renew', profileId });
  }

  unwatch(profileId: string): void {
    if (!this.#forget(profileId)) return;
    this.#thread?.postMessage({ type: 'unwatch', profileId });
    if (this.#folders.size > 0) return;
    void this.#thread?.terminate();
    this.#thread = undefined;
  }

  #forget(profileId: string): boolean {
    const folder = this.#folders.get(profileId);
    clearTimeout(folder?.restart);
    this.#folders.delete(profileId);
    if (folder?.isPolled) this.#listener.onPollingMode(profileId);
    return folder !== undefined;
  }

  #post(message: ToWatchThread): void {
    this.#thread ??= this.#start();
    this.#thread.postMessage(message);
  }

  #start(): WatchThread {
    const thread = this.#startThread();
    return thread
      .on('message', (message: FromWatchThread) => {
        const { profileId } = message;
        if (message.type === 'changed') this.#onChange(profileId);
        else if (message.type === 'changing') this.#setChanging(profileId, message.isChanging);
        else this.#onFailure(profileId, message);
      })
      .on('error', (error) => {
        if (thread !== this.#thread) return;
        this.#thread = undefined;
        for (const profileId of this.#folders.keys()) this.#onFailure(profileId, error);
      });
  }

  #setChanging(profileId: string, isChanging: boolean): void {
    const folder = this.#folders.get(profileId);
    if (folder) folder.isChanging = isChanging;
    this.#listener.onChanging();
  }

  #onChange(profileId: string): void {
    const folder = this.#folders.get(profileId);
    if (folder?.isPolled) {
      folder.isPolled = false;
      this.#listener.onPollingMode(profileId);
    }
    this.#listener.onChange(profileId);
  }

  #onFailure(profileId: string, { message, code }: { message: string; code?: string | undefined }): void {
    const folder = this.#folders.get(profileId);
    if (!folder || folder.isPolled) return;
    console.warn(`[folderSyncEngine] Watcher error for ${folder.profile.localPath}:`, message);
    if (Date.now() - folder.failedAt > longestMemory) folder.restarts = 0;
    folder.failedAt = Date.now();
    const isLimit = code === 'ENOSPC' || code === 'EMFILE';
    clearTimeout(folder.restart);
    if (!isLimit && folder.restarts < mostRestarts) {
      folder.restarts++;
      const restart = () => {
        this.#post({ type: 'watch', profile: folder.profile });
        this.#listener.onChange(profileId);
        this.#setChanging(profileId, false);
      };
      this.#setChanging(profileId, true);
      folder.restart = setTimeout(restart, restartPause).unref();
      return;
    }
    folder.isPolled = true;
    folder.isChanging = false;
    const reason = isLimit
      ? `File watcher hit ${code} limit — consider increasing fs.inotify.max_user_watches`
      : `File watcher kept failing (${message})`;
    this.#listener.onPollingMode(profileId, reason);
  }
}

function startWatchThread(): WatchThread {
  const thread = new Worker(new URL('./watchThread.ts', import.meta.url), {
    resourceLimits: { maxYoungGenerationSizeMb: 4 },
  });
  thread.unref();
  return thread;
}
