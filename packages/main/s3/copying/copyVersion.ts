import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import type { AclReader } from '../access-rights/accessRights.ts';
import { copyWithRights } from './copyObject.ts';
import type { CopyOptions } from './copyTask.ts';
import type { Made } from './makeCopy.ts';
import { readSource } from './readSource.ts';

interface VersionCopyOptions extends Pick<CopyOptions, 'beforeWriting' | 'limits'> {
  /** The reader that a run over many objects shares. */
  readAcl?: AclReader;
}

/**
 * Makes a copy of a version the newest one, with all that it has but its storage class: many buckets move old versions to
 * archives, where nobody could open the copy.
 */
export async function copyVersion(
  client: S3Client,
  version: VersionAddress,
  { readAcl, ...options }: VersionCopyOptions = {},
): Promise<Made> {
  const { bucketName, key, versionId } = version;
  const { source, acl } = await readSource(client, version, readAcl);
  return await copyWithRights({
    ...options,
    client,
    bucketName,
    sourceKey: key,
    sourceVersionId: versionId,
    destinationKey: key,
    source: { ...source, StorageClass: undefined },
    acl,
  });
}
