import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress, versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import { isAccessDenied, isFailedCondition } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { copyVersion } from '../../s3/copying/copyVersion.ts';
import { findObject } from '../../s3/findObject.ts';
import { isSuspended, keepNullVersion } from '../../s3/versioning.ts';
import { conditionToReplace, type WriteCondition } from '../../s3/writeOnCondition.ts';

/**
 * Makes a copy of a version the newest one, unless another version would be lost by it and the user does not know that. What somebody
 * writes meanwhile is not hidden by it.
 */
export async function restoreVersion(
  client: () => S3Client,
  { mayReplaceNull, ...address }: InputOf<typeof versionRequests.restoreObjectVersion>,
): Promise<{ warning?: string }> {
  const mayLose =
    !mayReplaceNull && address.versionId !== 'null' && (await isSuspended(client(), address.bucketName));
  const keepNull = async () => {
    if (mayLose) await keepNullVersion(client(), address);
  };
  const condition = await findCondition(client(), address, mayLose);
  await keepNull();
  try {
    const { lacks } = await copyVersion(client(), address, { beforeWriting: async () => condition });
    return lacks ? { warning: `The version was restored without ${lacks}.` } : {};
  } catch (error) {
    if (!isFailedCondition(error)) throw error;
    await keepNull();
    throw codedError(
      'PreconditionFailed',
      'Somebody has just written this object. It was left as it is: look at its versions again.',
    );
  }
}

async function findCondition(
  client: S3Client,
  { bucketName, key }: VersionAddress,
  mayLose: boolean,
): Promise<WriteCondition> {
  try {
    return conditionToReplace(await findObject(client, bucketName, key));
  } catch (error) {
    // Who may not look at an object may still restore it, and what is there stays an earlier version.
    if (!mayLose && isAccessDenied(error)) return {};
    throw error;
  }
}
