import type { AnnotationEntry, S3Client } from '@aws-sdk/client-s3';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import { hasCode, isNotImplemented } from '../../errors/awsErrors.ts';
import { listAnnotationEntries } from '../listing/listAnnotationEntries.ts';

/**
 * The annotations that a copy could lose, without their texts. Only AWS has them. Most users' rights were given before there
 * were any: who may not see them is taken to have none.
 */
export async function readAnnotations(
  client: S3Client,
  { bucketName, key, versionId }: VersionedAddress,
): Promise<AnnotationEntry[]> {
  if (client.config.isCustomEndpoint) return [];
  try {
    const object = { Bucket: bucketName, Key: key, VersionId: versionId };
    return (await listAnnotationEntries(() => client, object)).entries;
  } catch (error) {
    if (isNotImplemented(error) || hasCode(error, 'AccessDenied')) return [];
    throw error;
  }
}
