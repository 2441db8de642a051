import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { ObjectAddress } from '../objects/browsing.ts';
import type { BulkReply, CountedRun, ObjectKeys } from './bulk.ts';
import type { Pair } from './pairs.ts';

export type Tag = Pair;

export const MAX_TAGS_PER_OBJECT = 10;
export const MAX_TAGS_PER_BUCKET = 50;
export const MAX_TAG_KEY_LEN = 128;
export const MAX_TAG_VALUE_LEN = 256;

/** Tags as somebody wants them who has seen `seen`. What others have added since then stays. */
export interface TagEdits {
  seen: readonly Tag[];
  tags: readonly Tag[];
}

/** Changes answer with all tags that there are afterwards. */
export const tagRequests = {
  getObjectTagging: request<ObjectAddress, Answer<{ tags: Tag[] }>>('getObjectTagging', 'reads'),
  putObjectTagging: request<ObjectAddress & TagEdits, Answer<{ tags: Tag[] }>>('putObjectTagging', 'changes'),
  deleteObjectTagging: request<ObjectAddress & Pick<TagEdits, 'seen'>, Answer<{ tags: Tag[] }>>(
    'deleteObjectTagging',
    'changes',
  ),
  getBucketTagging: request<{ bucketName: string }, Answer<{ tags: Tag[] }>>('getBucketTagging', 'reads'),
  putBucketTagging: request<{ bucketName: string } & TagEdits, Answer<{ tags: Tag[] }>>(
    'putBucketTagging',
    'changes',
  ),
  deleteBucketTagging: request<{ bucketName: string } & Pick<TagEdits, 'seen'>, Answer<{ tags: Tag[] }>>(
    'deleteBucketTagging',
    'changes',
  ),
};

/** The tags in use among some objects, to suggest them for others. */
export interface TagSample {
  /** In order. */
  tagKeys: string[];
  /** The values of each key, the most frequent first. */
  valuesByKey: Record<string, string[]>;
  valueCounts: Record<string, { value: string; count: number }[]>;
  /** How many objects have the key. */
  keyCounts: Record<string, number>;
  /** How many objects were looked at. */
  scanned: number;
  /** Whether there are more objects than were looked at. */
  truncated: boolean;
}

/** The group `bulkTagging`: tags of many objects. */
export const bulkTaggingRequests = {
  /** Gives each object these tags alone. */
  set: request<ObjectKeys & CountedRun & { tags: Tag[] }, BulkReply>('bulkTagging:set', 'changes'),
  /** Adds and removes some, and leaves each object its others. */
  merge: request<ObjectKeys & CountedRun & { addTags?: Tag[]; removeKeys?: string[] }, BulkReply>(
    'bulkTagging:merge',
    'changes',
  ),
  clear: request<ObjectKeys & CountedRun, BulkReply>('bulkTagging:clear', 'changes'),
  sampleBucketTags: request<
    { bucketName: string; prefix?: string | undefined; sampleSize?: number | undefined },
    Answer<TagSample>
  >('bulkTagging:sampleBucketTags', 'reads'),
};
