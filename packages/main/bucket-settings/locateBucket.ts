import type { S3ClientManager } from '../connections/index.ts';
import { extractAwsErrorCode, isMissing } from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';
import { messageOf } from '../errors/messageOf.ts';

/** Where a bucket is. Where AWS does not tell that, it also gives no reason: this does. */
export async function locateBucket(
  clients: Pick<S3ClientManager, 'locateBucket'>,
  bucketName: string,
): Promise<string> {
  try {
    return await clients.locateBucket(bucketName);
  } catch (error) {
    if (messageOf(error)) throw error;
    const reason = isMissing(error)
      ? 'There is no bucket of this name.'
      : 'AWS did not tell in which Region the bucket is.';
    throw codedError(extractAwsErrorCode(error), reason);
  }
}
