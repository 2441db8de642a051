import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { copyWithRights } from './copyObject.ts';
import type { PartLimits } from './copyParts.ts';
import type { Copied } from './copyTask.ts';
import { readSource } from './readSource.ts';

/**
 * Makes a copy of a version the newest one, with all that it has but its storage class: many buckets move old versions to
 * archives, where nobody could open the copy.
 */
export async function copyVersion(
  client: S3Client,
  version: VersionAddress,
  limits?: PartLimits,
): Promise<Copied> {
  const { bucketName, key, versionId } = version;
  const { source, acl } = await readSource(client, version);
  return await copyWithRights({
    client,
    bucketName,
    sourceKey: key,
    sourceVersionId: versionId,
    destinationKey: key,
    source: { ...source, StorageClass: undefined },
    acl,
    ...(limits && { limits }),
  });
}
