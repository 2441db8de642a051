import { PutObjectTaggingCommand, type S3Client, type Tag } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { extractAwsErrorCode, isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isSameETag } from '../eTags.ts';
import { headObject, type ObjectHead } from '../findObject.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import { readTags } from './readTags.ts';

/** Tags as they were before a rewrite, or why they are not known. */
interface KnownTags {
  tags: Tag[];
  warning?: string;
}

/** S3 keeps the tags of an object whose metadata is replaced. Ceph drops them all, whatever the request says. */
export async function readLosableTags(client: S3Client, address: ObjectAddress): Promise<KnownTags> {
  if (!client.config.isCustomEndpoint) return { tags: [] };
  try {
    return { tags: await readTags(client, address) };
  } catch (error) {
    if (!isDefiniteRefusal(error)) throw error;
    return { tags: [], warning: `Its tags could not be read, and may be lost (${messageOf(error)}).` };
  }
}

/** What tells a written object from others that come to its key. */
export type WrittenObject = Pick<ObjectHead, 'ETag' | 'VersionId'>;

/**
 * Gives a written object, and no other, its tags if its server has dropped them: Ceph also does so with those of an upload in
 * parts. Answers why it still has none.
 */
export async function writeLostTags(
  client: S3Client,
  address: ObjectAddress,
  tags: Tag[],
  written: WrittenObject,
): Promise<string | undefined> {
  try {
    await restoreLostTags(client, address, tags, written);
    return undefined;
  } catch (error) {
    return messageOf(error) || extractAwsErrorCode(error);
  }
}

/** Gives a written object its tags as `writeLostTags` does, but fails where it still has none. */
export async function restoreLostTags(
  client: S3Client,
  address: ObjectAddress,
  tags: Tag[],
  written: WrittenObject,
): Promise<void> {
  if (!tags.length || !client.config.isCustomEndpoint) return;
  const { bucketName: Bucket, key: Key } = address;
  const version = written.VersionId && { VersionId: written.VersionId };
  const command = new PutObjectTaggingCommand({ Bucket, Key, ...version, Tagging: { TagSet: tags } });
  await withS3CopyRetry(async () => {
    if ((await readTags(client, address, written.VersionId)).length) return;
    if (!(await isStillThere(client, address, written)))
      throw new Error('another object has taken its place');
    await client.send(command);
  });
}

async function isStillThere(
  client: S3Client,
  { bucketName, key }: ObjectAddress,
  { ETag, VersionId }: WrittenObject,
): Promise<boolean> {
  // Another object can take the place of the version "null", but of no other.
  if (VersionId && VersionId !== 'null') return true;
  const now = await headObject(client, bucketName, key);
  return isSameETag(now.ETag, ETag);
}
