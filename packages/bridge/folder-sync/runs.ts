import type { UploadCostEstimate } from '../cost/uploadCostEstimate.ts';
import { ask, packed, reply } from '../declare.ts';
import type { Done } from '../failure.ts';
import type {
  FolderSyncProgress,
  GlobalSyncProgress,
  PendingSync,
  PullProblems,
  QueuedFile,
} from './events.ts';
import type { SyncFileHistoryEntry, SyncHistoryEntry } from './history.ts';
import type { Outcome } from './outcome.ts';

/** What a profile's next run would do, as far as the folder alone tells. */
export interface SyncDryRun {
  profileId: string;
  ok: boolean;
  error?: string;
  filesToUpload: number;
  filesToDelete: number;
  bytesToUpload: number;
  /** The folder holds more files than a run takes. */
  truncated: boolean;
  /** The first files, at most 25. */
  sample: { relPath: string; size: number; action: 'upload' | 'delete' }[];
  /** At AWS. */
  costEstimate?: UploadCostEstimate;
  /** Nothing when no earlier run tells. */
  estimatedSeconds?: number | null;
}

/** What has become of a path that a pull was asked for: the worst of all that lies there. */
export type PullOutcome = 'succeeded' | 'permanent-failure' | 'transient-failure';

/** What a pull has brought from the bucket. */
export interface PullResult {
  /** Whether all of the bucket's prefix was looked at. */
  ok: boolean;
  error?: string;
  downloaded: number;
  /** Objects that were in step, or are left to the next push. */
  skipped: number;
  conflicts: number;
  totalRemote: number;
  bytesDownloaded: number;
  failed: number;
  /** What happened first, at most 100 entries. */
  sample: {
    relPath: string;
    action: 'downloaded' | 'skipped' | 'skipped-folder-marker' | 'conflict' | 'failed';
  }[];
  /** For each path that was asked for. */
  pathOutcomes?: Record<string, PullOutcome>;
}

/** How folder sync as a whole stands. */
export interface SyncHealth {
  conflictCount: number;
  pendingConfirmationCount: number;
  /** Parts of uploads that are still to be thrown away at the server, whoever began them. */
  pendingAbortCount: number;
  /** Null while nobody is signed in. */
  staleCredentials: boolean | null;
}

/** What runs now, for a window that opens meanwhile. */
export interface SyncState {
  globalProgress: GlobalSyncProgress | null;
  fileQueue: QueuedFile[];
  /** What was told last of each run. */
  progress: FolderSyncProgress[];
  pullProblems: PullProblems[];
}

/** What a profile's runs do, will do and have done. */
export const runRequests = {
  /** Starts a run and does not wait for it. It also is the user's consent to the first one. */
  folderSyncSyncNow: packed('folderSync:syncNow', 'changes', (id: string) => ({ id }), reply<Done>()),
  folderSyncDryRun: packed('folderSync:dryRun', 'reads', (id: string) => ({ id }), reply<SyncDryRun>()),
  /** Pulls the whole prefix when no paths are given. */
  folderSyncPullFromS3: packed(
    'folderSync:pullFromS3',
    'reads',
    (id: string, paths?: string[]) => ({ id, paths }),
    reply<PullResult>(),
  ),
  folderSyncCancelSync: packed(
    'folderSync:cancelSync',
    'stops',
    (id: string) => ({ id }),
    reply<{ success: true }>(),
  ),
  folderSyncCancelAllSyncs: ask<{ success: true }>('folderSync:cancelAllSyncs', 'stops'),
  folderSyncCancelFile: packed(
    'folderSync:cancelFile',
    'stops',
    (profileId: string, filePath: string) => ({ profileId, filePath }),
    reply<{ success: true }>(),
  ),
  folderSyncHasActiveSyncs: ask<{ active: boolean }>('folderSync:hasActiveSyncs', 'reads'),
  folderSyncGetSyncState: ask<SyncState>('folderSync:getSyncState', 'reads'),
  folderSyncGetPendingConfirmation: packed(
    'folderSync:getPendingConfirmation',
    'reads',
    (id: string) => ({ id }),
    reply<{ plan: PendingSync | null; error?: string }>(),
  ),
  folderSyncGetAllPendingConfirmations: ask<{ plans: PendingSync[] }>(
    'folderSync:getAllPendingConfirmations',
    'reads',
  ),
  folderSyncConfirmPendingSync: packed(
    'folderSync:confirmPendingSync',
    'changes',
    (id: string) => ({ id }),
    reply<Outcome>(),
  ),
  folderSyncCancelPendingSync: packed(
    'folderSync:cancelPendingSync',
    'stops',
    (id: string) => ({ id }),
    reply<Outcome>(),
  ),
  folderSyncGetSyncHistory: packed(
    'folderSync:getSyncHistory',
    'reads',
    (id: string, limit?: number) => ({ id, limit }),
    reply<{ history: SyncHistoryEntry[]; error?: string }>(),
  ),
  folderSyncGetSyncFileHistory: packed(
    'folderSync:getSyncFileHistory',
    'reads',
    (id: string, syncHistoryId?: number, limit?: number) => ({ id, syncHistoryId, limit }),
    reply<{ files: SyncFileHistoryEntry[]; error?: string }>(),
  ),
  folderSyncExportReport: packed(
    'folderSync:exportReport',
    'reads',
    (id: string, format: 'csv' | 'json') => ({ id, format }),
    reply<Outcome & { path?: string; canceled?: true }>(),
  ),
  folderSyncGetHealth: ask<{ health: SyncHealth }>('folderSync:getHealth', 'reads'),
};
