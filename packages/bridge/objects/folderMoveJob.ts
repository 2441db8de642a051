import type { RecordedOwner } from '../connections/owner.ts';

/** One move of a folder, with what has become of its objects so far. Belongs to who began it. Times are ISO texts in UTC. */
export interface PrefixMoveJob extends RecordedOwner {
  id: string;
  bucketName: string;
  sourcePrefix: string;
  /** Empty for the bucket's root. */
  destinationPrefix: string;
  estimatedObjects: number;
  estimatedBytes: number;
  estimateExact: boolean;
  status: 'running' | 'paused' | 'interrupted' | 'failed' | 'completed-with-errors' | 'completed';
  counters: PrefixMoveCounters;
  /** What has failed in the current run, newest first, at most `MAX_FAILURES_SHOWN`. */
  failures: PrefixMoveFailure[];
  currentKey?: string | undefined;
  /** Why the job does not go on, or what it waits for. */
  error?: string | undefined;
  /** Its owner has gone to another account: it goes on by itself once they are back. */
  goesOn?: true | undefined;
  createdAt: string;
  updatedAt: string;
  completedAt?: string | undefined;
}

/** An object that was left in its folder, and why. */
export interface PrefixMoveFailure {
  key: string;
  error: string;
  code?: string | undefined;
}

/** A job tells of no more objects that have failed. */
export const MAX_FAILURES_SHOWN = 100;

export interface PrefixMoveCounters {
  /** Objects that were moved, skipped or left in place after a failure. */
  processed: number;
  /** How many of the moved objects were copied by this job. */
  copied: number;
  /** For how many of the moved objects an identical one was there before. */
  alreadyAtDestination: number;
  /** Moved: the copy was verified, and the original is gone. */
  deleted: number;
  skipped: number;
  failed: number;
  bytesMoved: number;
  /** The moved objects by what has shown that the copy is right. */
  verifiedChecksum: number;
  verifiedEtag: number;
  verifiedSize: number;
}

/** Before anything has happened. */
export const nothingCounted: PrefixMoveCounters = {
  processed: 0,
  copied: 0,
  alreadyAtDestination: 0,
  deleted: 0,
  skipped: 0,
  failed: 0,
  bytesMoved: 0,
  verifiedChecksum: 0,
  verifiedEtag: 0,
  verifiedSize: 0,
};
