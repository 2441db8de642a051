import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { copyVersion, isSuspended, keepNullVersion } from '../../objects/index.ts';

/** Makes a copy of a version the newest one, unless another version would be lost by it. */
export async function restoreVersion(
  client: () => S3Client,
  address: VersionAddress,
): Promise<{ warning?: string }> {
  if (address.versionId !== 'null' && (await isSuspended(client(), address.bucketName))) {
    await keepNullVersion(client(), address);
  }
  const { lacks } = await copyVersion(client(), address);
  return lacks ? { warning: `The version was restored without ${lacks}.` } : {};
}
