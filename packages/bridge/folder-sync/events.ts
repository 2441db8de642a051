import { event } from '../declare.ts';
import type { SyncConflict } from './conflicts.ts';
import type { FolderSyncProfile } from './profile.ts';

/** How far one profile's run is. */
export interface FolderSyncProgress {
  profileId: string;
  phase: 'scanning' | 'uploading' | 'downloading' | 'done';
  filesTotal: number;
  filesDone: number;
  currentFile: string | null;
  bytesTotal: number;
  bytesDone: number;
  /** Why the run rests, such as a lost network: it goes on by itself. */
  waiting?: string;
}

export interface FolderSyncError {
  /** `__system__` when the profiles could not be saved. */
  profileId: string;
  message: string;
  /** Only when a read-only profile has blocked the run. */
  code?: string;
}

/** What a profile's pulls could not do, each thing once; nothing once a later pull has done it. */
export interface PullProblems {
  profileId: string;
  problems: string[];
}

/** The sum of all runs. */
export interface GlobalSyncProgress {
  totalFiles: number;
  completedFiles: number;
  totalBytes: number;
  transferredBytes: number;
  activeProfileCount: number;
  bytesPerSecond: number;
  estimatedSecondsRemaining: number;
}

export interface QueuedFile {
  profileId: string;
  filePath: string;
  s3Key: string;
  size: number;
  action: 'upload' | 'copy' | 'delete';
  status: 'queued' | 'active' | 'done' | 'error' | 'cancelled';
  /** Where a copied file was before its renaming. */
  fromPath?: string;
  error?: string;
}

/** What a run that waits for the user's consent would do. */
export interface PendingSync {
  profileId: string;
  reason: 'catastrophic-delete' | 'preview-required';
  uploads: number;
  deletes: number;
  renames: number;
  bytesToUpload: number;
  cacheSize: number;
  sampleUploads: string[];
  sampleDeletes: string[];
  sampleRenames: { from: string; to: string }[];
}

export const folderSyncEvents = {
  onFolderSyncProgress: event<FolderSyncProgress>('folderSync:progress'),
  onFolderSyncProfilesChanged: event<FolderSyncProfile[]>('folderSync:profilesChanged'),
  onFolderSyncError: event<FolderSyncError>('folderSync:error'),
  onFolderSyncPullProblems: event<PullProblems>('folderSync:pullProblems'),
  /** Brings null when the last run has ended. */
  onFolderSyncGlobalProgress: event<GlobalSyncProgress | null>('folderSync:globalProgress'),
  /** Brings the newest 200 files at most, and none when the last run has ended. */
  onFolderSyncFileQueue: event<QueuedFile[]>('folderSync:fileQueue'),
  /** The profiles whose folders are watched by looking again and again. */
  onFolderSyncPollingMode: event<{ profileIds: string[] }>('folderSync:pollingMode'),
  onFolderSyncConflict: event<SyncConflict>('folderSync:conflict'),
  /** Brings `cleared` when a waiting run has become pointless. */
  onFolderSyncPendingConfirmation: event<PendingSync | { profileId: string; cleared: true }>(
    'folderSync:pendingConfirmation',
  ),
};
