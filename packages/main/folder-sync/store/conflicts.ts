/*
 * Keeps sync conflicts in the `conflicts` table and turns its rows back into `SyncConflict`
 * objects. Callers work with camel-case fields only, since the snake-case columns are translated
 * on the way in by the insert and on the way out by one mapper. Nothing is held in memory, so each
 * call asks the database anew.
 */
import type { ConflictCount, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { Database } from '../../sqlite/database.ts';

interface ConflictRow extends Pick<SyncConflict, 'kind'> {
  profile_id: string;
  rel_path: string;
  local_md5: string;
  remote_md5: string | null;
  remote_device_id: string | null;
  remote_last_modified: number | null;
  remote_etag: string | null;
  detected_at: number;
}

/** Files whose two sides await the user's decision, one record for each. The newest come first. */
export class Conflicts {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  /**
   * A row with the same key is replaced as a whole, so no remote values of an earlier detection
   * stay behind.
   */
  recordConflict(conflict: SyncConflict): void {
    this.#database.use(
      (sql) => sql.run`
        INSERT OR REPLACE INTO conflicts (
          profile_id, rel_path, local_md5, remote_md5, remote_device_id, remote_last_modified, remote_etag, detected_at, kind
        ) VALUES (
          ${conflict.profileId}, ${conflict.relPath}, ${conflict.localMd5}, ${conflict.remoteMd5},
          ${conflict.remoteDeviceId}, ${conflict.remoteLastModified}, ${conflict.remoteEtag},
          ${conflict.detectedAt}, ${conflict.kind}
        )`,
    );
  }

  /** Records all conflicts in one step. */
  recordConflicts(conflicts: readonly SyncConflict[]): void {
    if (conflicts.length === 0) return;
    // `recordConflict` makes its own `use` call within this change, so writing all or nothing
    // depends on that call joining the change under way.
    this.#database.change(() => {
      for (const conflict of conflicts) this.recordConflict(conflict);
    });
  }

  clearConflict(profileId: string, relPath: string): void {
    this.#database.use(
      (sql) => sql.run`DELETE FROM conflicts WHERE profile_id = ${profileId} AND rel_path = ${relPath}`,
    );
  }

  clearConflictsForProfile(profileId: string): void {
    this.#database.use((sql) => sql.run`DELETE FROM conflicts WHERE profile_id = ${profileId}`);
  }

  hasConflict(profileId: string, relPath: string): boolean {
    return this.getConflict(profileId, relPath) !== undefined;
  }

  getConflict(profileId: string, relPath: string): SyncConflict | undefined {
    const row = this.#database.use(
      (sql) => sql.get<ConflictRow>`
        SELECT * FROM conflicts WHERE profile_id = ${profileId} AND rel_path = ${relPath}`,
    );
    return row && conflictOf(row);
  }

  countConflicts(profileId: string): ConflictCount {
    const row = this.#database.use(
      (sql) => sql.get<Pick<ConflictCount, 'total' | 'remotelyDeleted'>>`
        SELECT count(*) AS total, count(*) FILTER (WHERE kind = 'remote-deleted') AS remotelyDeleted
        FROM conflicts WHERE profile_id = ${profileId}`,
    );
    // The total includes the remotely deleted ones: five conflicts, two of them of that kind, give
    // 5 and 2. The zeros hold only where the row brings no values.
    return { profileId, total: 0, remotelyDeleted: 0, ...row };
  }

  /**
   * SQLite takes a negative LIMIT as none, so the default lists everything, whereas 0 would list
   * nothing.
   */
  listConflictsForProfile(profileId: string, limit = -1): SyncConflict[] {
    const rows = this.#database.use(
      (sql) => sql.all<ConflictRow>`
        SELECT * FROM conflicts WHERE profile_id = ${profileId} ORDER BY detected_at DESC LIMIT ${limit}`,
    );
    return rows.map(conflictOf);
  }
}

/**
 * The queries select `*`, so a column renamed in the table would arrive here as undefined without
 * a type error.
 */
function conflictOf(row: ConflictRow): SyncConflict {
  return {
    profileId: row.profile_id,
    relPath: row.rel_path,
    localMd5: row.local_md5,
    remoteMd5: row.remote_md5,
    remoteDeviceId: row.remote_device_id,
    remoteLastModified: row.remote_last_modified,
    remoteEtag: row.remote_etag,
    detectedAt: row.detected_at,
    kind: row.kind,
  };
}
