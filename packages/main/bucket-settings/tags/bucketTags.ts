/*
 * Reads and replaces the tags of a bucket with the same helpers that serve objects. A write hands
 * `replaceTags` a way to read the tags again, which decides whether a try with a lost answer is
 * repeated.
 */
import {
  DeleteBucketTaggingCommand,
  GetBucketTaggingCommand,
  PutBucketTaggingCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { replaceTags, tagsIn } from './objectTags.ts';
import { toS3Tag } from './s3Tag.ts';

interface TaggedBucket {
  client: () => S3Client;
  bucketName: string;
}

export async function readBucketTags({ client, bucketName }: TaggedBucket): Promise<Tag[]> {
  return await tagsIn(() => client().send(new GetBucketTaggingCommand({ Bucket: bucketName })));
}

/** Gives a bucket these tags in place of all that were read `before`, or none. */
export async function writeBucketTags(
  bucket: TaggedBucket,
  wanted: readonly Tag[],
  before: readonly Tag[],
): Promise<void> {
  const Bucket = bucket.bucketName;
  // An empty list becomes a removal, not a write of an empty set.
  const write = wanted.length
    ? new PutBucketTaggingCommand({ Bucket, Tagging: { TagSet: wanted.map(toS3Tag) } })
    : new DeleteBucketTaggingCommand({ Bucket });
  const owner = { client: bucket.client, read: () => readBucketTags(bucket) };
  await replaceTags(owner, write, { before, wanted });
}
