export type Severity = 'high' | 'medium' | 'low';

/** Something that a scan has found. What is secret about it is never kept. */
export interface PiiFinding {
  id: string;
  runId: string;
  bucket: string;
  /** Empty for what is about the bucket itself. */
  key: string;
  versionId: string;
  severity: Severity;
  category: string;
  /** What has found it, for the user. */
  detector: string;
  evidence?: string | undefined;
  /** In bytes from the start of the object. */
  bytePosition?: number | undefined;
  sizeBytes?: number | undefined;
  /** In milliseconds since 1970, as all times here. */
  lastModified?: number | undefined;
  status: FindingStatus;
  createdAt: number;
}

export type FindingStatus = 'open' | 'dismissed' | 'remediated';

export interface FindingQuery {
  runId: string;
  severity?: Severity | undefined;
  category?: string | undefined;
  /** Any unless given. */
  statusFilter?: FindingStatus | 'all' | undefined;
  /** 200 unless given, and 1,000 at most. */
  limit?: number | undefined;
  offset?: number | undefined;
}

export interface FindingPage {
  /** How many there are on all pages together. */
  totalMatched: number;
  rows: PiiFinding[];
}

/** Of what is still open. */
export interface FindingCounts extends Record<Severity, number> {
  total: number;
  /** The most frequent first. */
  byCategory: { category: string; count: number }[];
}

/** What has become of a bucket's public access between two scans. */
export interface PublicRunComparison {
  newlyPublic: number;
  resolvedPublic: number;
  /** The first 25 keys that are newly public. What is about the bucket begins with "[bucket]". */
  sampleKeys: string[];
}

/** Each of these has a fix. */
export const PUBLIC_FINDING_CATEGORIES = [
  'public_bucket_acl',
  'public_bucket_policy',
  'bpa_disabled',
  'public_object_acl',
] as const;
