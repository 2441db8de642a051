import type { CodedFailure } from '../failure.ts';

/** An object of a run over many, with the reason why nothing was done to it. */
export interface FailedObject {
  key: string;
  code: string;
  error: string;
}

/** None failed, or some did. The window gets the latter as a failure, whose reply tells of them all the same. */
export type AllOrSome = { success: true } | { success: false };

/** What became of a run over many objects. The failed ones stand in the order in which they did; all others have changed. */
export type BulkOutcome<Failed extends FailedObject = FailedObject> = AllOrSome & {
  successCount: number;
  failed: Failed[];
};

/** The reply to such a run, or why it did not begin. */
export type BulkReply<Outcome = BulkOutcome> = Outcome | CodedFailure;
