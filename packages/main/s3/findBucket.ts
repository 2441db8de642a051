import { HeadBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import { httpStatusOf, isDefiniteRefusal } from '../errors/awsErrors.ts';

/** Whether a name is taken, as far as who asks may know: by a bucket that they can open, by one that they cannot, or not. */
export type Taken = 'open' | 'closed' | 'free' | 'unknown';

/** Looks for a bucket in all Regions. Fails when there is no answer. */
export async function findBucket(client: S3Client, bucketName: string): Promise<Taken> {
  try {
    await client.send(new HeadBucketCommand({ Bucket: bucketName }));
    return 'open';
  } catch (error) {
    const status = httpStatusOf(error);
    if (status === 403) return 'closed';
    if (status === 404) return 'free';
    // Replies to HeadBucket have no text. The next request tells what is wrong.
    if (isDefiniteRefusal(error)) return 'unknown';
    throw error;
  }
}
