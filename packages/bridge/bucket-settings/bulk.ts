import { event } from '../declare.ts';
import type { CodedFailure } from '../failure.ts';

/** Objects of one bucket, by their keys. */
export interface ObjectKeys {
  bucketName: string;
  keys: string[];
}

/** A run over many objects that tells how far it is. */
export interface CountedRun {
  /** What its progress is known by; without it the run tells nothing. */
  runId?: string | undefined;
}

export const bulkEvents = {
  /** How many objects a run has dealt with, whatever became of them. */
  onBulkProgress: event<{ runId: string; done: number }>('bulk:progress'),
};

/** An object of a run over many, with the reason why nothing was done to it. */
export interface FailedObject {
  key: string;
  code: string;
  error: string;
}

/**
 * What became of a run over many objects. `success` says that none failed, and the window has an answer either way. The
 * failed ones stand in the order in which they did; all others have changed.
 */
export interface BulkOutcome<Failed extends FailedObject = FailedObject> {
  success: boolean;
  successCount: number;
  failed: Failed[];
}

/** The reply to such a run, or why it did not begin. */
export type BulkReply<Outcome = BulkOutcome> = Outcome | CodedFailure;
