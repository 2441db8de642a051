import type { LifecycleFix } from '../bucket-settings/lifecycleFixes.ts';

/** What storage can cost money for without being of use, in the order in which reports sum it up. */
export const CATEGORY_LABELS = {
  'incomplete-multipart': 'Incomplete multipart uploads',
  'noncurrent-versions': 'Noncurrent versions without expiration',
  'expired-delete-markers': 'Expired object delete markers',
  'standard-no-transition': 'Old Standard data without a transition rule',
  'log-no-expiration': 'Log buckets without expiration',
  'public-egress': 'Public or website bucket egress',
  'cloudfront-invalidations': 'CloudFront invalidation paths',
};

export type LeakCategory = keyof typeof CATEGORY_LABELS;

export type LeakSeverity = 'high' | 'medium' | 'low' | 'info';

/** Something that adds to the bill for nothing. Amounts are in US dollars a month. */
export interface MoneyLeakFinding {
  /** Its own within a report. */
  id: string;
  category: LeakCategory;
  /** Missing for what belongs to the whole account. */
  bucket?: string | undefined;
  region?: string | undefined;
  title: string;
  summary: string;
  severity: LeakSeverity;
  /** Null where too little is known for a figure: that is not zero. */
  monthlyUsd: number | null;
  /** What of the amount another finding of the report counts as well. */
  sharedUsd?: number | undefined;
  /** The most that it can be, where there is no figure. */
  upperBoundUsd?: number | undefined;
  /** What a fix would save, or what other habits could avoid. */
  amountKind: 'savings' | 'cost-at-risk';
  basis: 'estimate';
  /** Not everything was looked at, so that the true amount is this at least. */
  lowerBound: boolean;
  dataQuality: 'complete' | 'sampled' | 'insufficient';
  /** How the amount was worked out. */
  costBasis: string;
  evidence: string[];
  recommendation: string;
  fix?: LifecycleFix | undefined;
  /** What the button of the fix says. */
  fixLabel?: string | undefined;
}

export interface CategoryTotal {
  count: number;
  monthlyUsd: number;
}

/** What findings add up to. What stands in two of them counts once. */
export interface MoneyLeaksTotals {
  savingsUsd: number;
  costAtRiskUsd: number;
  lowerBound: boolean;
  findingCount: number;
  /** How many have no figure. */
  insufficientCount: number;
  byCategory: Record<LeakCategory, CategoryTotal>;
}
