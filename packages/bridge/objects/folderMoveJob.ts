/** One move of a folder, with what has become of its objects so far. */
export interface FolderMoveJob {
  id: string;
  bucketName: string;
  region?: string;
  profileName?: string;
  /** `aws`, or the endpoint of an S3-compatible connection. */
  connectionId?: string;
  sourcePrefix: string;
  destinationPrefix: string;
  estimatedObjects: number;
  estimatedBytes: number;
  estimateExact: boolean;
  status: 'running' | 'paused' | 'interrupted' | 'failed' | 'completed-with-errors' | 'completed';
  mode: 'scan' | 'retry';
  counters: FolderMoveCounters;
  /** Where the move goes on after an interruption. */
  committed: { lastKey?: string; counters: FolderMoveCounters };
  /** Those of the current run, newest first. */
  failures: { key: string; error: string; code?: string }[];
  currentKey?: string;
  error?: string;
  createdAt: string;
  updatedAt: string;
  completedAt?: string;
}

export interface FolderMoveCounters {
  /** Objects that were moved, skipped or left in place after a failure. */
  processed: number;
  copied: number;
  alreadyAtDestination: number;
  deleted: number;
  skipped: number;
  failed: number;
  bytesMoved: number;
  verifiedChecksum: number;
  verifiedEtag: number;
  verifiedSize: number;
}
