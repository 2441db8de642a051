import type { MoneyLeakFinding, MoneyLeaksTotals } from './findings.ts';

/** From which age and size on something counts, and what fixes propose. */
export interface DetectionOptions {
  standardAgeDays: number;
  transitionTarget: 'INTELLIGENT_TIERING' | 'STANDARD_IA';
  abandonedMultipartDays: number;
  noncurrentDays: number;
  minNoncurrentBytes: number;
  minExpiredDeleteMarkers: number;
  minStandardBytes: number;
  logExpirationDays: number;
  minEgressBytes: number;
}

/** How far a scan came with one bucket. */
export interface MoneyLeaksBucketStatus {
  name: string;
  /** "unknown" until it is known. */
  region: string;
  /** Only a part of a partial one could be read, and nothing of a skipped one. */
  status: 'scanned' | 'partial' | 'skipped' | 'error';
  /** What was left out, and why. */
  notes: string[];
  /** What has told something of the bucket. */
  dataSources: string[];
}

/** How far a scan came with what belongs to the whole account. */
export interface MoneyLeaksAccountCheck {
  name: string;
  status: 'ok' | 'unavailable' | 'skipped';
  detail: string;
}

export type ScannedService = 's3' | 'cloudfront' | 'cloudtrail' | 'cloudwatch';

/** What a scan has found, and what it could not look at. */
export interface MoneyLeaksReport {
  scanId: string;
  /** ISO 8601, in UTC. */
  generatedAt: string;
  profileLabel: string | null;
  scope: 'buckets' | 'account';
  options: DetectionOptions;
  cancelled: boolean;
  budget: {
    requestBudget: number;
    requestsUsed: number;
    byService: Partial<Record<ScannedService, number>>;
    exhausted: boolean;
  };
  buckets: MoneyLeaksBucketStatus[];
  accountChecks: MoneyLeaksAccountCheck[];
  findings: MoneyLeakFinding[];
  totals: MoneyLeaksTotals;
  priceSource: string;
}

/** What S3 has truly cost in the last whole month, for the whole account. */
export interface BilledContext {
  source: 'Cost Explorer';
  /** Days as in 2026-10-01. The last one is not part of the month any more. */
  periodStart: string;
  periodEnd: string;
  /** A currency's code. */
  unit: string;
  s3TotalUsd: number;
  storageUsd: number;
  requestsUsd: number;
  dataTransferUsd: number;
  otherUsd: number;
}
