import { existsSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import type { HashCacheEntry } from '../store/hashCaches.ts';

/** Reads a profile's hash cache row by row, through a connection of its own that changes nothing. */
export function* readKnownFiles(
  databasePath: string,
  profileId: string,
): Generator<[string, HashCacheEntry]> {
  if (!existsSync(databasePath)) return;
  using database = new DatabaseSync(databasePath, { readOnly: true });
  const rows = database
    .prepare('SELECT rel_path, size, mtime_ms, md5, e_tag FROM file_hashes WHERE profile_id = ?')
    .iterate(profileId);
  for (const row of rows) {
    const { rel_path, size, mtime_ms, md5, e_tag } = row as {
      rel_path: string;
      size: number;
      mtime_ms: number;
      md5: string;
      e_tag: string | null;
    };
    yield [rel_path, { size, mtimeMs: mtime_ms, md5, eTag: e_tag ?? undefined }];
  }
}
