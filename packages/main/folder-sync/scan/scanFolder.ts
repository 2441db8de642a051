import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { HashCacheEntry } from '../store/hashCaches.ts';

export type ScannedProfile = Pick<
  FolderSyncProfile,
  'id' | 'localPath' | 'excludePatterns' | 'includePatterns' | 'symlinkPolicy'
>;

/** A file that is new, or whose size or time is not what is known of it. */
export interface ChangedFile {
  /** Below the folder: composed (NFC), with slashes. */
  relPath: string;
  /** As the file system has it. */
  absolutePath: string;
  size: number;
  mtimeMs: number;
  /** What is known of it; nothing of a new one. */
  cached?: HashCacheEntry | undefined;
}

/** A path that is known, but not in the folder any more. */
export interface MissingPath {
  relPath: string;
  cached: HashCacheEntry;
}

/** What a look through the folder has found, beside all that is as it was. */
export interface FolderScan {
  fileCount: number;
  /** How many paths were known. */
  cacheSize: number;
  /** There are more files than a run takes: nothing may be planned. */
  truncated: boolean;
  /** By their paths. */
  changed: ChangedFile[];
  /** Empty folders that are not known as such, each with a slash at its end. */
  newEmptyFolders: string[];
  missing: MissingPath[];
  /** Files that were left out because another one has the same name in another Unicode form. */
  collisions: string[];
}

/**
 * Looks through a profile's folder, in a thread of its own. Fails with a `LocalWalkError` when anything cannot be read: what
 * was not seen must not count as deleted.
 */
export function scanFolder(
  _profile: ScannedProfile,
  _options: { databasePath: string; signal: AbortSignal },
): Promise<FolderScan> {
  throw new Error('To be built');
}
