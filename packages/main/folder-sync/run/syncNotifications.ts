import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { Notify } from '@corvane/shell';
import type { RunCause } from './runCause.ts';
import { ToldProblems } from './toldProblems.ts';

/** After so many milliseconds, who has asked for a run may be looking elsewhere. */
const longRun = 30_000;

/** In milliseconds: files may come from elsewhere every few seconds, and nobody wants to hear of each. */
const pauseBetweenPulls = 10 * 60_000;

export interface EndedRun {
  kind: 'push' | 'pull';
  cause: RunCause;
  milliseconds: number;
  /** The run has failed, or waits for the user. */
  needsAttention: boolean;
  /** One sentence on what the run has come to. */
  summary: string;
  /** Files of the folder are new, or other ones than before. */
  hasChangedFiles?: boolean;
}

/** Tells on the desktop how runs end, where the user may want to know and would not see it otherwise. */
export class SyncNotifications {
  readonly #notify: Notify;
  /** Of each profile's pushes, and of its pulls. */
  readonly #told = new ToldProblems();
  /** When the user was told last of files that have come to a profile's folder, by `performance.now()`. */
  readonly #toldOfFiles = new Map<string, number>();

  constructor(notify: Notify) {
    this.#notify = notify;
  }

  notifyProfile(
    profile: FolderSyncProfile,
    { kind, cause, milliseconds, needsAttention, summary, hasChangedFiles = false }: EndedRun,
  ): void {
    if (!profile.notificationsEnabled) return;
    const isNewProblem = this.#told.isNew(`${kind} ${profile.id}`, needsAttention ? [summary] : []);
    const isAwaited = cause === 'asked' && milliseconds >= longRun;
    const isSurprise = cause === 'automatic' && hasChangedFiles && this.#mayTellOfFiles(profile.id);
    if (needsAttention ? !isNewProblem : !(isAwaited || isSurprise)) return;
    if (hasChangedFiles) this.#toldOfFiles.set(profile.id, performance.now());
    const name = kind === 'pull' ? 'Folder pull' : 'Folder Sync';
    const title = `${name} ${needsAttention ? 'needs attention' : 'complete'}`;
    void this.#notify({ title: `${title}: ${profile.name}`, body: summary });
  }

  #mayTellOfFiles(profileId: string): boolean {
    const last = this.#toldOfFiles.get(profileId);
    return last === undefined || performance.now() - last >= pauseBetweenPulls;
  }
}
