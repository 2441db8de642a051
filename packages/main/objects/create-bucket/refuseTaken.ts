import { ListBucketsCommand, type S3Client } from '@aws-sdk/client-s3';
import { isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { findBucket, type Taken } from '../../s3/findBucket.ts';

/**
 * Fails when a name is taken. Otherwise a new bucket's settings would replace those of an old one: in its first Region, S3
 * answers whoever makes a bucket that they have as if it were new, and so do other servers.
 */
export async function refuseTaken(client: S3Client, bucketName: string, region: string): Promise<Taken> {
  const taken = await findBucket(client, bucketName);
  const refuse = (reason: string) => {
    throw codedError('BucketAlreadyExists', `A bucket named “${bucketName}” already exists${reason}`);
  };
  if (taken === 'open')
    refuse(', and this profile can already open it. Choose a different name, or open the existing bucket.');
  if (taken !== 'free' && (region === 'us-east-1' || client.config.isCustomEndpoint)) {
    const isOwn = await isInAccount(client, bucketName);
    if (isOwn)
      refuse(" in this account, but this profile isn't allowed to open it. Choose a different name.");
    if (isOwn === undefined && taken === 'closed')
      refuse(", and this profile isn't allowed to open it. Choose a different name.");
  }
  return taken;
}

/** Whether a bucket is in the user's account; nothing for those who may not know. */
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
