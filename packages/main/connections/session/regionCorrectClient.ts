import { HeadBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import { getBucketRegionFromError } from './bucketRegion.ts';
import type { S3ClientManager } from './s3ClientManager.ts';

/** Runs an operation in the session's Region, or in the bucket's when that is another one. */
export type RegionFixRunner = S3ClientManager['executeWithRegionFix'];

/** The client of the Region that a bucket lives in, for what S3 itself cannot correct, such as a signed link. */
export function regionCorrectClient(run: RegionFixRunner, bucketName: string): Promise<S3Client> {
  return run(async (client) => {
    // Servers other than AWS have one Region.
    if (client.config.isCustomEndpoint) return client;
    try {
      await client.send(new HeadBucketCommand({ Bucket: bucketName }));
    } catch (error) {
      const region = getBucketRegionFromError(error)?.toLowerCase();
      if (region && region !== (await client.config.region()).toLowerCase()) throw error;
    }
    return client;
  });
}
