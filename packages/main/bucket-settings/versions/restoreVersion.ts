import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress, versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import { isFailedCondition } from '../../errors/awsErrors.ts';
import { copyVersion } from '../../s3/copying/copyVersion.ts';
import { findObject } from '../../s3/findObject.ts';
import { isSuspended, keepNullVersion } from '../../s3/versioning.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';

/** Makes a copy of a version the newest one, unless another version would be lost by it and the user does not know that. */
export async function restoreVersion(
  client: () => S3Client,
  { mayReplaceNull, ...address }: InputOf<typeof versionRequests.restoreObjectVersion>,
): Promise<{ warning?: string }> {
  const { bucketName, versionId } = address;
  const mayLose = !mayReplaceNull && versionId !== 'null' && (await isSuspended(client(), bucketName));
  const { lacks } = mayLose ? await copyBesideNull(client, address) : await copyVersion(client(), address);
  return lacks ? { warning: `The version was restored without ${lacks}.` } : {};
}

/** Copies a version only where there is no version "null", which the copy would replace, nor comes one meanwhile. */
async function copyBesideNull(client: () => S3Client, address: VersionAddress) {
  const found = await findObject(client(), address.bucketName, address.key);
  const keepNull = () => keepNullVersion(client(), address);
  await keepNull();
  try {
    return await copyVersion(client(), address, { beforeWriting: async () => conditionToReplace(found) });
  } catch (error) {
    if (isFailedCondition(error)) await keepNull();
    throw error;
  }
}
