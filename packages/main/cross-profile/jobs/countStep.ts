/*
 * Keeps the totals of a transfer job as pure functions: they take counters and return new ones,
 * and the input is not changed. Each kind of outcome adds to its own counter, while
 * `processedObjects` counts what is dealt with in full.
 */
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { TransferStep } from '../transferItem.ts';

export const nothingCounted = {
  processedObjects: 0,
  copiedObjects: 0,
  skippedObjects: 0,
  deletedObjects: 0,
  failedObjects: 0,
  transferredBytes: 0,
} satisfies Partial<CrossProfileTransferJob>;

export type TransferCounters = typeof nothingCounted;

/** The counters after a step. An object that is to move is dealt with only when its original is gone. */
export function countStep(
  counters: TransferCounters,
  { s, z = 0 }: Pick<TransferStep, 's' | 'z'>,
  removesOriginals: boolean,
): TransferCounters {
  const { processedObjects, copiedObjects, skippedObjects, deletedObjects, transferredBytes } = counters;
  if (s === 'skipped')
    return { ...counters, processedObjects: processedObjects + 1, skippedObjects: skippedObjects + 1 };
  if (s === 'removed')
    return { ...counters, processedObjects: processedObjects + 1, deletedObjects: deletedObjects + 1 };
  // Any other step returns the very same object.
  if (s !== 'copied') return counters;
  // Moving an object of 10 bytes takes two steps: 'copied' adds 10 bytes and leaves
  // `processedObjects` alone, then 'removed' raises it by 1.
  return {
    ...counters,
    processedObjects: processedObjects + (removesOriginals ? 0 : 1),
    copiedObjects: copiedObjects + 1,
    transferredBytes: transferredBytes + z,
  };
}

export function countFailure(counters: TransferCounters): TransferCounters {
  const { processedObjects, failedObjects } = counters;
  return { ...counters, processedObjects: processedObjects + 1, failedObjects: failedObjects + 1 };
}
