import { ask, packed } from '../declare.ts';

/** What a profile's runs do, will do and have done. */
export const runRequests = {
  folderSyncSyncNow: packed('folderSync:syncNow', 'changes', (id: string) => ({ id })),
  folderSyncDryRun: packed('folderSync:dryRun', 'reads', (id: string) => ({ id })),
  /** Pulls the whole prefix when no paths are given. */
  folderSyncPullFromS3: packed('folderSync:pullFromS3', 'reads', (id: string, paths?: string[]) => ({
    id,
    paths,
  })),
  folderSyncCancelSync: packed('folderSync:cancelSync', 'stops', (id: string) => ({ id })),
  folderSyncCancelAllSyncs: ask<{ success: true }>('folderSync:cancelAllSyncs', 'stops'),
  folderSyncCancelFile: packed('folderSync:cancelFile', 'stops', (profileId: string, filePath: string) => ({
    profileId,
    filePath,
  })),
  folderSyncHasActiveSyncs: ask<{ active: boolean }>('folderSync:hasActiveSyncs', 'reads'),
  folderSyncGetSyncState: ask('folderSync:getSyncState', 'reads'),
  folderSyncGetPendingConfirmation: packed('folderSync:getPendingConfirmation', 'reads', (id: string) => ({
    id,
  })),
  folderSyncGetAllPendingConfirmations: ask('folderSync:getAllPendingConfirmations', 'reads'),
  folderSyncConfirmPendingSync: packed('folderSync:confirmPendingSync', 'changes', (id: string) => ({ id })),
  folderSyncCancelPendingSync: packed('folderSync:cancelPendingSync', 'stops', (id: string) => ({ id })),
  folderSyncGetSyncHistory: packed('folderSync:getSyncHistory', 'reads', (id: string, limit?: number) => ({
    id,
    limit,
  })),
  folderSyncGetSyncFileHistory: packed(
    'folderSync:getSyncFileHistory',
    'reads',
    (id: string, syncHistoryId?: number, limit?: number) => ({ id, syncHistoryId, limit }),
  ),
  folderSyncExportReport: packed(
    'folderSync:exportReport',
    'reads',
    (id: string, format: 'csv' | 'json') => ({ id, format }),
  ),
  folderSyncGetHealth: ask('folderSync:getHealth', 'reads'),
};
