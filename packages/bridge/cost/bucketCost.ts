import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** What a bucket holds of one storage type, as CloudWatch names it. */
export interface CostLine {
  storageType: string;
  sizeBytes: number;
  /** US dollars for a gigabyte and month. */
  pricePerGB: number;
  /** US dollars in a month. */
  cost: number;
}

/** How old the newest figure of a daily metric is. */
export interface MetricFreshness {
  metricStatus: 'missing' | 'stale' | 'fresh';
  /** ISO text in UTC. */
  metricLatestAt: string | null;
  metricAgeHours: number | null;
}

/** What a bucket's storage costs in a month, by the prices that the program knows. */
export interface BucketCost extends MetricFreshness {
  cost: number;
  sizeBytes: number;
  currency: 'USD';
  region: string;
  /** The most expensive first. */
  breakdown: CostLine[];
  /** ISO text in UTC. */
  estimatedAt: string;
}

export const bucketCostRequests = {
  getBucketCost: request<{ bucketName: string }, Answer<BucketCost>>('getBucketCost', 'reads'),
  /** Where a bucket is. */
  getBucketRegion: request<{ bucketName: string }, Answer<{ region: string }>>('getBucketRegion', 'reads'),
};
