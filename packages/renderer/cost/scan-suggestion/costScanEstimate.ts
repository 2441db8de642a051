import {
  DEFAULT_REQUEST_BUDGET,
  MONEY_LEAKS_DEFAULT_MAX_BUCKETS,
  MONEY_LEAKS_MAX_METRIC_PAGES,
  MONEY_LEAKS_MAX_METRICS_PER_BUCKET,
} from '@corvane/bridge/money-leaks/scanLimits.ts';
import type { BillableOperationUsage } from '../estimator/estimate.ts';
import { estimateBillableOperation } from '../estimator/estimateBillableOperation.ts';
import { finiteNonNegative } from '../estimator/numbers.ts';
import { formatUsdCeiling } from '../formatUsd.ts';

/** What a scan of so many buckets uses at most. */
export function costScanUsage(requests: number, buckets: number) {
  return {
    requestCount: requests,
    cloudWatchMetrics: Math.max(0, buckets) * MONEY_LEAKS_MAX_METRICS_PER_BUCKET,
    cloudWatchMetricPages: MONEY_LEAKS_MAX_METRIC_PAGES,
  } satisfies BillableOperationUsage;
}

interface CostScanEstimate {
  requests: number;
  metrics: number;
  /** The most that it can cost, when that is known. */
  maximumUsd: number | undefined;
}

/** Estimates a scan, unless given with the default limits. It is the same in every Region, as the highest rates count. */
export function estimateCostScan(
  requests = DEFAULT_REQUEST_BUDGET,
  buckets = MONEY_LEAKS_DEFAULT_MAX_BUCKETS,
): CostScanEstimate {
  const usage = costScanUsage(requests, buckets);
  const { totalMaximumUsd } = estimateBillableOperation({ operation: 's3-cost-scan', usage });
  return {
    requests: usage.requestCount,
    metrics: usage.cloudWatchMetrics,
    maximumUsd: finiteNonNegative(totalMaximumUsd),
  };
}

/** Says what a scan uses and costs, as in "≈ 2,000 requests and 3,400 CloudWatch metrics, up to $0.09". */
export function costScanEstimateText({ requests, metrics, maximumUsd }: CostScanEstimate): string {
  const used = `≈ ${requests.toLocaleString()} requests`;
  const read = metrics > 0 ? ` and ${metrics.toLocaleString()} CloudWatch metrics` : '';
  return `${used}${read}, ${priceText(maximumUsd)}`;
}

function priceText(maximumUsd: number | undefined): string {
  if (maximumUsd === undefined) return 'cost shown in the review';
  if (maximumUsd === 0) return '$0.00';
  return maximumUsd < 0.01 ? 'under $0.01' : `up to ${formatUsdCeiling(maximumUsd)}`;
}
