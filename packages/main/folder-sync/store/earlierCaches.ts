/*
 * Moves file hashes from one JSON file per profile into the `file_hashes` table, and deletes such
 * files when a profile is to be forgotten. The valid entries of a profile are written in one
 * database change, and only afterwards is its file renamed. A failure before that leaves the file
 * where the next run looks for it, while a renamed one is passed over.
 */
import { createHash } from 'node:crypto';
import { existsSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { backupOf, readNewest } from '../../disk/generations.ts';
import { isRecord } from '../../requests/isRecord.ts';
import type { Database } from '../../sqlite/database.ts';
import type { HashCacheEntry } from './hashCacheEntry.ts';
import { writeEntries } from './hashRows.ts';

/** Takes over what earlier versions knew of these profiles' files, which each had a file of their own. It never fails. */
export function importEarlierCaches(
  database: Database,
  userDataFolder: string,
  profileIds: Iterable<string>,
): void {
  for (const profileId of profileIds) {
    const path = earlierCacheOf(userDataFolder, profileId);
    if (!existsSync(path)) continue;
    try {
      const entries = readNewest(path, readEntries, 'folderSync') ?? new Map();
      database.change((sql) => {
        // Even one row means that the table is already in use for this profile. If an import
        // succeeded but the rename failed, the next run thus doesn't put old hashes over newer
        // ones.
        const isKnown = sql.get`SELECT 1 FROM file_hashes WHERE profile_id = ${profileId}`;
        if (!isKnown) writeEntries(sql, profileId, entries);
      });
      renameSync(path, importedOf(path));
      console.info(`[folderSync] Took over the hashes of ${entries.size} files for profile ${profileId}`);
    } catch (error) {
      // The next run reads the files again.
      console.warn(`[folderSync] The earlier hashes of profile ${profileId} could not be taken over:`, error);
    }
  }
}

export function forgetEarlierCache(userDataFolder: string, profileId: string): void {
  const path = earlierCacheOf(userDataFolder, profileId);
  // With `force`, a file that does not exist is no error, so this also works for profiles that
  // never had one.
  for (const file of [path, backupOf(path), importedOf(path)]) rmSync(file, { force: true });
}

const importedOf = (path: string) => `${path}.migrated`;

function earlierCacheOf(userDataFolder: string, profileId: string): string {
  // Hashing gives a file name of 16 hex digits whatever characters the id holds. Files already on
  // disk are found only while this derivation stays the same.
  const name = createHash('sha256').update(profileId).digest('hex').slice(0, 16);
  return join(userDataFolder, 'folder_sync_caches', `${name}.json`);
}

/** Of two names that differ in their Unicode form only, the later file counts. */
function readEntries(text: string): Map<string, HashCacheEntry> {
  const root: unknown = JSON.parse(text);
  if (!isRecord(root)) throw new Error('The file holds no hashes.');
  const entries = new Map<string, HashCacheEntry>();
  for (const [name, entry] of Object.entries(root)) {
    if (!isEntry(entry)) continue;
    const path = name.normalize('NFC');
    const other = entries.get(path);
    // With equal times the entry read last wins; with 200 before 100, the first stays.
    if (!other || other.mtimeMs <= entry.mtimeMs) entries.set(path, entry);
  }
  return entries;
}

function isEntry(entry: unknown): entry is HashCacheEntry {
  return (
    isRecord(entry) &&
    typeof entry.md5 === 'string' &&
    typeof entry.size === 'number' &&
    typeof entry.mtimeMs === 'number'
  );
}
