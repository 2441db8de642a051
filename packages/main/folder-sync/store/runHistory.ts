import type { SyncFileHistoryEntry, SyncHistoryEntry } from '@corvane/bridge/folder-sync/history.ts';

export type RunResult = Pick<SyncHistoryEntry, 'status'> &
  Partial<
    Pick<
      SyncHistoryEntry,
      | 'uploads'
      | 'deletes'
      | 'renames'
      | 'conflicts'
      | 'failedUploads'
      | 'failedDeletes'
      | 'bytesTransferred'
      | 'errorMessage'
    >
  >;

/** The runs of each profile and what became of their files. */
export interface RunHistory {
  /** Answers the run's id. */
  recordSyncStart(profileId: string): number;
  recordSyncFinish(runId: number, result: RunResult): void;
  recordSyncFileResults(
    runId: number,
    profileId: string,
    results: readonly Pick<
      SyncFileHistoryEntry,
      'relPath' | 'action' | 'status' | 'bytes' | 'errorMessage'
    >[],
  ): void;
  getSyncHistory(profileId: string, limit?: number): SyncHistoryEntry[];
  getSyncFileHistory(profileId: string, runId?: number, limit?: number): SyncFileHistoryEntry[];
  clearSyncHistoryForProfile(profileId: string): void;
  markStaleRunningHistoryAsInterrupted(): void;
}
