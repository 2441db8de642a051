import { type BucketVersioningStatus, GetBucketVersioningCommand, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { httpStatusOf, isDefiniteRefusal, isMissing } from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';
import { messageOf } from '../errors/messageOf.ts';
import { headObject, type ObjectHead } from './findObject.ts';

/** Whether a bucket keeps what is deleted as an earlier version; nothing when it never did, or the user may not know. */
export async function versioningOf(
  client: S3Client,
  bucketName: string,
): Promise<BucketVersioningStatus | undefined> {
  try {
    return (await client.send(new GetBucketVersioningCommand({ Bucket: bucketName }))).Status;
  } catch (error) {
    if (!isDefiniteRefusal(error)) throw error;
    console.warn(`[Objects] The versioning of ${bucketName} could not be read: ${messageOf(error)}`);
    return undefined;
  }
}

/** Whether a bucket has kept versions, but adds none at the moment; taken for no where the user may not know. */
export async function isSuspended(client: S3Client, bucketName: string): Promise<boolean> {
  return (await versioningOf(client, bucketName)) === 'Suspended';
}

/** Whether an object is from a time when its bucket kept versions, so that older ones may lie behind it. */
export function hasOwnVersion({ VersionId }: Pick<ObjectHead, 'VersionId'>): boolean {
  return !!VersionId && VersionId !== 'null';
}

/**
 * For buckets whose versioning is suspended, where whatever is written takes the place of the version "null": fails if there
 * is one.
 */
export async function keepNullVersion(client: S3Client, { bucketName, key }: ObjectAddress): Promise<void> {
  try {
    await headObject(client, bucketName, key, 'null');
  } catch (error) {
    // A deletion can have that name, too, and nothing is lost with it.
    if (isMissing(error) || httpStatusOf(error) === 405) return;
    throw error;
  }
  throw codedError(
    'VersioningSuspended',
    'The bucket keeps no new versions at the moment: this would replace the object\'s version "null" for good. Turn versioning on first.',
  );
}
