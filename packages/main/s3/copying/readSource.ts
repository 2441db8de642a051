import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import { type AclReader, createAclReader } from '../access-rights/accessRights.ts';
import { headObject } from '../findObject.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import type { CopyTask } from './copyTask.ts';

/** Finds out what is to be copied: an object as it is, unless a version is named, and the rights that others have to it. */
export async function readSource(
  client: S3Client,
  object: VersionedAddress,
  readAcl: AclReader = createAclReader(),
): Promise<Pick<CopyTask, 'source' | 'acl'>> {
  const { bucketName, key, versionId } = object;
  const head = withS3CopyRetry(() => headObject(client, bucketName, key, versionId));
  const [source, acl] = await Promise.all([head, withS3CopyRetry(() => readAcl(client, object, head))]);
  return { source, acl };
}
