import type { S3Client } from '@aws-sdk/client-s3';
import { listBucketNames } from '../connections/index.ts';
import { httpStatusOf } from '../errors/awsErrors.ts';

/** Lists the buckets for an identity that may have no right to: it can still work in those it knows. */
export async function listAllowedBuckets(client: S3Client): Promise<string[]> {
  try {
    return await listBucketNames(client);
  } catch (error) {
    if (httpStatusOf(error) === 403) return [];
    throw error;
  }
}
