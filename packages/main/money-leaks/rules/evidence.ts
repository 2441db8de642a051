import type { LifecycleRule } from '@aws-sdk/client-s3';

/** In place of what could not be read. What needs it finds nothing, rather than something wrong. */
export interface ScanError {
  error: string;
}

export function isScanError(value: unknown): value is ScanError {
  return typeof (value as ScanError | undefined)?.error === 'string';
}

/** What is there of a reading that may be missing or have failed. */
export function readable<Evidence extends object>(
  evidence: Evidence | ScanError | undefined,
): Evidence | undefined {
  return isScanError(evidence) ? undefined : evidence;
}

/** All that a scan knows of a bucket. Times are in milliseconds since 1970. */
export interface BucketLeakInput {
  bucket: string;
  region: string;
  nowMs: number;
  versioning: 'Enabled' | 'Suspended' | 'Disabled' | 'unknown';
  lifecycle: LifecycleEvidence | ScanError;
  /** Who writes logs into this bucket. */
  logSources: LogSource[];
  exposure?: ExposureEvidence | undefined;
  multipart?: MultipartEvidence | ScanError | undefined;
  versions?: VersionEvidence | ScanError | undefined;
  storage?: StorageEvidence | ScanError | undefined;
  requestMetrics?: RequestMetricsEvidence | ScanError | undefined;
  inventory?: InventoryEvidence | undefined;
}

/** Whether a bucket has or has had versions: it then keeps what is deleted or replaced. */
export function keepsVersions({ versioning }: Pick<BucketLeakInput, 'versioning'>): boolean {
  return versioning === 'Enabled' || versioning === 'Suspended';
}

interface LifecycleEvidence {
  rules: LifecycleRule[];
}

export interface LogSource {
  source: 'server-access-logs' | 'cloudtrail' | 'cloudfront';
  /** Who sends the logs, as in "trail main". */
  origin: string;
  /** Empty for the bucket's root. */
  prefix: string;
}

interface ExposureEvidence {
  /** Missing when it could not be read. */
  isPublic: boolean | undefined;
  website: boolean;
  cloudFrontOrigin: boolean;
}

export interface MultipartEvidence {
  /** Without those that this program still writes. */
  uploads: UploadEvidence[];
  /** There are more than were listed. */
  listTruncated: boolean;
  ownedSkipped: number;
}

export interface UploadEvidence {
  key: string;
  initiatedMs: number | undefined;
  /** Missing when its parts were not read: that is not zero. */
  bytes?: number | undefined;
  /** They were to be read, and could not. */
  isUnreadable?: true;
  storageClass?: string | undefined;
  partsTruncated?: boolean | undefined;
}

export interface VersionEvidence {
  versionsScanned: number;
  /** The bucket has more than were listed. */
  truncated: boolean;
  noncurrent: NoncurrentVersion[];
  /** The keys of which nothing is left but a delete marker. */
  expiredDeleteMarkers: { key: string }[];
}

export interface NoncurrentVersion {
  key: string;
  size: number;
  noncurrentSinceMs: number | undefined;
  storageClass?: string | undefined;
}

/** What CloudWatch counts once a day. */
export interface StorageEvidence {
  bytesByType: Record<string, number>;
  latestMetricMs: number | undefined;
  standardBytes30dAgo: number | undefined;
  /** Whole days between that and the newest figure. */
  daysBetween: number | undefined;
}

interface RequestMetricsEvidence {
  configured: boolean;
  filterIds: string[];
  bytesDownloaded30d: number | undefined;
}

export interface ObjectAggregate {
  objectCount: number;
  bytes: number;
}

export interface PricedAggregate extends ObjectAggregate {
  byStorageClass: readonly (ObjectAggregate & { storageClass: string })[];
}

/** What the local index knows of a bucket. */
export interface InventoryEvidence {
  /** The moment that it describes, as ISO text. */
  asOf: string | undefined;
  /** Current objects in STANDARD that are old. */
  standardOlder: ObjectAggregate;
  /** Those of them that other storage classes take for less. */
  standardOlderEligibleForTiering: ObjectAggregate;
  /** Missing when the index knows current versions alone. */
  noncurrentOlder: PricedAggregate | undefined;
  /** Old logs, by the prefix that they are written under. */
  logPrefixOlder: ReadonlyMap<string, OldLogs>;
}

export interface OldLogs extends PricedAggregate {
  /** What of them is in `standardOlderEligibleForTiering` as well. */
  eligibleForTiering: ObjectAggregate;
}

/** CloudFront's invalidations of this calendar month, in UTC. */
export interface InvalidationEvidence {
  monthStartMs: number;
  nowMs: number;
  pathsMonthToDate: number;
  invalidationsCounted: number;
  /** There are more than were read. */
  capped: boolean;
  byDistribution: DistributionInvalidations[];
}

export interface DistributionInvalidations {
  id: string;
  domain: string | undefined;
  paths: number;
  invalidations: number;
}
