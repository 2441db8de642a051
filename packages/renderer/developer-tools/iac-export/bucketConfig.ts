import type { DefaultEncryption } from '@corvane/bridge/bucket-settings/encryption.ts';
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { NotificationConfiguration } from '@corvane/bridge/bucket-settings/notifications.ts';
import type { ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import type { VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import type { BucketWebsite } from '@corvane/bridge/bucket-settings/website.ts';
import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';

/** How a bucket is set up, as far as that was read. What is missing is not written into any text. */
export interface IacBucketConfig {
  bucketName: string;
  region: string;
  versioning?: Pick<VersioningStatus, 'status'> | undefined;
  lifecycleRules?: readonly LifecycleRule[] | undefined;
  /** From which size on objects are moved, where a rule does not say it. */
  smallestObjects?: string | undefined;
  corsRules?: readonly CorsRule[] | undefined;
  /** The policy's text. */
  policy?: string | undefined;
  publicAccessBlock?:
    | {
        blockPublicAcls: boolean;
        blockPublicPolicy: boolean;
        ignorePublicAcls: boolean;
        restrictPublicBuckets: boolean;
      }
    | undefined;
  websiteConfig?: BucketWebsite['config'] | undefined;
  notifications?: NotificationConfiguration | undefined;
  replication?: { role?: string | undefined; rules: readonly ReplicationRule[] } | undefined;
  encryption?: DefaultEncryption | undefined;
  /** What could not be read, each with the reason. */
  unreadSettings?: readonly string[] | undefined;
}

/** Whether S3 encrypts with a key of KMS. */
export function isKmsAlgorithm(algorithm: string): boolean {
  return algorithm === 'aws:kms' || algorithm === 'aws:kms:dsse';
}

/** The key of KMS that the bucket names; without one, AWS has its own. */
export function kmsKeyOf({ algorithm, kmsKeyId = '' }: DefaultEncryption): string | undefined {
  return isKmsAlgorithm(algorithm) ? kmsKeyId.trim() || undefined : undefined;
}

/** Stands for the role that copies objects, where a server has not told it. */
export const unknownRole = 'arn:aws:iam::ACCOUNT:role/REPLICATION_ROLE';

/** Which objects a lifecycle rule is for. All of it must hold. */
export function conditionsOf({ filter = {}, prefix }: LifecycleRule) {
  const { and } = filter;
  return {
    prefix: and?.prefix ?? filter.prefix ?? prefix,
    tags: and?.tags ?? (filter.tag ? [filter.tag] : []),
    objectSizeGreaterThan: and?.objectSizeGreaterThan ?? filter.objectSizeGreaterThan,
    objectSizeLessThan: and?.objectSizeLessThan ?? filter.objectSizeLessThan,
  };
}
