/*
 * Reads, replaces and removes the tags of one object, each through the shared request hooks. Both
 * changes put a cost and permission review before the request, and hand the tags they are answered
 * with to the cache entry that the read fills, so a shown list follows a save without a second
 * read. That works only while all three build their key with the same function.
 */
import type { TagEdits } from '@corvane/bridge/bucket-settings/tags.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { type ReadOptions, useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';

/**
 * Bulk changes touch the first two parts alone, which match every object of the bucket, so the
 * object key has to come last.
 */
const keyOf = ({ bucketName, key }: ObjectAddress) => ['objectTagging', bucketName, key];

/** An object's tags, in the order in which S3 has them. */
export function useObjectTagging({ bucketName, key }: ObjectAddress, options?: ReadOptions) {
  return useRead({
    key: keyOf({ bucketName, key }),
    request: () => api.getObjectTagging({ bucketName, key }),
    staleTime: 5 * 60_000,
    ...options,
    // After the caller's options, so that they can change the stale time but not the shape of the
    // result.
    select: ({ tags }) => tags,
  });
}

/** Gives an object the tags that the user wants, after the review. */
export function usePutObjectTagging() {
  return useChange({
    request: (edits: ObjectAddress & TagEdits) => api.putObjectTagging(edits),
    reason: 'S3 rejected the tag update.',
    name: 'Tag update',
    review: ({ tags, ...object }) => ({
      ...reviewOf(object),
      permissions: ['s3:PutObjectTagging'],
      details: [`Replaces the object's tag set with ${tags.length} tag(s).`],
    }),
    ...useAnswerCache(keyOf),
  });
}

/** Takes all tags from an object that the user has seen, after the review. */
export function useDeleteObjectTagging() {
  return useChange({
    request: (edits: ObjectAddress & Pick<TagEdits, 'seen'>) => api.deleteObjectTagging(edits),
    reason: 'S3 rejected the tag update.',
    name: 'Tag removal',
    review: (object) => ({
      ...reviewOf(object),
      permissions: ['s3:DeleteObjectTagging'],
      details: ['Removes every tag from the object.'],
      isOnlyQuestion: true,
    }),
    ...useAnswerCache(keyOf),
  });
}

function reviewOf({ bucketName, key }: ObjectAddress): BillableOperationRequest {
  return {
    operation: 's3-object-mutation',
    resource: `s3://${bucketName}/${key}`,
    usage: { requestCount: 1 },
  };
}
