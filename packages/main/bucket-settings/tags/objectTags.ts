import {
  DeleteObjectTaggingCommand,
  GetObjectTaggingCommand,
  PutObjectTaggingCommand,
  type S3Client,
  type Tag as S3Tag,
} from '@aws-sdk/client-s3';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { codedError } from '../../errors/codedError.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import { fromS3Tag, toS3Tag } from './s3Tag.ts';

/** An object as it is now, and whose client asks for its tags. */
export interface TaggedObject {
  /** From `holdClient`. */
  client: () => S3Client;
  bucketName: string;
  key: string;
}

const addressOf = ({ bucketName, key }: TaggedObject) => ({ Bucket: bucketName, Key: key });

export async function readTags(object: TaggedObject): Promise<Tag[]> {
  return await tagsIn(() => object.client().send(new GetObjectTaggingCommand(addressOf(object))));
}

/** What S3 answers, as the window knows tags. */
export async function tagsIn(read: () => Promise<{ TagSet: S3Tag[] | undefined }>): Promise<Tag[]> {
  const found = await readSetting({
    name: 'the tags',
    // S3 says so of a bucket without tags, and some servers of an object.
    missing: 'NoSuchTagSet',
    get: async () => (await read()).TagSet,
  });
  return (found ?? []).map(fromS3Tag);
}

/**
 * Gives an object these tags in place of all that it has. With those that were read `before`, tags that others write after a
 * try whose answer is lost stay as they are.
 */
export async function writeTags(
  object: TaggedObject,
  tags: readonly Tag[],
  before?: readonly Tag[],
): Promise<void> {
  if (!before) await expectTags(object);
  const put = new PutObjectTaggingCommand({ ...addressOf(object), Tagging: { TagSet: tags.map(toS3Tag) } });
  await replaceTags(ownerOf(object), put, { before, wanted: tags });
}

/** Takes all tags from an object, under the same condition. */
export async function removeTags(object: TaggedObject, before?: readonly Tag[]): Promise<void> {
  if (!before) await expectTags(object);
  const remove = new DeleteObjectTaggingCommand(addressOf(object));
  await replaceTags(ownerOf(object), remove, { before, wanted: [] });
  if (!object.client().config.isCustomEndpoint) return;
  // Ceph says that it has done so, and does not where the bucket keeps versions.
  const left = await readTags(object);
  if (left.length && areSame(left, before ?? left)) await writeTags(object, [], left);
}

/**
 * Fails where a server does not answer with tags. One that does not know them may take new ones for the object's content, and
 * their removal for that of the object.
 */
async function expectTags(object: TaggedObject): Promise<void> {
  if (object.client().config.isCustomEndpoint) await readTags(object);
}

const ownerOf = (object: TaggedObject) => ({ client: object.client, read: () => readTags(object) });

/** Sends a write, which is repeated only while an object or a bucket has the tags that were read `before`. */
export async function replaceTags(
  { client, read }: { client: () => S3Client; read: () => Promise<Tag[]> },
  write: Parameters<typeof replaceSetting>[1],
  { before, wanted }: { before: readonly Tag[] | undefined; wanted: readonly Tag[] },
): Promise<void> {
  await replaceSetting(client, write, {
    look: async () => {
      if (!before || areSame(await read(), before)) return;
      throw codedError('TagsChanged', 'The tags have been changed meanwhile. Try again.');
    },
    isMade: async () => areSame(await read(), wanted),
  });
}

/** Servers may keep tags in an order of their own. */
function areSame(some: readonly Tag[], others: readonly Tag[]): boolean {
  const values = new Map(some.map(({ key, value }) => [key, value]));
  return some.length === others.length && others.every(({ key, value }) => values.get(key) === value);
}
