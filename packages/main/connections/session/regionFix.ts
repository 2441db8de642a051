import type { S3Client } from '@aws-sdk/client-s3';
import { getBucketRegionFromError } from './bucketRegion.ts';

type Operation<Result> = (client: S3Client) => Promise<Result>;

/** A session that can follow a bucket into its Region. */
export interface MovableSession {
  client: S3Client;
  region: string | null;
  /** Whether a failure may still move it. */
  canMove(): boolean;
  /** Makes the Region the session's own and answers its client there. */
  moveTo(region: string): S3Client;
}

/** Runs an operation, and once more after moving the session when the error names another Region. */
export async function runWithRegionFix<Result>(
  { client, region, canMove, moveTo }: MovableSession,
  operation: Operation<Result>,
): Promise<Result> {
  try {
    return await operation(client);
  } catch (error) {
    const target = canMove() ? getBucketRegionFromError(error) : undefined;
    if (!target || target.toLowerCase() === region?.toLowerCase()) throw error;
    console.log(
      `[S3ClientManager] PermanentRedirect detected. Current: ${region}, Target: ${target}. Retrying.`,
    );
    return await retryIn(target, moveTo(target), operation);
  }
}

async function retryIn<Result>(
  region: string,
  client: S3Client,
  operation: Operation<Result>,
): Promise<Result> {
  try {
    return await operation(client);
  } catch (error) {
    // Not the error itself: S3 may have put into it what was signed, a session token included.
    console.error(`[S3ClientManager] Retry failed for region ${region}:`, String(error));
    throw error;
  }
}
