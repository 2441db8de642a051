import { request } from '../declare.ts';
import type { CodedFailure } from '../failure.ts';
import type { PublicAccessBlock } from '../permissions/publicAccessBlock.ts';

/** How a new bucket is set up. What is missing stays as the server has it, but public access is blocked. */
export interface NewBucketOptions {
  versioningEnabled?: boolean | undefined;
  /** Can only be chosen now, and needs versions. */
  objectLockEnabled?: boolean | undefined;
  defaultEncryption?: { type: 'NONE' | 'SSE-S3' | 'SSE-KMS'; kmsKeyArn?: string | undefined } | undefined;
  /** For all flags that `publicAccessBlock` leaves out. */
  blockPublicAccess?: boolean | undefined;
  publicAccessBlock?: PublicAccessBlock | undefined;
  /** Makes everything in the bucket public. */
  staticWebsiteHosting?:
    | { enabled: boolean; indexDocument?: string | undefined; errorDocument?: string | undefined }
    | undefined;
}

/** One step on the way to a bucket that is set up as asked. */
export interface BucketStage {
  name:
    | 'createBucket'
    | 'versioning'
    | 'encryption'
    | 'publicAccessBlock'
    | 'websiteConfiguration'
    | 'publicReadPolicy'
    | 'sampleWebsite';
  status: 'success' | 'failed' | 'skipped';
  error?: string | undefined;
  code?: string | undefined;
}

export type BucketCreation =
  | {
      success: true;
      bucketCreated: true;
      partial: false;
      stages: BucketStage[];
      /** Where a website can be seen, as far as that is known. */
      websiteUrl?: string | undefined;
    }
  /** `bucketCreated` tells that there is a bucket now, but not as it was asked for. */
  | (CodedFailure & { bucketCreated?: boolean; partial?: boolean; stages?: BucketStage[] });

export const createBucketRequests = {
  /** `region` may be empty on a server that has none. */
  createBucket: request<{ bucketName: string; region: string; s3Options?: NewBucketOptions }, BucketCreation>(
    'createBucket',
    'changes',
  ),
};
