import type { EventEmitter } from 'node:events';
import { Worker } from 'node:worker_threads';
import { smallHeap } from '../../../threads/smallHeap.ts';
import type { FromWatchThread, ToWatchThread, WatchedProfile } from './messages.ts';

/** In milliseconds. */
const restartPause = 10_000;
const mostRestarts = 3;

interface WatchedFolder {
  profile: WatchedProfile;
  /** How often the folder's watch has failed since it last told of a change. */
  failures: number;
  restart?: NodeJS.Timeout;
  /** The folder changes now, or may do so unseen. */
  isChanging: boolean;
}

export interface WatchThread extends EventEmitter {
  postMessage(message: ToWatchThread): void;
  terminate(): unknown;
}

interface WatchedFoldersListener {
  /** A folder has begun to change, or become quiet. */
  onChanging(): void;
  /** A folder has changed, and is quiet now. */
  onChange(profileId: string): void;
  /** A folder cannot be watched, or can be again. The reason is for the user. */
  onPollingMode(profileId: string, reason?: string): void;
}

/**
 * The folders of profiles, each with a `FolderWatch` in a thread of its own. One that fails is begun anew after a while; after
 * several failures only when `renew` is called, by whoever looks through the folder instead.
 */
export class WatchedFolders {
  readonly #listener: WatchedFoldersListener;
  readonly #folders = new Map<string, WatchedFolder>();
  readonly #startThread: () => WatchThread;
  #thread: WatchThread | undefined;

  constructor(listener: WatchedFoldersListener, startThread = startWatchThread) {
    this.#listener = listener;
    this.#startThread = startThread;
  }

  get profileIds(): string[] {
    return [...this.#folders.keys()];
  }

  has(profileId: string): boolean {
    return this.#folders.has(profileId);
  }

  /** The profiles whose folders cannot be watched. */
  get polledProfileIds(): string[] {
    return [...this.#folders.values()].filter(isPolled).map(({ profile }) => profile.id);
  }

  /** Whether a profile's folder changes now, or may do so unseen. */
  isChanging(profileId: string): boolean {
    return this.#folders.get(profileId)?.isChanging === true;
  }

  /** Begins anew for a profile that is watched already. */
  watch({ id, localPath, excludePatterns }: WatchedProfile): void {
    this.#forget(id);
    const profile = { id, localPath, excludePatterns };
    this.#folders.set(id, { profile, failures: 0, isChanging: false });
    this.#post({ type: 'watch', profile });
  }

  /** Finds again what was lost without a word, such as while the computer slept, and tries again what could not be watched. */
  renew(profileId: string): void {
    const folder = this.#folders.get(profileId);
    if (!folder) return;
    const { profile } = folder;
    this.#post(isPolled(folder) ? { type: 'watch', profile } : { type: 'renew', profileId });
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
    if (folder && isPolled(folder)) this.#listener.onPollingMode(profileId);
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
        const folder = this.#folders.get(message.profileId);
        if (!folder) return;
        if (message.type === 'changed') this.#onChange(folder);
        else if (message.type === 'changing') this.#setChanging(folder, message.isChanging);
        else this.#onFailure(folder, message);
      })
      .on('error', (error) => {
        if (thread !== this.#thread) return;
        this.#thread = undefined;
        for (const folder of this.#folders.values()) this.#onFailure(folder, error);
      });
  }

  #setChanging(folder: WatchedFolder, isChanging: boolean): void {
    folder.isChanging = isChanging;
    this.#listener.onChanging();
  }

  #onChange(folder: WatchedFolder): void {
    const { id } = folder.profile;
    const wasPolled = isPolled(folder);
    folder.failures = 0;
    if (wasPolled) this.#listener.onPollingMode(id);
    this.#listener.onChange(id);
  }

  #onFailure(folder: WatchedFolder, { message, code }: { message: string; code?: string | undefined }): void {
    if (isPolled(folder)) return;
    const { profile } = folder;
    console.warn(`[folderSyncEngine] Watcher error for ${profile.localPath}:`, message);
    const isLimit = code === 'ENOSPC' || code === 'EMFILE';
    folder.failures = isLimit ? Number.POSITIVE_INFINITY : folder.failures + 1;
    clearTimeout(folder.restart);
    if (!isPolled(folder)) {
      this.#setChanging(folder, true);
      folder.restart = setTimeout(() => this.#restart(folder), restartPause).unref();
      return;
    }
    folder.isChanging = false;
    const reason = isLimit
      ? `File watcher hit ${code} limit — consider increasing fs.inotify.max_user_watches`
      : `File watcher kept failing (${message})`;
    this.#listener.onPollingMode(profile.id, reason);
  }

  /** What has changed meanwhile was not seen. */
  #restart(folder: WatchedFolder): void {
    this.#post({ type: 'watch', profile: folder.profile });
    this.#listener.onChange(folder.profile.id);
    this.#setChanging(folder, false);
  }
}

/** Whether a folder has to be looked through now and then, as it cannot be watched. */
function isPolled({ failures }: WatchedFolder): boolean {
  return failures > mostRestarts;
}

function startWatchThread(): WatchThread {
  const thread = new Worker(new URL('./watchThread.ts', import.meta.url), {
    resourceLimits: smallHeap,
  });
  thread.unref();
  return thread;
}
