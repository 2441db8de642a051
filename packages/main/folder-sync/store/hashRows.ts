import type { Sql } from '../../sqlite/sql.ts';
import type { HashCacheEntry } from './hashCacheEntry.ts';

export function writeEntries(
  sql: Sql,
  profileId: string,
  entries: Iterable<readonly [string, HashCacheEntry]>,
): void {
  const now = Date.now();
  for (const [path, { size, mtimeMs, md5, eTag = null, ctimeMs = null }] of entries) {
    sql.run`
      INSERT OR REPLACE INTO file_hashes (
        profile_id, rel_path, size, mtime_ms, md5, e_tag, ctime_ms, updated_at
      ) VALUES (
        ${profileId}, ${path}, ${size}, ${mtimeMs}, ${md5}, ${eTag}, ${ctimeMs}, ${now}
      )`;
  }
}

interface HashRow extends Pick<HashCacheEntry, 'size' | 'mtimeMs' | 'md5'> {
  relPath: string;
  eTag: string | null;
  ctimeMs: number | null;
}

export function readEntries(sql: Sql, profileId: string): Map<string, HashCacheEntry> {
  const entries = new Map<string, HashCacheEntry>();
  const rows = sql.each<HashRow>`
    SELECT rel_path AS relPath, size, mtime_ms AS mtimeMs, md5, e_tag AS eTag, ctime_ms AS ctimeMs
    FROM file_hashes WHERE profile_id = ${profileId}`;
  for (const row of rows) entries.set(row.relPath, entryOf(row));
  return entries;
}

export function readEntry(sql: Sql, profileId: string, relPath: string): HashCacheEntry | undefined {
  const row = sql.get<HashRow>`
    SELECT rel_path AS relPath, size, mtime_ms AS mtimeMs, md5, e_tag AS eTag, ctime_ms AS ctimeMs
    FROM file_hashes WHERE profile_id = ${profileId} AND rel_path = ${relPath}`;
  return row && entryOf(row);
}

export function readPathsBefore(sql: Sql, profileId: string, time: number): Set<string> {
  const rows = sql.each<{ path: string }>`
    SELECT rel_path AS path FROM file_hashes WHERE profile_id = ${profileId} AND updated_at < ${time}`;
  return new Set(Iterator.from(rows).map(({ path }) => path));
}

function entryOf({ size, mtimeMs, md5, eTag, ctimeMs }: HashRow): HashCacheEntry {
  return { size, mtimeMs, md5, eTag: eTag ?? undefined, ctimeMs: ctimeMs ?? undefined };
}

/** How many rows are read at once. A text has an end. */
const portion = 50_000;

/** The rows of a portion come as one text, which takes an eighth of the time. No path and no ETag holds its separator. */
export function readETags(sql: Sql, profileId: string): Map<string, string> {
  const eTags = new Map<string, string>();
  for (let last = ''; ; ) {
    const rows = sql.get<{ text: string | null }>`
      SELECT group_concat(rel_path || char(0) || coalesce(e_tag, ''), char(0)) AS text FROM (
        SELECT rel_path, e_tag FROM file_hashes
        WHERE profile_id = ${profileId} AND rel_path > ${last} ORDER BY rel_path LIMIT ${portion}
      )`;
    if (!rows?.text) return eTags;
    const fields = rows.text.split('\0');
    for (let index = 0; index < fields.length; index += 2) eTags.set(fields[index]!, fields[index + 1]!);
    last = fields.at(-2)!;
  }
}
