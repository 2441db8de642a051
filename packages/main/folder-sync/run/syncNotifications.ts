import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { Notify } from '@corvane/shell';
import type { RunCause } from './folderSyncEngine.ts';

/** After so many milliseconds, who has asked for a run may be looking elsewhere. */
const longRun = 30_000;

export interface EndedRun {
  cause: RunCause;
  milliseconds: number;
  /** It has failed, or waits for the user. */
  needsAttention: boolean;
  /** One sentence on what it has come to. */
  summary: string;
}

/** Tells on the desktop how runs end, where the user may want to know and would not see it otherwise. */
export class SyncNotifications {
  readonly #notify: Notify;
  /** What is still wrong with a profile, as its user was told. */
  readonly #known = new Map<string, string>();

  constructor(notify: Notify) {
    this.#notify = notify;
  }

  notifyProfile(
    profile: FolderSyncProfile,
    { cause, milliseconds, needsAttention, summary }: EndedRun,
  ): void {
    if (!profile.notificationsEnabled) return;
    const isKnown = needsAttention && this.#known.get(profile.id) === summary;
    if (needsAttention) this.#known.set(profile.id, summary);
    else this.#known.delete(profile.id);
    const isAwaited = cause === 'asked' && milliseconds >= longRun;
    if (isKnown || !(needsAttention || isAwaited)) return;
    const title = needsAttention ? 'Folder Sync needs attention' : 'Folder Sync complete';
    void this.#notify({ title: `${title}: ${profile.name}`, body: summary });
  }
}
