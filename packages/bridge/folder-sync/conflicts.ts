import { ask, packed, reply } from '../declare.ts';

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

/** How a profile's `lastSyncError` ends what it tells of conflicts: the window shows these by themselves. */
export const inConflictText = 'file(s) in conflict (waiting on user)';

/** Which side is kept; `both` keeps the local file under another name. */
type Choice = 'local' | 'remote' | 'both';

/** Files that changed on two sides, and a file's earlier versions. */
export const conflictRequests = {
  folderSyncGetConflicts: packed(
    'folderSync:getConflicts',
    'reads',
    (id: string) => ({ id }),
    reply<{ conflicts: SyncConflict[]; error?: string }>(),
  ),
  folderSyncGetAllConflicts: ask<{ conflicts: SyncConflict[] }>('folderSync:getAllConflicts', 'reads'),
  folderSyncPreviewConflict: packed('folderSync:previewConflict', 'reads', (id: string, relPath: string) => ({
    id,
    relPath,
  })),
  folderSyncResolveConflict: packed(
    'folderSync:resolveConflict',
    'changes',
    (id: string, relPath: string, choice: Choice) => ({ id, relPath, choice }),
  ),
  folderSyncResolveConflictsBulk: packed(
    'folderSync:resolveConflictsBulk',
    'changes',
    (id: string, relPaths: string[], choice: Choice) => ({ id, relPaths, choice }),
  ),
  folderSyncListFileVersions: packed(
    'folderSync:listFileVersions',
    'reads',
    (id: string, relPath: string, limit?: number) => ({ id, relPath, limit }),
  ),
  /** `force` overwrites local changes that are not in the bucket yet. */
  folderSyncRestoreFileVersion: packed(
    'folderSync:restoreFileVersion',
    'changes',
    (
      id: string,
      relPath: string,
      versionId: string,
      target: 'local' | 'remote-and-local',
      force?: boolean,
    ) => ({ id, relPath, versionId, target, ...(force ? { force: true } : {}) }),
  ),
};
