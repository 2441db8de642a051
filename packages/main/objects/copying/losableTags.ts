import { PutObjectTaggingCommand, type S3Client, type Tag } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { isDefiniteRefusal } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { readTags } from './readTags.ts';

/** Tags as they were before a rewrite, or why they are not known. */
type KnownTags = { tags: Tag[] } | { warning: string };

/** S3 keeps the tags of an object whose metadata is replaced. Ceph drops them all, whatever the request says. */
export async function readLosableTags(client: S3Client, address: ObjectAddress): Promise<KnownTags> {
  if (!client.config.isCustomEndpoint) return { tags: [] };
  try {
    return { tags: await readTags(client, address) };
  } catch (error) {
    if (!isDefiniteRefusal(error)) throw error;
    return { warning: `Its tags could not be read, and may be lost (${messageOf(error)}).` };
  }
}

/**
 * Gives a rewritten object its tags again if it has lost them, and answers what could not be kept. Where no version names it,
 * `isStillThere` tells whether another object has taken its place.
 */
export async function writeLostTags(
  client: S3Client,
  { bucketName, key }: ObjectAddress,
  before: KnownTags,
  versionId: string | undefined,
  isStillThere: () => Promise<boolean>,
): Promise<{ warning?: string }> {
  if ('warning' in before) return before;
  if (!before.tags.length) return {};
  try {
    if ((await readTags(client, { bucketName, key }, versionId)).length) return {};
    // A version "null" can be replaced, too.
    const isNamed = versionId && versionId !== 'null';
    if (!isNamed && !(await isStillThere())) return {};
    await client.send(
      new PutObjectTaggingCommand({
        Bucket: bucketName,
        Key: key,
        Tagging: { TagSet: before.tags },
        ...(versionId && { VersionId: versionId }),
      }),
    );
    return {};
  } catch (error) {
    return { warning: `Its tags were lost, and could not be written again (${messageOf(error)}).` };
  }
}
