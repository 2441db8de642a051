import { ask, packed, reply } from '../declare.ts';
import type { Outcome } from './outcome.ts';

/** A file that changed here and elsewhere. Times are in milliseconds. */
export interface SyncConflict {
  profileId: string;
  relPath: string;
  localMd5: string;
  remoteMd5: string | null;
  remoteDeviceId: string | null;
  remoteLastModified: number | null;
  remoteEtag: string | null;
  detectedAt: number;
  kind: 'multi-device' | 'remote-deleted';
}

/** What the user has seen of a conflict: their decision holds for no other one that has come to its path. */
export type SeenConflict = Pick<SyncConflict, 'kind' | 'localMd5' | 'remoteEtag'>;

/** How many conflicts a profile has. */
export interface ConflictCount {
  profileId: string;
  total: number;
  /** How many of the conflicts are about objects that are gone. */
  remotelyDeleted: number;
}

/** How a profile's `lastSyncError` ends what it tells of conflicts: the window shows these by themselves. */
export const inConflictText = 'file(s) in conflict (waiting on user)';

/** Which side is kept; `both` keeps the local file under another name. */
export type ConflictChoice = 'local' | 'remote' | 'both';

/** How both sides of a conflict begin. */
export interface ConflictPreview {
  ok: boolean;
  error?: string;
  relPath: string;
  /** Nothing where the side is no text. */
  localText?: string;
  remoteText?: string;
  localBinary: boolean;
  remoteBinary: boolean;
  /** At least one side is longer than what is shown. */
  truncated: boolean;
}

/** What has become of conflicts that were decided together. */
export interface BulkOutcome {
  /** Whether none has failed. */
  ok: boolean;
  resolved: number;
  failed: { relPath: string; error: string }[];
}

/** A version of a synced file's object, or the mark of its deletion. */
export interface FileVersion {
  /** "null" where the bucket keeps no versions. */
  versionId: string;
  /** In milliseconds. */
  lastModified: number | null;
  size: number;
  etag: string | null;
  isLatest: boolean;
  isDeleteMarker: boolean;
}

/** Where an earlier version is brought back. */
export type RestoreTarget = 'local' | 'remote-and-local';

/** Files that changed on two sides, and a file's earlier versions. */
export const conflictRequests = {
  folderSyncGetConflicts: packed(
    'folderSync:getConflicts',
    'reads',
    (id: string) => ({ id }),
    reply<{ conflicts: SyncConflict[]; error?: string }>(),
  ),
  /** The newest 100 of each profile, and how many there are. */
  folderSyncGetAllConflicts: ask<{ conflicts: SyncConflict[]; counts: ConflictCount[] }>(
    'folderSync:getAllConflicts',
    'reads',
  ),
  folderSyncPreviewConflict: packed(
    'folderSync:previewConflict',
    'reads',
    (id: string, relPath: string) => ({ id, relPath }),
    reply<ConflictPreview>(),
  ),
  folderSyncResolveConflict: packed(
    'folderSync:resolveConflict',
    'changes',
    (id: string, relPath: string, choice: ConflictChoice, seen: SeenConflict) => ({
      id,
      relPath,
      choice,
      seen,
    }),
    /** `keptLocalPath` is where the local file is now. */
    reply<Outcome & { keptLocalPath?: string }>(),
  ),
  /** Resolves at most 500 conflicts at a time. `seen` has one entry for each path, in the same order. */
  folderSyncResolveConflictsBulk: packed(
    'folderSync:resolveConflictsBulk',
    'changes',
    (id: string, relPaths: string[], choice: ConflictChoice, seen: SeenConflict[]) => ({
      id,
      relPaths,
      choice,
      seen,
    }),
    reply<BulkOutcome>(),
  ),
  folderSyncListFileVersions: packed(
    'folderSync:listFileVersions',
    'reads',
    (id: string, relPath: string, limit?: number) => ({ id, relPath, limit }),
    /** The newest come first. */
    reply<{ ok: boolean; versions: FileVersion[]; error?: string }>(),
  ),
  /** `force` overwrites local changes that are not in the bucket yet. */
  folderSyncRestoreFileVersion: packed(
    'folderSync:restoreFileVersion',
    'changes',
    (id: string, relPath: string, versionId: string, target: RestoreTarget, force?: boolean) => ({
      id,
      relPath,
      versionId,
      target,
      ...(force ? { force: true } : {}),
    }),
    reply<Outcome & { code?: 'LOCAL_MODIFIED' }>(),
  ),
};
