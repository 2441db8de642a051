/** One side of a transfer or a sync. */
export interface CrossProfileLocation {
  /** The saved account that reaches this side. */
  accountId: string;
  bucket: string;
  prefix?: string | undefined;
  region?: string | undefined;
  expectedBucketOwner?: string | undefined;
  /** The exact key of a single object, at the destination only. */
  objectKey?: string | undefined;
}

export type TransferRoute = 'direct' | 'relay' | 'managed';

export interface CrossProfileTransferOptions {
  conflictPolicy: 'skip' | 'overwrite' | 'newer' | 'keep-both';
  versionMode: 'current' | 'all';
  preserveMetadata: boolean;
  preserveTags: boolean;
  preserveStorageClass: boolean;
  /** How many objects are under way at once, 1 to 16. */
  concurrency: number;
  destinationStorageClass?: string | undefined;
  /** "AES256" or "aws:kms"; the bucket's default without it. */
  destinationEncryption?: string | undefined;
  destinationKmsKeyId?: string | undefined;
  deleteSourceBucketWhenEmpty?: boolean | undefined;
  migrateConfiguration: Record<MigratedSetting, boolean>;
  managed?: ManagedTransfer | undefined;
}

/** What an S3 Batch Operations job needs. */
export interface ManagedTransfer {
  roleArn: string;
  manifestBucket: string;
  manifestKey: string;
  reportBucket?: string | undefined;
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

/** What stood at the destination when the user agreed to replace it: ETags by key, null where nothing did. */
export interface ReviewedDestination {
  bucket: string;
  etags: Record<string, string | null>;
}

/** What the user wants to be transferred. */
export interface CrossProfileTransferRequest {
  /** "migrate-bucket" makes the destination bucket if there is none, and copies settings, too. */
  operation: 'copy' | 'move' | 'migrate-bucket';
  strategy: 'auto' | TransferRoute;
  source: CrossProfileLocation;
  destination: CrossProfileLocation;
  /** Chosen objects; without them the whole source prefix is meant. */
  keys?: string[] | undefined;
  /** What is left out is as usual. */
  options?:
    | (Partial<Omit<CrossProfileTransferOptions, 'migrateConfiguration'>> & {
        migrateConfiguration?: Partial<CrossProfileTransferOptions['migrateConfiguration']> | undefined;
        reviewedDestination?: ReviewedDestination | undefined;
      })
    | undefined;
}

/** A transfer as it stands. What is to be transferred and how far it has come is kept beside it. Times are ISO texts in UTC. */
export interface CrossProfileTransferJob {
  /** "xfer_" and a random UUID. */
  id: string;
  /** The first job in a row of retries, by which each knows the copies of those before it. */
  firstJobId?: string | undefined;
  operation: CrossProfileTransferRequest['operation'];
  requestedStrategy: CrossProfileTransferRequest['strategy'];
  resolvedStrategy?: TransferRoute | undefined;
  source: CrossProfileLocation;
  destination: CrossProfileLocation;
  options: CrossProfileTransferOptions;
  status: CrossProfileJobState;
  createdAt: string;
  updatedAt: string;
  startedAt?: string | undefined;
  /** When the user has started the first job in the row, by the clock of the destination: what is written there later stays. */
  begunAt?: string | undefined;
  completedAt?: string | undefined;
  /** Objects, versions and deletions that were copied, skipped or have failed. */
  processedObjects: number;
  copiedObjects: number;
  skippedObjects: number;
  /** Originals that are gone after their copies were verified. */
  deletedObjects: number;
  failedObjects: number;
  transferredBytes: number;
  /** Known only for a job of chosen objects. */
  totalObjects?: number | undefined;
  currentKey?: string | undefined;
  warnings: string[];
  /** Why the job does not go on, or what it waits for. */
  error?: string | undefined;
  managedJobId?: string | undefined;
  /** Parts of unfinished copies are at the destination and cost money. */
  hasUnfinishedUploads?: boolean | undefined;
}

/** An object that did not arrive, or whose original could not be deleted. */
export interface CrossProfileTransferFailure {
  key: string;
  versionId?: string | undefined;
  error: string;
  at: string;
}

/** A job tells of no more failures; it keeps all of them. */
export const MAX_FAILURES_RETAINED = 500;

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
