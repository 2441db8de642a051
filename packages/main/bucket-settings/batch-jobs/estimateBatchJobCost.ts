/*
 * Adds up the price of a job from three parts: the fee for the job, the fee for its objects and
 * the requests of its operation. The last comes from a table with prices for a single object,
 * whose labels and notes go along into the answer. A part that can't be told is null there.
 */
import type { BatchJobEstimate, BatchOperationType } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { BATCH_OPERATIONS_PRICING as prices } from './batchOperationsPricing.ts';

interface OperationCost {
  /** What the requests of the operation itself are. */
  label: string;
  /** For a single one; missing where it cannot be told. */
  usdPerObject?: number;
  note?: string;
}

/**
 * Has to have an entry for each operation type, or it doesn't compile. Prices per 1000 or per
 * million are brought down to one object: 0.005 / 1000 = 0.000005 for a PUT.
 */
const OPERATION_COST: Record<BatchOperationType, OperationCost> = {
  S3PutObjectTagging: {
    label: 'PutObjectTagging requests (PUT class)',
    usdPerObject: prices.putRequestPer1000Usd / 1000,
  },
  S3DeleteObjectTagging: {
    label: 'DeleteObjectTagging requests (DELETE, free)',
    usdPerObject: prices.deleteRequestPer1000Usd / 1000,
  },
  S3PutObjectCopy: {
    label: 'CopyObject requests (PUT class)',
    usdPerObject: prices.putRequestPer1000Usd / 1000,
    note: 'Copies add storage for the new objects; cross-Region copies add data transfer.',
  },
  S3InitiateRestoreObject: {
    label: 'Restore requests and retrieval',
    note: 'Restore request and per-GB retrieval prices depend on the storage class and tier; they are not included in the total.',
  },
  LambdaInvoke: {
    label: 'Lambda invocations (requests only)',
    usdPerObject: prices.lambdaRequestPerMillionUsd / 1e6,
    note: 'Lambda duration and anything the function does are billed separately.',
  },
};

/** What a job costs that works on so many objects; on null, nobody knows how many. */
export function estimateBatchJobCost(type: BatchOperationType, objects: number | null): BatchJobEstimate {
  const { label, usdPerObject, note } = OPERATION_COST[type];
  // Compares with null and undefined outright, so that a price of 0 stays 0 and doesn't turn into
  // an unknown one.
  const priceOf = (usd: number | undefined) => (objects === null || usd === undefined ? null : objects * usd);
  const jobUsd = prices.perJobUsd;
  const objectsUsd = priceOf(prices.perMillionObjectsUsd / 1e6);
  const operationUsd = priceOf(usdPerObject);
  // A million Lambda calls come to 0.25 + 1 + 0.2 = 1.45. A million restores come to 1.25: their
  // operationUsd is null and adds nothing, as their note says.
  return {
    objects,
    jobUsd,
    objectsUsd,
    operationUsd,
    operationLabel: label,
    totalUsd: objectsUsd === null ? null : jobUsd + objectsUsd + (operationUsd ?? 0),
    notes: [
      ...(note ? [note] : []),
      'US East (N. Virginia) list prices; other Regions differ slightly. Completion reports add S3 storage and PUT requests.',
    ],
    pricesReviewedAt: prices.reviewedAt,
    sourceUrl: prices.sourceUrl,
  };
}
