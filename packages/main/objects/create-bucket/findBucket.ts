import { HeadBucketCommand, ListBucketsCommand, type S3Client } from '@aws-sdk/client-s3';
import { httpStatusOf, isAccessDenied, isDefiniteRefusal } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';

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
    // Such replies have no text. The next request tells what is wrong.
    if (isDefiniteRefusal(error)) return 'unknown';
    throw error;
  }
}

/**
 * Fails when a name is taken. Otherwise a new bucket's settings would replace those of an old one: in its first Region, S3
 * answers whoever makes a bucket that they have as if it were new.
 */
export async function refuseTaken(client: S3Client, bucketName: string, region: string): Promise<Taken> {
  const taken = await findBucket(client, bucketName);
  const refuse = (reason: string) => {
    throw codedError('BucketAlreadyExists', `A bucket named “${bucketName}” already exists${reason}`);
  };
  if (taken === 'open')
    refuse(', and this profile can already open it. Choose a different name, or open the existing bucket.');
  if (taken === 'closed' && region === 'us-east-1' && !client.config.isCustomEndpoint) {
    const isOwn = await isInAccount(client, bucketName);
    if (isOwn)
      refuse(" in this account, but this profile isn't allowed to open it. Choose a different name.");
    if (isOwn === undefined) refuse(", and this profile isn't allowed to open it. Choose a different name.");
  }
  return taken;
}

/** Nothing for those who may not know. */
async function isInAccount(client: S3Client, bucketName: string): Promise<boolean | undefined> {
  try {
    const { Buckets = [] } = await client.send(
      new ListBucketsCommand({ Prefix: bucketName, MaxBuckets: 10 }),
    );
    return Buckets.some(({ Name }) => Name === bucketName);
  } catch (error) {
    if (isAccessDenied(error)) return undefined;
    throw error;
  }
}
