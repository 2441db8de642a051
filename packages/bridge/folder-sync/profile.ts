import type { Owner } from '../connections/owner.ts';

export interface FolderMark {
  /** The marker file's number on the drive, and when it was made. */
  file: string;
  /** In milliseconds. */
  changedAt: number;
}

/** Folders that are not synced, as they are links. */
export interface LinkedFolders {
  total: number;
  /** The paths of the first few below the profile's folder. */
  first: string[];
}

/** A folder of this computer that is kept in step with a bucket's prefix. It is stored: fields keep their names. */
export interface FolderSyncProfile {
  id: string;
  name: string;
  localPath: string;
  bucketName: string;
  /** Without slashes at its ends. */
  s3Prefix: string;
  region: string;
  enabled: boolean;
  /** Watch the folder and send its changes. */
  autoSync: boolean;
  excludePatterns: string[];
  includePatterns?: string[];
  deleteRemoteOnLocalDelete?: boolean;
  /** Deletions are mirrored since the user has turned that on: what the next look misses was deleted before, and its copies stay. */
  mirrorsFromNextLook?: boolean;
  requirePreviewOnEverySync?: boolean;
  autoPullEnabled?: boolean;
  autoPullIntervalMs?: number;
  symlinkPolicy?: 'skip' | 'follow-internal';
  remoteDeletePolicy?: 'preserve' | 'review' | 'mirror';
  initialSyncMode?: 'push' | 'pull' | 'merge';
  preserveFileMetadata?: boolean;
  notificationsEnabled?: boolean;
  remoteEventQueueUrl?: string;
  bandwidthLimitBps?: number;
  downloadBandwidthLimitBps?: number;
  transferWindowStartHour?: number;
  transferWindowEndHour?: number;
  /** Earlier versions did not note it: ask `isFirstRunConfirmed`. */
  firstRunConfirmed?: boolean;
  lastSyncAt: string | null;
  lastSyncStatus: 'idle' | 'syncing' | 'success' | 'error' | null;
  lastSyncError: string | null;
  accountIdentifier?: string;
  /** Who was signed in when the profile was last taken up: its account's name for the user. */
  owner?: Owner;
  /** Tells the file that marks the folder from copies of it. */
  folderMark?: FolderMark;
  /** The links to folders, as the last run has found them. */
  linkedFolders?: LinkedFolders;
  machineId?: string;
  machineName?: string;
  platform?: string;
  createdAt: string;
}

/** Whether the user has seen what the first run does, and has agreed. Until then nothing of the profile runs by itself. */
export function isFirstRunConfirmed({ firstRunConfirmed, lastSyncAt }: FolderSyncProfile): boolean {
  return firstRunConfirmed ?? Boolean(lastSyncAt);
}
