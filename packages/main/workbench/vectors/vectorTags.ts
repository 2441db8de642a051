/*
 * Reads, adds and removes tags by the ARN of their resource, and turns the object of keys and
 * values that AWS uses into the list of pairs used here, and back.
 */
import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { hasOnly, isFilled, isKey, isListOf, isText, requireInput } from '../../requests/inputs.ts';

/** The tags of a vector bucket or an index. */
export async function listTags(client: S3Vectors, resourceArn: string): Promise<{ tags: Tag[] }> {
  // A reply without tags gives an empty list.
  const { tags = {} } = await client.listTagsForResource({ resourceArn });
  return { tags: Object.entries(tags).map(([key, value]) => ({ key, value })) };
}

const areTags = isListOf((tag) => hasOnly(tag, { key: isFilled, value: isText }));

export async function addTags(client: S3Vectors, resourceArn: string, tags: readonly Tag[]): Promise<void> {
  // Checked before anything is sent; an empty list is refused like a tag without a key.
  requireInput(areTags(tags) && tags.length > 0, 'Every tag needs a key');
  await client.tagResource({
    resourceArn,
    tags: Object.fromEntries(tags.map(({ key, value }) => [key, value])),
  });
}

export async function removeTags(client: S3Vectors, resourceArn: string, tagKeys: string[]): Promise<void> {
  requireInput(isListOf(isKey)(tagKeys) && tagKeys.length > 0, 'At least one key is required');
  await client.untagResource({ resourceArn, tagKeys });
}
