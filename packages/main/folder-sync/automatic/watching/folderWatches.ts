/*
 * Keeps one `FolderWatch` for each profile id. Messages come in through `take`, which starts,
 * renews or ends a watch, and what a watch reports goes out through `#tell` with the profile's id
 * added. Errors that are thrown outside a watch come in through `takeUncaught` and are handed to
 * the watch that holds their path.
 */
import { FolderWatch } from './folderWatch.ts';
import type { FromWatchThread, ToWatchThread, WatchedProfile } from './messages.ts';

/** The folders that a thread watches. */
export class FolderWatches {
  readonly #tell: (message: FromWatchThread) => void;
  readonly #watches = new Map<string, FolderWatch>();

  constructor(tell: (message: FromWatchThread) => void) {
    this.#tell = tell;
  }

  take(message: ToWatchThread): void {
    if (message.type === 'watch') this.#start(message.profile);
    if (message.type === 'renew') this.#watches.get(message.profileId)?.renew();
    if (message.type === 'unwatch') this.#end(message.profileId);
  }

  /** A new subfolder can exceed the system's limit. That is thrown where nobody can catch it, and names only the subfolder. */
  takeUncaught(error: NodeJS.ErrnoException): void {
    const { path } = error;
    const watch = path && [...this.#watches.values()].find((each) => each.holds(path));
    // An error without a path, or with one that no watch holds, is thrown on instead of being
    // swallowed.
    if (!watch) throw error;
    watch.fail(error);
  }

  #start(profile: WatchedProfile): void {
    const profileId = profile.id;
    // Without this, the new watch would replace the old one in the map, and nothing could close
    // the old one any more.
    this.#end(profileId);
    const watch = new FolderWatch(profile, {
      onChanging: (isChanging) => this.#tell({ type: 'changing', profileId, isChanging }),
      onChange: () => this.#tell({ type: 'changed', profileId }),
      onError: ({ message, code }) => this.#tell({ type: 'failed', profileId, message, code }),
    });
    this.#watches.set(profileId, watch);
  }

  #end(profileId: string): void {
    this.#watches.get(profileId)?.close();
    this.#watches.delete(profileId);
  }
}
