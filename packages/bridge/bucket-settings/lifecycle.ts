import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { SettingFilter } from './settingFilter.ts';

/** In bytes, which objects are above or below. */
interface ObjectSizes {
  objectSizeGreaterThan?: number | undefined;
  objectSizeLessThan?: number | undefined;
}

/** What of a bucket's objects a rule is for. Several conditions at once stand in `and`. */
export type LifecycleFilter = SettingFilter & ObjectSizes & { and?: ObjectSizes | undefined };

/** What happens to objects as they grow old. Dates are ISO texts in UTC. */
export interface LifecycleRule {
  id?: string | undefined;
  status?: 'Enabled' | 'Disabled' | undefined;
  /** In place of a filter, as old rules have it. */
  prefix?: string | undefined;
  filter?: LifecycleFilter | undefined;
  transitions?:
    | { days?: number | undefined; date?: string | undefined; storageClass?: string | undefined }[]
    | undefined;
  noncurrentVersionTransitions?:
    | {
        noncurrentDays?: number | undefined;
        storageClass?: string | undefined;
        newerNoncurrentVersions?: number | undefined;
      }[]
    | undefined;
  expiration?:
    | {
        days?: number | undefined;
        date?: string | undefined;
        expiredObjectDeleteMarker?: boolean | undefined;
      }
    | undefined;
  noncurrentVersionExpiration?:
    | { noncurrentDays?: number | undefined; newerNoncurrentVersions?: number | undefined }
    | undefined;
  abortIncompleteMultipartUpload?: { daysAfterInitiation?: number | undefined } | undefined;
}

/** AWS allows no more in a bucket. */
export const MAX_LIFECYCLE_RULES = 1000;

/** What one action of a rule would do to the objects that a bucket has. Amounts are US dollars, those of storage a month. */
export interface LifecycleCostAction {
  ruleId: string;
  action: 'transition' | 'noncurrent-transition' | 'expiration' | 'noncurrent-expiration' | 'abort-multipart';
  afterDays: number;
  targetStorageClass?: string | undefined;
  objectCount?: number | undefined;
  sourceBytes?: number | undefined;
  /** Once. */
  transitionRequestCostUsd?: number | undefined;
  monthlyStorageBeforeUsd?: number | undefined;
  monthlyStorageAfterUsd?: number | undefined;
  /** Below 0 where storage costs more afterwards. */
  monthlySavingsUsd?: number | undefined;
  /** After how many months a transition has paid for itself; `null` for never. */
  breakEvenMonths?: number | null | undefined;
  minimumStorageDurationDays?: number | undefined;
  maximumEarlyDeletionExposureUsd?: number | undefined;
  warnings: string[];
}

/** What a list of rules would cost and save. */
export interface LifecycleCostPlan {
  /** "unavailable" while the bucket has no local index. */
  source: 'inventory' | 'unavailable';
  /** ISO text in UTC. */
  inventoryAsOf?: string | undefined;
  indexedObjects?: number | undefined;
  indexedBytes?: number | undefined;
  /** Whether the counts are exact, and no upper bound. */
  complete: boolean;
  actions: LifecycleCostAction[];
  warnings: string[];
  /** The day of the prices. */
  priceCapturedAt: string;
}

/**
 * A change names the rules that it began with, as `seen`. Where the bucket has others by now, nothing is changed, and the
 * answer has the code "SettingsChanged". A compatible server that does not keep the new rules as they are gets the earlier
 * ones again: "VerificationFailed".
 */
export const lifecycleRequests = {
  getBucketLifecycleConfiguration: request<
    { bucketName: string },
    Answer<{
      rules: LifecycleRule[];
      /** From which size on objects are moved, where a rule does not say it, by the name that S3 gives it. */
      smallestObjects?: string | undefined;
      /** The name of something in the rules that this program does not know. */
      unknownPart?: string | undefined;
    }>
  >('getBucketLifecycleConfiguration', 'reads'),
  previewLifecycleCost: request<
    { bucketName: string; rules: readonly LifecycleRule[] },
    Answer<{ plan: LifecycleCostPlan }>
  >('previewLifecycleCost', 'reads'),
  putBucketLifecycleConfiguration: request<
    { bucketName: string; seen: readonly LifecycleRule[]; rules: readonly LifecycleRule[] },
    Answer
  >('putBucketLifecycleConfiguration', 'changes'),
  deleteBucketLifecycle: request<{ bucketName: string; seen: readonly LifecycleRule[] }, Answer>(
    'deleteBucketLifecycle',
    'changes',
  ),
};
