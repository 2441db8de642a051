import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';

/** Conflicts in which the user keeps the local file: its next upload may replace the revision that they have seen, and no other. */
export class ApprovedUploads {
  readonly #conflicts = new Map<string, Map<string, SyncConflict>>();

  add(conflict: SyncConflict): void {
    const { profileId, relPath } = conflict;
    const conflicts = this.#conflicts.get(profileId) ?? new Map<string, SyncConflict>();
    this.#conflicts.set(profileId, conflicts.set(relPath, conflict));
  }

  get(profileId: string, relPath: string): SyncConflict | undefined {
    return this.#conflicts.get(profileId)?.get(relPath);
  }

  /** Forgets what the user has approved for one file, or for all. */
  delete(profileId: string, relPath?: string): void {
    if (relPath === undefined) this.#conflicts.delete(profileId);
    else this.#conflicts.get(profileId)?.delete(relPath);
  }
}
