import type { S3Client } from '@aws-sdk/client-s3';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';

/** What a scan reads buckets with. */
export interface BucketReading {
  /** Through the scan's gate. */
  s3: S3Client;
  /** The uploads of a bucket that this program still writes, each as its key, "::" and its id. */
  getOwnedUploads(bucketName: string): Promise<{ has(upload: string): boolean }>;
  options: DetectionOptions;
  /** Looks where buckets send their access logs, too. */
  withLogging: boolean;
}
