import type { CloudFrontClient } from '@aws-sdk/client-cloudfront';
import type { CloudTrailClient } from '@aws-sdk/client-cloudtrail';
import type { LifecycleIndex } from '../../bucket-settings/index.ts';
import type { GetServiceClient, S3ClientManager, SignedIn } from '../../connections/index.ts';
import type { BucketReading } from '../evidence/bucketReading.ts';

/** What a scan needs of the program. */
export interface MoneyLeaksDeps extends SignedIn {
  clients: S3ClientManager;
  getCloudFront: GetServiceClient<CloudFrontClient>;
  getCloudTrail: GetServiceClient<CloudTrailClient>;
  getOwnedUploads: BucketReading['getOwnedUploads'];
  /** Nothing for a bucket that is not in the local index. */
  findLifecycleIndex(bucketName: string): LifecycleIndex | undefined;
}
