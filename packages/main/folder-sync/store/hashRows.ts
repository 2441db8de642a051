import type { HashCacheEntry } from './hashCaches.ts';
import type { Sql } from './sql.ts';

export function writeEntries(
  sql: Sql,
  profileId: string,
  entries: Iterable<readonly [string, HashCacheEntry]>,
): void {
  const now = Date.now();
  for (const [path, { size, mtimeMs, md5, eTag = null, ino = null, ctimeMs = null }] of entries) {
    sql.run`
      INSERT OR REPLACE INTO file_hashes (
        profile_id, rel_path, size, mtime_ms, md5, e_tag, inode, ctime_ms, updated_at
      ) VALUES (
        ${profileId}, ${path}, ${size}, ${mtimeMs}, ${md5}, ${eTag}, ${ino}, ${ctimeMs}, ${now}
      )`;
  }
}

export interface HashRow {
  rel_path: string;
  size: number;
  mtime_ms: number;
  md5: string;
  e_tag: string | null;
  inode: number | null;
  ctime_ms: number | null;
}

export function readRows(sql: Sql, profileId: string): Map<string, HashCacheEntry> {
  const entries = new Map<string, HashCacheEntry>();
  const rows = sql.each<HashRow>`
    SELECT rel_path, size, mtime_ms, md5, e_tag, inode, ctime_ms FROM file_hashes
    WHERE profile_id = ${profileId}`;
  for (const row of rows) entries.set(row.rel_path, toEntry(row));
  return entries;
}

export function toEntry({ size, mtime_ms, md5, e_tag, inode, ctime_ms }: HashRow): HashCacheEntry {
  return {
    size,
    mtimeMs: mtime_ms,
    md5,
    eTag: e_tag ?? undefined,
    ino: inode ?? undefined,
    ctimeMs: ctime_ms ?? undefined,
  };
}
