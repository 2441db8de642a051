import type { QueuedFile } from './events.ts';

/** One run of a profile. Times are in milliseconds. */
export interface SyncHistoryEntry {
  id: number;
  profileId: string;
  startedAt: number;
  completedAt: number | null;
  status: 'running' | 'success' | 'error' | 'cancelled' | 'needs-confirmation';
  uploads: number;
  /** Files that were brought from the bucket. */
  downloads: number;
  deletes: number;
  renames: number;
  conflicts: number;
  failedUploads: number;
  failedDownloads: number;
  failedDeletes: number;
  bytesTransferred: number;
  durationMs: number | null;
  errorMessage: string | null;
}

/** What has become of one file in a run. */
export interface SyncFileHistoryEntry {
  id: number;
  syncHistoryId: number;
  profileId: string;
  relPath: string;
  /** A copy is a file that was renamed in the bucket; `remove` deletes a file of the folder. */
  action: QueuedFile['action'] | 'download' | 'remove';
  status: Exclude<QueuedFile['status'], 'queued' | 'active'>;
  bytes: number;
  errorMessage: string | null;
  recordedAt: number;
}
