import operations from './data/operations.json' with { type: 'json' };
import prices from './data/prices.json' with { type: 'json' };
import s3Rates from './data/s3Rates.json' with { type: 'json' };
import sources from './data/sources.json' with { type: 'json' };

/** A kind of action that AWS bills or that needs permissions. */
export type OperationKind = keyof typeof operations;

/** What is known of a kind before anything is counted. */
interface BillableOperation {
  title: string;
  summary: string;
  /** The IAM actions that it needs. */
  permissions: readonly string[];
  /** The public page with its prices. */
  sourceUrl: string;
  sourceLabel: string;
  regionPricing: 'regional' | 'global';
  /** Its price cannot be told in a Region without S3 rates. */
  needsRates?: boolean;
  /** Whether buckets of every Region are read. */
  accountWide?: boolean;
  /** What its estimate takes for granted beside what all of them do. */
  assumption?: string;
}

/** All kinds of billable operations. */
export const billableOperationCatalog: ReadonlyMap<OperationKind, BillableOperation> = new Map(
  Object.entries(operations as Record<OperationKind, OperationData>).map(
    ([kind, { source, ...operation }]) => [
      kind as OperationKind,
      { ...operation, sourceUrl: sources[source] },
    ],
  ),
);

type OperationData = Omit<BillableOperation, 'sourceUrl'> & { source: keyof typeof sources };

/** The list prices of S3 Standard in one Region, in USD. */
export interface S3Rates {
  storageGbMonth: number;
  /** For 1,000 requests that write or list. */
  put1000: number;
  /** For 1,000 requests that read. */
  get1000: number;
}

/** The Regions whose prices are known, by their codes in lower case. */
export const regionalS3Rates: ReadonlyMap<string, S3Rates> = new Map(Object.entries(s3Rates));

/** The other list prices, and the day on which all were last compared with AWS's pages. */
export const {
  PRICES_CAPTURED_AT,
  ATHENA_USD_PER_TB,
  CLOUDFRONT_INVALIDATION_USD_PER_PATH,
  LAMBDA_USD_PER_MILLION_REQUESTS,
  LAMBDA_USD_PER_GB_SECOND,
  STORAGE_LENS_ADVANCED_USD_PER_MILLION,
  CLOUDWATCH_METRICS_USD_PER_1000,
} = prices;
