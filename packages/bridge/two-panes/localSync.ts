import { event, request } from '../declare.ts';
import type { Answer, Failure } from '../failure.ts';

/** A local folder and a place in a bucket. */
export interface FolderPair {
  localPath: string;
  bucket: string;
  prefix?: string | undefined;
  /** Whether the folder is the source. Otherwise the bucket is, and the folder the target. */
  localIsSource: boolean;
  /** How many of each side are looked at; 10,000 unless given. */
  maxObjects?: number | undefined;
  /** Compares the content itself, which downloads all objects. */
  verifyChecksums?: boolean | undefined;
  /** How much may be downloaded for that. */
  maxChecksumBytes?: number | undefined;
}

/** A file or an object as the comparison has found it. */
export interface SyncItem {
  /** Below the folder or the prefix, in the form by which both sides are compared. */
  relativePath: string;
  /** What the file or object is really called: the path below the folder, with "/", or the whole key. */
  realName: string;
  /** In bytes. */
  size: number;
  /** ISO 8601; of an object when it was uploaded. */
  modifiedAt?: string | undefined;
  /** The ETag of an object, with its quotes. */
  eTag?: string | undefined;
  /** Base64; only where the content was compared. */
  checksumSha256?: string | undefined;
  /** Of the content, in hexadecimal digits; only where it is known for sure. */
  md5?: string | undefined;
  /** When the content of an object was last changed on the computer that it came from. */
  contentModifiedAt?: string | undefined;
}

export type SyncStatus =
  'match' | 'different' | 'source-only' | 'target-only' | 'source-newer' | 'target-newer';

export interface SyncRow {
  relativePath: string;
  status: SyncStatus;
  checksum: 'verified' | 'different' | 'metadata-only' | 'unavailable';
  source?: SyncItem | undefined;
  target?: SyncItem | undefined;
}

/** "update" only brings new and newer files across; "mirror" makes the target equal to the source. */
export type SyncMode = 'update' | 'mirror';

export interface SyncAction {
  type: 'copy' | 'delete' | 'skip';
  relativePath: string;
  /** For the user. */
  reason: string;
  /** In bytes. */
  size: number;
}

export interface SyncPlan {
  actions: SyncAction[];
  counts: Partial<Record<SyncAction['type'], number>>;
}

export interface FolderComparison {
  /** For 15 minutes, one of the two plans can be run by this id, once. */
  planId: string;
  /** ISO 8601. */
  expiresAt: string;
  rows: SyncRow[];
  /** Both sides were looked at completely. */
  safeToApply: boolean;
  local: { count: number; truncated: boolean; skippedSymlinks: number; bytes: number };
  remote: { count: number; truncated: boolean; pages: number; region: string; bytes: number };
  update: SyncPlan;
  mirror: SyncPlan;
  checksumsVerified: boolean;
}

export interface SyncOutcome {
  copied: number;
  deleted: number;
  skipped: number;
  failed: number;
  failures: { relativePath: string; error: string }[];
}

/** How far a sync is. */
export interface SyncProgress {
  planId: string;
  /** Copies and deletions. */
  done: number;
  total: number;
  /** Of the copies. */
  transferredBytes?: number | undefined;
  totalBytes?: number | undefined;
}

/** Compares a local folder with a place in a bucket, and runs what the user has reviewed. */
export const localSyncRequests = {
  tier4CompareLocalS3: request<FolderPair, Answer<FolderComparison>>('tier4:compareLocalS3', 'reads'),
  tier4ExecuteLocalS3Sync: request<
    { planId: string; mode: SyncMode; confirm: boolean },
    ({ success: true } & SyncOutcome) | (Failure & Partial<SyncOutcome>)
  >('tier4:executeLocalS3Sync', 'changes'),
  /** Ends a sync. What it has done stays; what is under way is broken off, and changes nothing. */
  tier4StopLocalS3Sync: request<{ planId: string }, Answer>('tier4:stopLocalS3Sync', 'stops'),
};

export const localSyncEvents = {
  onLocalS3SyncProgress: event<SyncProgress>('localS3SyncProgress'),
};
