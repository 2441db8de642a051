/*
 * Builds the row of a new, queued transfer, and pairs each chosen key with the ETag that the user
 * has reviewed at the destination.
 */
import { randomUUID } from 'node:crypto';
import type {
  CrossProfileTransferJob,
  ReviewedDestination,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { destinationKey } from '../destinationKey.ts';
import type { TransferItem } from '../transferItem.ts';
import { nothingCounted } from './countStep.ts';

/** What a job is told to do. */
export type TransferOrder = Pick<
  CrossProfileTransferJob,
  'operation' | 'requestedStrategy' | 'source' | 'destination' | 'options'
>;

export function newJob({
  operation,
  requestedStrategy,
  source,
  destination,
  options,
}: TransferOrder): CrossProfileTransferJob {
  const now = new Date().toISOString();
  return {
    id: `xfer_${randomUUID()}`,
    operation,
    requestedStrategy,
    source,
    destination,
    options,
    status: 'queued',
    createdAt: now,
    updatedAt: now,
    ...nothingCounted,
    warnings: [],
  };
}

/** The chosen objects, with what the user has agreed to replace. */
export function chosenItems(
  job: CrossProfileTransferJob,
  keys: readonly string[],
  reviewed: ReviewedDestination | undefined,
): TransferItem[] {
  // A review of another bucket says nothing about this one, so its ETags are left out. The map is
  // then empty, as it is without a review.
  const etags = new Map(
    reviewed?.bucket === job.destination.bucket ? Object.entries(reviewed.etags) : undefined,
  );
  // The review is looked up by the key at the destination, not at the source. An object it does
  // not list gets an undefined reviewedETag.
  return keys.map((key) => ({ key, reviewedETag: etags.get(destinationKey(job, key)) }));
}
