import {
  DEFAULT_REQUEST_BUDGET,
  MONEY_LEAKS_DEFAULT_MAX_BUCKETS,
} from '@corvane/bridge/money-leaks/scanLimits.ts';

/** What a scan is to look at, with the numbers as they were typed. */
export interface ScanOptions {
  /** The whole account without one. */
  bucket: string | undefined;
  requestBudget: string;
  maxBuckets: string;
}

export function firstOptions(bucket: string | undefined): ScanOptions {
  return {
    bucket,
    requestBudget: String(DEFAULT_REQUEST_BUDGET),
    maxBuckets: String(MONEY_LEAKS_DEFAULT_MAX_BUCKETS),
  };
}

/** How much a scan may ask of AWS. */
export function limitsOf({ bucket, requestBudget, maxBuckets }: ScanOptions) {
  return { requestBudget: Number(requestBudget), maxBuckets: bucket ? 1 : Number(maxBuckets) };
}
