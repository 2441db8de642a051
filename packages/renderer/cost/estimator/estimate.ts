import type { OperationKind, S3Rates } from '../priceList.ts';

/** What an action will use, as far as it is known. Numbers below 0 or not finite count as unknown. */
export interface BillableOperationUsage {
  objectCount?: number | undefined;
  requestCount?: number | undefined;
  bytes?: number | undefined;
  queryBytes?: number | undefined;
  invalidationPaths?: number | undefined;
  lambdaInvocations?: number | undefined;
  lambdaMemoryMb?: number | undefined;
  lambdaDurationMs?: number | undefined;
  /** The Regions of the buckets that are read, when they are known. */
  scanRegions?: readonly string[] | undefined;
  cloudWatchMetrics?: number | undefined;
  cloudWatchMetricPages?: number | undefined;
  textCharacters?: number | undefined;
  /** Whether the costs come again every month. */
  recurringMonthly?: boolean | undefined;
  retrievalTier?: string | undefined;
  storageClass?: string | undefined;
}

/** An action whose costs and permissions are to be reviewed. */
export interface BillableOperationRequest {
  operation: OperationKind;
  /** Without one, the Region that the window shows counts. */
  region?: string | undefined;
  /** What it touches, as in "s3://bucket/key". */
  resource?: string | undefined;
  usage?: BillableOperationUsage | undefined;
  /** Stand in place of the kind's own IAM actions. */
  permissions?: readonly string[] | undefined;
  /** Sentences about the scope of this very action. */
  details?: readonly string[] | undefined;
  /** Something is lost, and nothing else asks before: then this does, also where nothing is billed. */
  isOnlyQuestion?: true;
  /** Another saved account takes part, which may be one that AWS bills. */
  involvesOtherAccount?: true;
}

/** One line of an estimate. Without amounts, the cost depends on what cannot be known before. */
export interface BillableCostLine {
  label: string;
  amountUsd?: number;
  maximumUsd?: number;
  cadence: 'one-time' | 'monthly' | 'usage-dependent';
  explanation: string;
}

export interface BillableOperationEstimate {
  title: string;
  summary: string;
  /** A Region's code, or words where there is none. */
  region: string;
  regionPricing: 'regional' | 'global' | 'unavailable';
  permissions: readonly string[];
  costs: BillableCostLine[];
  /** Only for scans that have a hard limit. */
  totalMaximumUsd?: number;
  assumptions: string[];
  sourceUrl: string;
  sourceLabel: string;
  priceCapturedAt: string;
}

/** What the cost lines are made from. */
export interface Priced {
  usage: BillableOperationUsage;
  /** In lower case; empty when there is none. */
  region: string;
  rates: S3Rates | undefined;
}

/** Makes the cost lines of some kinds of operations. */
export type CostRules = Partial<Record<OperationKind, (priced: Priced) => BillableCostLine[]>>;

/** A line whose cost cannot be told before. */
export function usageDependent(label: string, explanation: string): BillableCostLine {
  return { label, cadence: 'usage-dependent', explanation };
}

/** For texts about a Region without rates. */
export function nameOf(region: string): string {
  return region || 'the selected region';
}
