import type { S3Client } from '@aws-sdk/client-s3';
import type { versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import { copyVersion, isSuspended, keepNullVersion } from '../../objects/index.ts';

/** Makes a copy of a version the newest one, unless another version would be lost by it and the user does not know that. */
export async function restoreVersion(
  client: () => S3Client,
  { mayReplaceNull, ...address }: InputOf<typeof versionRequests.restoreObjectVersion>,
): Promise<{ warning?: string }> {
  if (!mayReplaceNull && address.versionId !== 'null' && (await isSuspended(client(), address.bucketName))) {
    await keepNullVersion(client(), address);
  }
  const { lacks } = await copyVersion(client(), address);
  return lacks ? { warning: `The version was restored without ${lacks}.` } : {};
}
