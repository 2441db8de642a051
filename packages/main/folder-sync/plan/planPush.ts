import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { ChangedFile, FolderScan, MissingPath } from '../scan/scanFolder.ts';
import type { HashCacheEntry } from '../store/hashCaches.ts';

export interface PlannedUpload extends ChangedFile {
  /** Of the content as it was read now. */
  md5: string;
}

/** A file that has only moved. */
export interface PlannedRename {
  from: MissingPath;
  to: PlannedUpload;
}

/** What a run is to do at the bucket, and what it has learned without that. */
export interface PushPlan {
  /** By their paths. */
  uploads: PlannedUpload[];
  renames: PlannedRename[];
  /** Paths of empty folders, with a slash at their ends. */
  markers: string[];
  /** Empty unless the profile mirrors deletions. */
  deletions: MissingPath[];
  cacheSize: number;
  /** Files whose time alone has changed. */
  refreshed: (readonly [string, HashCacheEntry])[];
  /** Paths that are gone while deletions are not mirrored: they are forgotten when the run has ended well. */
  forgotten: string[];
  /** Files that could not be read, with the reason. */
  locked: { relPath: string; reason: string }[];
}

/** Reads what may have changed and makes a plan of the scan. */
export function planPush(
  _scan: FolderScan,
  _options: { profile: FolderSyncProfile; signal: AbortSignal },
): Promise<PushPlan> {
  throw new Error('To be built');
}
