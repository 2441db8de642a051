import type { S3Client } from '@aws-sdk/client-s3';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import type { OwnedUploads } from '../../s3/half-uploads/ownedUploads.ts';

/** What a scan reads buckets with. */
export interface BucketReading {
  /** Through the scan's gate. */
  s3: S3Client;
  /** The uploads of a bucket that this program still writes. */
  getOwnedUploads(bucketName: string): Promise<OwnedUploads>;
  options: DetectionOptions;
  /** Looks where buckets send their access logs, too. */
  withLogging: boolean;
}
