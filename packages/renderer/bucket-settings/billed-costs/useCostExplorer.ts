import type { TrendOptions } from '@corvane/bridge/cost/costExplorer.ts';
import { type ReadOptions, useRead } from '../../requests/index.ts';

const hour = 3_600_000;

/** Each question costs a cent: it is asked once in a while, for all buckets together, and never by itself again. */
const paid = (hours: number) => ({
  isGlobal: true,
  retries: 0,
  staleTime: hours * hour,
  gcTime: hours * hour,
  refetchOnWindowFocus: false,
  refetchOnReconnect: false,
});

/** Whether this account can be asked for what it has paid. */
export function useCostExplorerStatus() {
  return useRead({
    ...paid(24),
    key: ['cost-explorer', 'status'],
    request: () => api.costExplorer.getStatus(),
    reason: 'Could not check Cost Explorer access',
  });
}

/** What the account has paid for S3. */
export function useS3CostTrend({ months = 6, granularity = 'MONTHLY' }: TrendOptions) {
  return useRead({
    ...paid(6),
    key: ['cost-explorer', 's3-trend', months, granularity],
    request: () => api.costExplorer.getS3MonthlyTrend({ months, granularity }),
    reason: 'Failed to fetch S3 trend',
  });
}

interface BucketCosts {
  bucketName: string;
  /** The tag whose value is the bucket's name. */
  tagKey: string;
  months: number;
}

/** What it has paid for one bucket. */
export function useBucketActualCost(costs: BucketCosts, { enabled = true }: ReadOptions = {}) {
  return useRead({
    ...paid(6),
    key: ['cost-explorer', 'bucket-actual', costs.bucketName, costs.tagKey, costs.months],
    request: () => api.costExplorer.getBucketActualCost(costs),
    reason: 'Failed to fetch bucket cost',
    enabled: enabled && costs.tagKey !== '',
  });
}

/** The tags by which AWS splits the account's bill. */
export function useActiveCostAllocationTags() {
  return useRead({
    ...paid(24),
    key: ['cost-explorer', 'active-tags'],
    request: () => api.costExplorer.listActiveCostAllocationTags(),
    reason: 'Failed to list active tags',
  });
}
