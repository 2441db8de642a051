/** One side of a transfer or a sync. */
export interface CrossProfileLocation {
  /** The saved account that reaches this side. */
  accountId: string;
  bucket: string;
  prefix?: string;
  region?: string;
  expectedBucketOwner?: string;
  /** The exact key of a single object, at the destination only. */
  objectKey?: string;
}

export interface CrossProfileTransferOptions {
  conflictPolicy: 'skip' | 'overwrite' | 'newer' | 'keep-both';
  versionMode: 'current' | 'all';
  preserveMetadata: boolean;
  preserveTags: boolean;
  preserveStorageClass: boolean;
  concurrency: number;
  destinationStorageClass?: string;
  destinationEncryption?: string;
  destinationKmsKeyId?: string;
  deleteSourceBucketWhenEmpty?: boolean;
  migrateConfiguration: Record<MigratedSetting, boolean>;
  managed?: { roleArn: string; manifestBucket: string; manifestKey: string; reportBucket?: string };
  /** What stood at the destination when the user agreed to replace it; null where nothing did. */
  reviewedDestination?: { bucket: string; etags: Record<string, string | null> };
}

export type MigratedSetting =
  | 'versioning'
  | 'encryption'
  | 'lifecycle'
  | 'cors'
  | 'tags'
  | 'website'
  | 'ownershipControls'
  | 'publicAccessBlock'
  | 'objectLock';

export interface CrossProfileTransferJob {
  id: string;
  keepBothSuffix?: string;
  retryOwnTransferTokens?: string[];
  operation: 'copy' | 'move' | 'migrate-bucket';
  requestedStrategy: 'auto' | 'direct' | 'relay' | 'managed';
  resolvedStrategy?: 'direct' | 'relay' | 'managed';
  source: CrossProfileLocation;
  destination: CrossProfileLocation;
  keys?: string[];
  options: CrossProfileTransferOptions;
  status: CrossProfileJobState;
  createdAt: string;
  updatedAt: string;
  startedAt?: string;
  completedAt?: string;
  processedObjects: number;
  copiedObjects: number;
  skippedObjects: number;
  deletedObjects: number;
  failedObjects: number;
  transferredBytes: number;
  /** Known only for a job of chosen objects. */
  totalObjects?: number;
  currentKey?: string;
  /** Where the main process goes on after an interruption. */
  checkpoint: Record<string, unknown>;
  failures: { key: string; versionId?: string; error: string; at: string }[];
  warnings: string[];
  error?: string;
  managedJobId?: string;
}

export type CrossProfileJobState =
  | 'queued'
  | 'preflighting'
  | 'running'
  | 'pausing'
  | 'paused'
  | 'canceling'
  | 'canceled'
  | 'completed'
  | 'completed-with-errors'
  | 'failed'
  | 'interrupted';
