import type { SyncFileHistoryEntry, SyncHistoryEntry } from '@corvane/bridge/folder-sync/history.ts';
import type { Database } from '../../sqlite/database.ts';

export type RunResult = Omit<
  SyncHistoryEntry,
  'id' | 'profileId' | 'startedAt' | 'completedAt' | 'durationMs'
>;

export type FileResult = Omit<SyncFileHistoryEntry, 'id' | 'profileId' | 'syncHistoryId' | 'recordedAt'>;

interface FileRow extends Pick<SyncFileHistoryEntry, 'id' | 'action' | 'status' | 'bytes'> {
  sync_history_id: number;
  profile_id: string;
  rel_path: string;
  error_message: string | null;
  recorded_at: number;
}

const keptRuns = 100;

/** The last 100 runs of each profile and what became of their files. */
export class RunHistory {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  /** Answers the run's id. */
  recordSyncStart(profileId: string, startedAt = Date.now()): number {
    const { lastInsertRowid } = this.#database.use(
      (sql) => sql.run`
        INSERT INTO sync_history (profile_id, started_at, status) VALUES (${profileId}, ${startedAt}, 'running')`,
    );
    return Number(lastInsertRowid);
  }

  /** Older runs than are kept are forgotten then, with their files. */
  recordSyncFinish(runId: number, result: RunResult): void {
    const { status, uploads, downloads, deletes, renames, conflicts } = result;
    const { failedUploads, failedDownloads, failedDeletes, bytesTransferred, errorMessage } = result;
    const now = Date.now();
    this.#database.change((sql) => {
      const run = sql.get<{ profile_id: string }>`
        UPDATE sync_history
        SET completed_at = ${now}, duration_ms = max(0, ${now} - started_at), status = ${status},
          uploads = ${uploads}, downloads = ${downloads}, deletes = ${deletes}, renames = ${renames}, conflicts = ${conflicts},
          failed_uploads = ${failedUploads}, failed_downloads = ${failedDownloads}, failed_deletes = ${failedDeletes},
          bytes_transferred = ${bytesTransferred}, error_message = ${errorMessage}
        WHERE id = ${runId} RETURNING profile_id`;
      if (!run) return;
      const tooOld = sql.all<{ id: number }>`
        SELECT id FROM sync_history WHERE profile_id = ${run.profile_id}
        ORDER BY started_at DESC, id DESC LIMIT -1 OFFSET ${keptRuns}`;
      for (const { id } of tooOld) {
        sql.run`DELETE FROM sync_file_history WHERE sync_history_id = ${id}`;
        sql.run`DELETE FROM sync_history WHERE id = ${id}`;
      }
    });
  }

  recordSyncFileResults(runId: number, profileId: string, results: readonly FileResult[]): void {
    const now = Date.now();
    this.#database.change((sql) => {
      for (const { relPath, action, status, bytes, errorMessage } of results) {
        sql.run`
          INSERT INTO sync_file_history (
            sync_history_id, profile_id, rel_path, action, status, bytes, error_message, recorded_at
          ) VALUES (${runId}, ${profileId}, ${relPath}, ${action}, ${status}, ${bytes}, ${errorMessage}, ${now})`;
      }
    });
  }

  /** The newest come first. */
  getSyncHistory(profileId: string, limit = 50): SyncHistoryEntry[] {
    return this.#database.use(
      (sql) => sql.all<SyncHistoryEntry>`
        SELECT id, profile_id AS profileId, started_at AS startedAt, completed_at AS completedAt, status,
          uploads, downloads, deletes, renames, conflicts, failed_uploads AS failedUploads,
          failed_downloads AS failedDownloads, failed_deletes AS failedDeletes,
          bytes_transferred AS bytesTransferred, duration_ms AS durationMs, error_message AS errorMessage
        FROM sync_history WHERE profile_id = ${profileId}
        ORDER BY started_at DESC, id DESC LIMIT ${Math.max(1, Math.floor(limit))}`,
    );
  }

  /** The files of one run in their order, or a profile's newest ones. */
  getSyncFileHistory(profileId: string, runId?: number, limit = 1000): SyncFileHistoryEntry[] {
    const count = Math.min(5000, Math.max(1, Math.floor(limit)));
    const rows = this.#database.use((sql) =>
      runId === undefined
        ? sql.all<FileRow>`
            SELECT * FROM sync_file_history WHERE profile_id = ${profileId}
            ORDER BY recorded_at DESC, id DESC LIMIT ${count}`
        : sql.all<FileRow>`
            SELECT * FROM sync_file_history WHERE sync_history_id = ${runId} AND profile_id = ${profileId}
            ORDER BY id LIMIT ${count}`,
    );
    return rows.map(({ sync_history_id, profile_id, rel_path, error_message, recorded_at, ...rest }) => ({
      ...rest,
      syncHistoryId: sync_history_id,
      profileId: profile_id,
      relPath: rel_path,
      errorMessage: error_message,
      recordedAt: recorded_at,
    }));
  }

  clearSyncHistoryForProfile(profileId: string): void {
    this.#database.change((sql) => {
      sql.run`DELETE FROM sync_file_history WHERE profile_id = ${profileId}`;
      sql.run`DELETE FROM sync_history WHERE profile_id = ${profileId}`;
    });
  }

  /** For a start of the program: what counts as running has ended with the last one. */
  markStaleRunningHistoryAsInterrupted(): void {
    this.#database.use(
      (sql) => sql.run`
        UPDATE sync_history
        SET status = 'error', completed_at = coalesce(completed_at, ${Date.now()}),
          error_message = coalesce(error_message, 'Interrupted by app restart')
        WHERE status = 'running'`,
    );
  }
}
