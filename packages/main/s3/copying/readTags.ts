import { GetObjectTaggingCommand, type S3Client, type Tag } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { hasCode, isNotImplemented } from '../../errors/awsErrors.ts';

/** The tags that a copy could lose. A server without tags has none. */
export async function readTags(client: S3Client, address: ObjectAddress, versionId?: string): Promise<Tag[]> {
  try {
    return await askForTags(client, address, versionId);
  } catch (error) {
    if (isNotImplemented(error)) return [];
    throw error;
  }
}

/** The tags of an object or a version. Fails where the server has no tags. */
export async function askForTags(
  client: S3Client,
  { bucketName, key }: ObjectAddress,
  versionId?: string,
): Promise<Tag[]> {
  try {
    const version = versionId && { VersionId: versionId };
    const command = new GetObjectTaggingCommand({ Bucket: bucketName, Key: key, ...version });
    return (await client.send(command)).TagSet ?? [];
  } catch (error) {
    if (hasCode(error, 'NoSuchTagSet')) return [];
    throw error;
  }
}
