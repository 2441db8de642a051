/*
 * Turns counts of bytes, objects and paths into US dollars per month. Storage is priced by Region
 * and storage class from the cost tables, while downloads and invalidations use the flat rates
 * below. The two estimates for moving objects out of Standard share one price comparison. They
 * differ in the extra cost: monitoring recurs and is deducted, whereas transition requests are
 * paid once and kept apart.
 */
import { getPricePerGB, type StorageType, storageTypeOf } from '../../cost/index.ts';
import type { ObjectAggregate, PricedAggregate } from './evidence.ts';

/**
 * Rates per GB are applied to units of this size throughout.
 */
export const GIB = 1024 ** 3;

export const EGRESS_USD_PER_GB = 0.09;
export const CLOUDFRONT_INVALIDATION_USD_PER_PATH = 0.005;
/** For each account and month. */
export const CLOUDFRONT_FREE_INVALIDATION_PATHS = 1000;
export const INTELLIGENT_TIERING_MONITORING_USD_PER_1000 = 0.0025;
/** Smaller objects stay where they are. */
export const INTELLIGENT_TIERING_MIN_OBJECT_BYTES = 128 * 1024;
export const STANDARD_IA_TRANSITION_USD_PER_1000 = 0.01;

export const PRICE_SOURCE =
  'Bundled public on-demand list prices: S3 storage by Region (s3PricingConstants), S3 internet transfer $0.09/GB (first 10 TB tier), CloudFront invalidations $0.005/path after 1,000 free paths per month, Intelligent-Tiering monitoring $0.0025 per 1,000 objects.';

export function isStandard(storageClass: string | undefined): boolean {
  // A missing class counts as Standard, and case does not matter.
  return (storageClass?.toUpperCase() || 'STANDARD') === 'STANDARD';
}

/**
 * Keeps a missing or broken figure from turning a whole sum into NaN: NaN, infinite and negative
 * values all count as 0.
 */
const atLeastZero = (value: number) => (Number.isFinite(value) ? Math.max(0, value) : 0);

/** What bytes cost in a month, in US dollars as all amounts here. */
export function monthlyStorageUsd(bytes: number, region: string, storageClass?: string): number {
  return (atLeastZero(bytes) / GIB) * getPricePerGB(region, storageTypeOf(storageClass));
}

/** What objects of several storage classes cost in a month. */
export function monthlyAggregateUsd({ byStorageClass }: PricedAggregate, region: string): number {
  return byStorageClass.reduce(
    (sum, { storageClass, bytes }) => sum + monthlyStorageUsd(bytes, region, storageClass),
    0,
  );
}

export function egressMonthlyUsd(bytes: number): number {
  return (atLeastZero(bytes) / GIB) * EGRESS_USD_PER_GB;
}

export function invalidationMonthlyUsd(paths: number): number {
  // Of 1500 paths, 500 are billed, which makes $2.50; up to 1000 cost nothing. The free paths come
  // off at each call, so pass the account's total: adding up separate distributions would deduct
  // them several times.
  return atLeastZero(paths - CLOUDFRONT_FREE_INVALIDATION_PATHS) * CLOUDFRONT_INVALIDATION_USD_PER_PATH;
}

/** What Intelligent-Tiering saves in a month at best: when nothing is read. */
export function intelligentTieringMonthlySavingsUsd(
  { bytes, objectCount }: ObjectAggregate,
  region: string,
): number {
  const saved = savedPerMonth(bytes, region, 'IntelligentTieringIAStorage');
  // Charged for all objects passed in. For 100 GiB in 1000 objects in us-east-1 that is 1.05 -
  // 0.0025 = 1.0475; with many tiny objects the fee outgrows the saving and the result is 0.
  const monitoring = (Math.max(0, objectCount) / 1000) * INTELLIGENT_TIERING_MONITORING_USD_PER_1000;
  return Math.max(0, saved - monitoring);
}

interface TransitionEstimate {
  monthlySavingsUsd: number;
  /** Paid once. */
  transitionRequestCostUsd: number;
  /** After how many months the requests are paid; nothing when they never are. */
  breakEvenMonths: number | undefined;
  warnings: string[];
}

export function standardIaTransitionEstimate(
  { bytes, objectCount }: ObjectAggregate,
  region: string,
): TransitionEstimate {
  const monthlySavingsUsd = Math.max(0, savedPerMonth(bytes, region, 'StandardIAStorage'));
  const transitionRequestCostUsd = (Math.max(0, objectCount) / 1000) * STANDARD_IA_TRANSITION_USD_PER_1000;
  // With the same 100 GiB and 1000 objects, requests cost $0.01 against $1.05 saved a month, so
  // they are paid after about 0.0095 months. Without a saving there is nothing to divide by. The
  // charges in the warning are not part of these figures.
  return {
    monthlySavingsUsd,
    transitionRequestCostUsd,
    breakEvenMonths: monthlySavingsUsd > 0 ? transitionRequestCostUsd / monthlySavingsUsd : undefined,
    warnings: ['Standard-IA bills a 30-day minimum storage duration and a per-GB retrieval fee.'],
  };
}

/**
 * Can be negative where the target costs more than Standard, so both callers cut the result off at
 * 0.
 */
function savedPerMonth(bytes: number, region: string, target: StorageType): number {
  const difference = getPricePerGB(region, 'StandardStorage') - getPricePerGB(region, target);
  return (Math.max(0, bytes) / GIB) * difference;
}
