import { ask, packed, request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** Whether Cost Explorer can be asked, and why not. */
export interface CostExplorerStatus {
  success: true;
  enabled: boolean;
  reason: 'ok' | 'credentials-missing' | 'access-denied' | 'service-not-enabled' | 'unsupported' | 'unknown';
  detail?: string | undefined;
}

export interface UsageCost {
  usageType: string;
  amount: number;
  unit: string;
}

/** What was billed in a month, or on a day. */
export interface CostPoint {
  /** The end is the first day after it. */
  period: { start: string; end: string };
  total: number;
  /** The currency. */
  unit: string;
  /** The most expensive first. */
  byUsageType: UsageCost[];
}

export interface BilledCosts {
  months: CostPoint[];
  grandTotal: number;
  unit: string;
}

export interface TrendOptions {
  /** How many, this one included; 6 unless given. */
  months?: number | undefined;
  /** Anything but DAILY is by months. */
  granularity?: 'DAILY' | 'MONTHLY' | undefined;
}

/** The group `costExplorer`: what AWS has billed. Each question costs a cent. */
export const costExplorerRequests = {
  getStatus: ask<CostExplorerStatus>('costExplorer:getStatus', 'reads'),
  getBucketActualCost: request<
    {
      bucketName: string;
      /** The tag whose value is the bucket's name. */
      tagKey: string;
      months?: number | undefined;
    },
    Answer<BilledCosts & { scope: 'bucket-tag-filter'; tagKey: string; bucketName: string; hasData: boolean }>
  >('costExplorer:getBucketActualCost', 'reads'),
  getS3MonthlyTrend: packed<
    [options?: TrendOptions | null],
    TrendOptions,
    Answer<BilledCosts & { scope: 'account-s3' }>
  >('costExplorer:getS3MonthlyTrend', 'reads', (options) => options ?? {}),
  listActiveCostAllocationTags: ask<
    Answer<{
      activeTags: string[];
      hasNameTag: boolean;
      /** Some that could be activated, where none is active. */
      inactiveTags?: string[] | undefined;
    }>
  >('costExplorer:listActiveCostAllocationTags', 'reads'),
};
