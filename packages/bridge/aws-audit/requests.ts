import { orEmpty, packed, reply, request } from '../declare.ts';
import type { Failure } from '../failure.ts';

/** Something that was done to a bucket or its settings, as CloudTrail has noted it. Times here are ISO texts. */
export interface CloudTrailEvent {
  id?: string | undefined;
  name?: string | undefined;
  time?: string | undefined;
  username?: string | undefined;
  identityType?: string | undefined;
  sourceIp?: string | undefined;
  userAgent?: string | undefined;
  readOnly?: boolean | undefined;
  errorCode?: string | undefined;
  errorMessage?: string | undefined;
  resources: { name?: string | undefined; type?: string | undefined }[];
}

/** What looks for access from outside in an account or an organization. */
export interface Analyzer {
  arn?: string | undefined;
  name?: string | undefined;
  type?: string | undefined;
  status?: string | undefined;
}

/** Access that an analyzer has found. */
export interface AnalyzerFinding {
  id?: string | undefined;
  analyzerName?: string | undefined;
  analyzerType?: string | undefined;
  resource?: string | undefined;
  resourceType?: string | undefined;
  ownerAccount?: string | undefined;
  status?: string | undefined;
  findingType?: string | undefined;
  createdAt?: string | undefined;
  updatedAt?: string | undefined;
  error?: string | undefined;
}

export interface BucketEvidence {
  /** The newest first. */
  cloudTrailEvents: CloudTrailEvent[];
  /** Those that are active. */
  analyzers: Analyzer[];
  findings: AnalyzerFinding[];
  /** What could not be read, and where there is more. */
  warnings: string[];
  /** What AWS does not tell here at all. */
  limitations: string[];
}

export interface Organization {
  id?: string | undefined;
  arn?: string | undefined;
  managementAccountId?: string | undefined;
  featureSet?: string | undefined;
}

interface LensScope {
  Buckets?: string[] | undefined;
  Regions?: string[] | undefined;
}

/** What a Storage Lens dashboard reports on. One that could not be read has an `error` in place of most of it. */
export interface LensEvidence {
  id: string;
  enabled: boolean;
  arn?: string | undefined;
  homeRegion?: string | undefined;
  organizationArn?: string | undefined;
  organizationWide?: boolean | undefined;
  include?: LensScope | undefined;
  exclude?: LensScope | undefined;
  cloudWatchEnabled?: boolean | undefined;
  error?: string | undefined;
}

export interface OrganizationEvidence {
  accountId: string;
  /** Missing for an account that belongs to none, and where it could not be read. */
  organization?: Organization | undefined;
  organizationError?: string | undefined;
  configurations: LensEvidence[];
}

/** What AWS itself has on record about a bucket and the reports on its account. */
export const awsAuditRequests = {
  awsAuditInspectBucket: request<
    {
      bucketName: string;
      region?: string | undefined;
      /** How far back to look: 30 unless given, and 90 at most. */
      days?: number | undefined;
    },
    ({ success: true } & BucketEvidence) | Failure
  >('awsAudit:inspectBucket', 'reads'),
  awsAuditOrganizationStorageLens: packed(
    'awsAudit:organizationStorageLens',
    'reads',
    orEmpty<{ region?: string | undefined }>,
    reply<({ success: true } & OrganizationEvidence) | Failure>(),
  ),
};
