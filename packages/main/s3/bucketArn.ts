import type { S3ClientManager } from '../connections/index.ts';
import { partitionOf } from './partitionOf.ts';

/** The ARN of a bucket that somebody has named; an ARN stays as it is. */
export function toBucketArn(bucket: string, partition: string): string {
  const name = bucket.trim();
  return name.startsWith('arn:') ? name : `arn:${partition}:s3:::${name}`;
}

/**
 * The part of AWS that a bucket is in. Ask S3 something about the bucket first, as its Region is known from the answer.
 * Servers other than AWS write ARNs as AWS does in most Regions.
 */
export function partitionOfBucket(
  clients: Pick<S3ClientManager, 'getEndpointConfig' | 'regionOf'>,
  bucketName: string,
): string {
  return clients.getEndpointConfig() ? 'aws' : partitionOf(clients.regionOf(bucketName));
}
