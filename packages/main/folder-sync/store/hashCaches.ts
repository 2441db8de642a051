import { DatabaseSync } from 'node:sqlite';
import type { Database } from '../../sqlite/database.ts';
import { Sql } from '../../sqlite/sql.ts';
import { endAnnouncements } from './announcedUploads.ts';
import { forgetEarlierCache } from './earlierCaches.ts';
import type { HashCacheEntry } from './hashCacheEntry.ts';
import { readEntries, readEntry, readETags, readPathsBefore, writeEntries } from './hashRows.ts';

/** What is known of each profile's files, by their paths below the folder: composed (NFC), with slashes. */
export class HashCaches {
  readonly #database: Database;
  readonly #userDataFolder: string;

  constructor(database: Database, userDataFolder: string) {
    this.#database = database;
    this.#userDataFolder = userDataFolder;
  }

  getHashCache(profileId: string): Map<string, HashCacheEntry> {
    return this.#database.use((sql) => readEntries(sql, profileId));
  }

  /** The ETags of all objects with which files were in step last, by the files' paths; empty where none is known. */
  getETags(profileId: string): Map<string, string> {
    return this.#database.use((sql) => readETags(sql, profileId));
  }

  getHashEntry(profileId: string, relPath: string): HashCacheEntry | undefined {
    return this.#database.use((sql) => readEntry(sql, profileId, relPath));
  }

  /** Changes entries in one step: a path that is in both ends deleted. What was announced of the files ends, too. */
  applyHashCacheChanges(
    profileId: string,
    upserts: Iterable<readonly [string, HashCacheEntry]>,
    deletes: Iterable<string>,
  ): void {
    const written = [...upserts];
    const deleted = [...deletes];
    if (written.length + deleted.length === 0) return;
    this.#database.change((sql) => {
      writeEntries(sql, profileId, written);
      for (const [path] of written) endAnnouncements(sql, profileId, path);
      for (const path of deleted) {
        sql.run`DELETE FROM file_hashes WHERE profile_id = ${profileId} AND rel_path = ${path}`;
        endAnnouncements(sql, profileId, path);
      }
    });
  }

  /** The keys of objects whose names are spelled in another Unicode form than those of their files, by the files' paths. */
  getOddKeys(profileId: string): Map<string, string> {
    const rows = this.#database.use(
      (sql) => sql.all<{ rel_path: string; object_key: string }>`
        SELECT rel_path, object_key FROM odd_keys WHERE profile_id = ${profileId}`,
    );
    return new Map(rows.map(({ rel_path, object_key }) => [rel_path, object_key]));
  }

  setOddKey(profileId: string, relPath: string, key: string): void {
    this.#database.use(
      (sql) => sql.run`INSERT OR REPLACE INTO odd_keys VALUES (${profileId}, ${relPath}, ${key})`,
    );
  }

  /** Where other drives were mounted below the profile's folder when they were last seen. */
  getDrives(profileId: string): string[] {
    const rows = this.#database.use(
      (sql) => sql.all<{ rel_path: string }>`SELECT rel_path FROM drives WHERE profile_id = ${profileId}`,
    );
    return rows.map(({ rel_path }) => rel_path);
  }

  setDrives(profileId: string, relPaths: Iterable<string>): void {
    this.#database.change((sql) => {
      sql.run`DELETE FROM drives WHERE profile_id = ${profileId}`;
      for (const path of relPaths) sql.run`INSERT INTO drives VALUES (${profileId}, ${path})`;
    });
  }

  clearHashCache(profileId: string): void {
    const clear = (sql: Sql) => {
      sql.run`DELETE FROM file_hashes WHERE profile_id = ${profileId}`;
      sql.run`DELETE FROM drives WHERE profile_id = ${profileId}`;
      sql.run`DELETE FROM odd_keys WHERE profile_id = ${profileId}`;
      sql.run`DELETE FROM announced_uploads WHERE profile_id = ${profileId}`;
    };
    // What came back would count as synced where it never was.
    this.#database.change(clear, { lasting: true });
    forgetEarlierCache(this.#userDataFolder, profileId);
  }

  countHashEntries(profileId: string): number {
    const row = this.#database.use(
      (sql) =>
        sql.get<{ count: number }>`SELECT count(*) AS count FROM file_hashes WHERE profile_id = ${profileId}`,
    );
    return row?.count ?? 0;
  }
}

/** A profile's cache as another thread reads it, through a connection of its own. */
export function readHashCache(databasePath: string, profileId: string): Map<string, HashCacheEntry> {
  return readApart(databasePath, (sql) => readEntries(sql, profileId));
}

/** The paths of files that were found in step last before `time`, read in the same way. */
export function readOlderPaths(databasePath: string, profileId: string, time: number): Set<string> {
  return readApart(databasePath, (sql) => readPathsBefore(sql, profileId, time));
}

function readApart<Result>(databasePath: string, read: (sql: Sql) => Result): Result {
  const connection = new DatabaseSync(databasePath, { readOnly: true, timeout: 5000 });
  try {
    return read(new Sql(connection));
  } finally {
    connection.close();
  }
}
