/*
 * Reads, replaces and removes the tags of a bucket or of one object, and leaves requests for many
 * objects to registerBulkTags. Each handler wraps its target in a TagOwner, so that changeTags
 * serves puts and deletes of both kinds. The window sends the tags it last saw (`seen`) with those
 * it wants (`tags`); a delete is the same with none wanted. changeTags checks both lists, then
 * reads, merges and writes within one turn for the address. Reading outside that turn would let
 * another change slip in before the write.
 */
import { carryOverPairs } from '@corvane/bridge/bucket-settings/pairs.ts';
import {
  MAX_TAGS_PER_BUCKET,
  MAX_TAGS_PER_OBJECT,
  type Tag,
  type TagEdits,
  tagRequests,
} from '@corvane/bridge/bucket-settings/tags.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import type { BucketSettingsServices } from '../services.ts';
import { readBucketTags, writeBucketTags } from './bucketTags.ts';
import { registerBulkTags } from './bulk/registerBulkTags.ts';
import { tooManyTags } from './bulk/tagSets.ts';
import { readTags, removeTags, writeTags } from './objectTags.ts';

/** Whose tags are changed. */
interface TagOwner {
  address: { bucketName: string; key?: string };
  kind: 'object' | 'bucket';
  mostTags: number;
  read: () => Promise<Tag[]>;
  /**
   * `before` is what `read` gave in the same turn, so the tags that this call is about to replace.
   */
  write: (tags: Tag[], before: Tag[]) => Promise<unknown>;
  remove: (before: Tag[]) => Promise<unknown>;
}

/** Answers the window's requests for tags: of a bucket, of one object and of many. */
export function registerTags(requests: RequestRegistry, services: BucketSettingsServices): void {
  registerBulkTags(requests, services);

  const objectOwner = ({ bucketName, key }: ObjectAddress): TagOwner => {
    // Made while a request is answered, inside the callback for answerCoded, so that what
    // holdClient may throw is met there like any other failure.
    const object = { client: holdClient(services), bucketName, key };
    return {
      address: object,
      kind: 'object',
      mostTags: MAX_TAGS_PER_OBJECT,
      read: () => readTags(object),
      write: (tags, before) => writeTags(object, tags, before),
      remove: (before) => removeTags(object, before),
    };
  };
  // Takes nothing but the bucketName: a `key` that comes with the request gets neither into the
  // address for inTurn nor into the calls.
  const bucketOwner = ({ bucketName }: { bucketName: string }): TagOwner => {
    const bucket = { client: holdClient(services), bucketName };
    return {
      address: { bucketName },
      kind: 'bucket',
      mostTags: MAX_TAGS_PER_BUCKET,
      read: () => readBucketTags(bucket),
      write: (tags, before) => writeBucketTags(bucket, tags, before),
      remove: (before) => writeBucketTags(bucket, [], before),
    };
  };

  const handlers = logged<typeof tagRequests>({
    getObjectTagging: (object) =>
      answerCoded('Failed to get object tags', async () => ({ tags: await objectOwner(object).read() })),
    putObjectTagging: ({ seen, tags, ...object }) =>
      answerCoded('Failed to set object tags', () => changeTags(objectOwner(object), { seen, tags })),
    deleteObjectTagging: ({ seen, ...object }) =>
      answerCoded('Failed to delete object tags', () => changeTags(objectOwner(object), { seen, tags: [] })),

    getBucketTagging: (bucket) =>
      answerCoded('Failed to get bucket tags', async () => ({ tags: await bucketOwner(bucket).read() })),
    putBucketTagging: ({ seen, tags, ...bucket }) =>
      answerCoded('Failed to set bucket tags', () => changeTags(bucketOwner(bucket), { seen, tags })),
    deleteBucketTagging: ({ seen, ...bucket }) =>
      answerCoded('Failed to delete bucket tags', () => changeTags(bucketOwner(bucket), { seen, tags: [] })),
  });
  registerHandlers(requests, tagRequests)(handlers);
}

/** S3 only takes all tags at once, so those that others have added meanwhile are read and sent along. */
async function changeTags(owner: TagOwner, edits: TagEdits): Promise<{ tags: Tag[] }> {
  const { address, kind, mostTags } = owner;
  requireTags(edits.seen);
  requireTags(edits.tags);
  const { length } = edits.tags;
  // Counts what the user wants before S3 is asked anything. The merged list is counted again
  // below, as it can be longer.
  requireInput(length <= mostTags, tooManyTags(length, mostTags, kind), 'TagLimitExceeded');

  return await inTurn('tags', address, async () => {
    const before = await owner.read();
    // With seen [a], wanted [a, b] and now [theirs], this gives [b, theirs]: a was removed by
    // others and stays away, b is new, and theirs was never seen and is kept.
    const tags = carryOverPairs(edits.tags, edits.seen, before);
    requireInput(
      tags.length <= mostTags,
      `The ${kind} has got more tags meanwhile. With yours there would be ${tags.length}, and ${mostTags} are allowed. Nothing was changed.`,
      'TagLimitExceeded',
    );
    // A delete can also end in a write: with seen [a] and now [a, theirs], theirs is left over and
    // must be sent.
    await (tags.length > 0 ? owner.write(tags, before) : owner.remove(before));
    return { tags };
  });
}

/** Looks at tags from the window. Whether their names and values will do, S3 says. */
function requireTags(tags: unknown): asserts tags is Tag[] {
  const isTag = (tag: unknown) =>
    isRecord(tag) && typeof tag.key === 'string' && typeof tag.value === 'string';
  const areTags = Array.isArray(tags) && tags.every(isTag);
  requireInput(areTags, 'Each tag must have a name and a value, both texts.', 'ValidationError');
  // Has to follow the check above, since taking `key` out of something that is no record could
  // throw. Two tags with one key make the set smaller than the list.
  const areUnique = new Set(tags.map(({ key }: Tag) => key)).size === tags.length;
  requireInput(areUnique, 'Each tag must have a name of its own.', 'ValidationError');
}
