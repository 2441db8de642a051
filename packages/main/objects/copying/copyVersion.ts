import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { headObject } from '../findObject.ts';
import { createAclReader } from './accessRights.ts';
import { copyWithRights } from './copyObject.ts';
import type { PartLimits } from './copyParts.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import type { Copied } from './copyTask.ts';

/**
 * Makes a copy of a version the newest one, with all that it has but its storage class: many buckets move old versions to
 * archives, where nobody could open the copy.
 */
export async function copyVersion(
  client: S3Client,
  { bucketName, key, versionId }: VersionAddress,
  limits?: PartLimits,
): Promise<Copied> {
  const source = await withS3CopyRetry(() => headObject(client, bucketName, key, versionId));
  const acl = await withS3CopyRetry(() => createAclReader()(client, { bucketName, key, versionId }));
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
