import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { SyncDatabase } from './syncDatabase.ts';

/** Files whose two sides await the user's decision, one record for each. The newest come first. */
export class Conflicts {
  readonly #database: SyncDatabase;

  constructor(database: SyncDatabase) {
    this.#database = database;
  }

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

  /** In one step. */
  recordConflicts(conflicts: readonly SyncConflict[]): void {
    if (conflicts.length === 0) return;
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
    return this.#database.use(
      (sql) =>
        sql.get`SELECT 1 FROM conflicts WHERE profile_id = ${profileId} AND rel_path = ${relPath}` !==
        undefined,
    );
  }

  listConflictsForProfile(profileId: string): SyncConflict[] {
    return this.listAllConflicts().filter((conflict) => conflict.profileId === profileId);
  }

  listAllConflicts(): SyncConflict[] {
    return this.#database.use(
      (sql) => sql.all<SyncConflict>`
        SELECT profile_id AS profileId, rel_path AS relPath, local_md5 AS localMd5, remote_md5 AS remoteMd5,
          remote_device_id AS remoteDeviceId, remote_last_modified AS remoteLastModified, remote_etag AS remoteEtag,
          detected_at AS detectedAt, kind
        FROM conflicts ORDER BY detected_at DESC`,
    );
  }
}
