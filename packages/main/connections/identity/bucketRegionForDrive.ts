/*
 * Finds a bucket's Region by asking for its location, and turns to a HEAD request only when that
 * fails. Each error is itself searched for a Region before the search is given up.
 */
import { GetBucketLocationCommand, HeadBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import { getBucketRegionFromError } from '../session/bucketRegion.ts';
import type { S3ClientManager } from '../session/s3ClientManager.ts';

/** Finds the Region of an AWS bucket, for which a mounted drive must sign. */
export async function resolveBucketRegionForDrive(
  clients: Pick<S3ClientManager, 'getClient' | 'getCurrentRegion'>,
  bucket: string,
): Promise<string> {
  const client = clients.getClient(clients.getCurrentRegion() || 'us-east-1');
  try {
    const { LocationConstraint } = await client.send(new GetBucketLocationCommand({ Bucket: bucket }));
    // S3 gives no constraint for us-east-1, and EU is the old name of eu-west-1.
    return (LocationConstraint === 'EU' ? 'eu-west-1' : LocationConstraint) || 'us-east-1';
  } catch (error) {
    // The HEAD is the fresher source and goes first; regionFromHead does not throw its error, so
    // the one caught here is kept for the user.
    const region = (await regionFromHead(client, bucket)) ?? getBucketRegionFromError(error);
    if (!region) throw error;
    return region;
  }
}

/** Also a refused request often names the Region. */
async function regionFromHead(client: S3Client, bucket: string): Promise<string | undefined> {
  try {
    return (await client.send(new HeadBucketCommand({ Bucket: bucket }))).BucketRegion;
  } catch (error) {
    return getBucketRegionFromError(error);
  }
}
