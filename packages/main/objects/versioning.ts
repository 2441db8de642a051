import { GetBucketVersioningCommand, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { httpStatusOf, isDefiniteRefusal, isMissing } from '../awsErrors.ts';
import { codedError } from '../codedError.ts';
import { messageOf } from '../messageOf.ts';
import { headObject } from './findObject.ts';

/** Whether a bucket keeps what is deleted as an earlier version; taken for no when it does not tell. */
export async function keepsVersions(client: S3Client, bucketName: string): Promise<boolean> {
  try {
    const { Status } = await client.send(new GetBucketVersioningCommand({ Bucket: bucketName }));
    return Status === 'Enabled';
  } catch (error) {
    console.warn(`[Objects] The versioning of ${bucketName} could not be read: ${messageOf(error)}`);
    return false;
  }
}

/** Whether a bucket has kept versions, but adds none at the moment; taken for no where the user may not know. */
export async function isSuspended(client: S3Client, bucketName: string): Promise<boolean> {
  try {
    const { Status } = await client.send(new GetBucketVersioningCommand({ Bucket: bucketName }));
    return Status === 'Suspended';
  } catch (error) {
    if (isDefiniteRefusal(error)) return false;
    throw error;
  }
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
