import type { Database } from '../../sqlite/database.ts';
import type { Sql } from '../../sqlite/sql.ts';
import type { HashCacheEntry } from './hashCacheEntry.ts';

/** A file as it is about to be sent. */
export type AnnouncedUpload = Pick<HashCacheEntry, 'size' | 'mtimeMs' | 'md5' | 'ctimeMs'>;

interface AnnouncedRow extends Pick<HashCacheEntry, 'size' | 'mtimeMs' | 'md5'> {
  ctimeMs: number | null;
}

/**
 * What each file held whenever it was about to be sent, until something is known of it again. If the program is ended between an
 * upload and its note, this alone tells that the object is this computer's own.
 */
export class AnnouncedUploads {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  /** To be called before any of them is sent. No power cut undoes it. */
  announce(profileId: string, files: readonly (AnnouncedUpload & { relPath: string })[]): void {
    if (files.length === 0) return;
    const write = (sql: Sql) => {
      for (const { relPath, size, mtimeMs, md5, ctimeMs = null } of files)
        sql.run`
          INSERT OR REPLACE INTO announced_uploads (profile_id, rel_path, md5, size, mtime_ms, ctime_ms)
          VALUES (${profileId}, ${relPath}, ${md5}, ${size}, ${mtimeMs}, ${ctimeMs})`;
    };
    this.#database.change(write, { lasting: true });
  }

  /** All that may have arrived for a file. */
  list(profileId: string, relPath: string): AnnouncedUpload[] {
    const rows = this.#database.use(
      (sql) => sql.all<AnnouncedRow>`
        SELECT size, mtime_ms AS mtimeMs, md5, ctime_ms AS ctimeMs
        FROM announced_uploads WHERE profile_id = ${profileId} AND rel_path = ${relPath}`,
    );
    return rows.map(({ ctimeMs, ...row }) => ({ ...row, ctimeMs: ctimeMs ?? undefined }));
  }

  /** The files that may have been sent without a note. */
  listPaths(profileId: string): Set<string> {
    const rows = this.#database.use(
      (sql) => sql.all<{ rel_path: string }>`
        SELECT DISTINCT rel_path FROM announced_uploads WHERE profile_id = ${profileId}`,
    );
    return new Set(rows.map(({ rel_path }) => rel_path));
  }

  /** Ends what was announced of files that are gone: another one of the same name was not made from what was sent for them. */
  end(profileId: string, relPaths: readonly string[]): void {
    if (relPaths.length === 0) return;
    this.#database.change((sql) => {
      for (const relPath of relPaths) endAnnouncements(sql, profileId, relPath);
    });
  }
}

/** To be called together with the note of what is known of a file now, or that nothing is. */
export function endAnnouncements(sql: Sql, profileId: string, relPath: string): void {
  sql.run`DELETE FROM announced_uploads WHERE profile_id = ${profileId} AND rel_path = ${relPath}`;
}
