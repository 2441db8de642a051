import { GetBucketVersioningCommand, type S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { httpStatusOf, isDefiniteRefusal, isMissing } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { copyVersion, headObject } from '../../objects/index.ts';

/** Makes a copy of a version the newest one, unless another version would be lost by it. */
export async function restoreVersion(
  client: () => S3Client,
  address: VersionAddress,
): Promise<{ warning?: string }> {
  if (await replacesVersion(client, address)) {
    throw codedError(
      'VersioningSuspended',
      'The bucket keeps no new versions at the moment: the restored one would replace the object\'s version "null" for good. Turn versioning on first.',
    );
  }
  const { lacks } = await copyVersion(client(), address);
  return lacks ? { warning: `The version was restored without ${lacks}.` } : {};
}

/** While versioning is suspended, whatever is written takes the place of the version "null". */
async function replacesVersion(
  client: () => S3Client,
  { bucketName, key, versionId }: VersionAddress,
): Promise<boolean> {
  if (versionId === 'null' || !(await isSuspended(client(), bucketName))) return false;
  try {
    await headObject(client(), bucketName, key, 'null');
    return true;
  } catch (error) {
    // A deletion can have that name, too, and nothing is lost with it.
    if (isMissing(error) || httpStatusOf(error) === 405) return false;
    throw error;
  }
}

/** Taken for no where the user may not know. */
async function isSuspended(client: S3Client, bucketName: string): Promise<boolean> {
  try {
    const { Status } = await client.send(new GetBucketVersioningCommand({ Bucket: bucketName }));
    return Status === 'Suspended';
  } catch (error) {
    if (isDefiniteRefusal(error)) return false;
    throw error;
  }
}
