import type { TagEdits } from '@corvane/bridge/bucket-settings/tags.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';

interface Bucket {
  bucketName: string;
}

const keyOf = ({ bucketName }: Bucket) => ['bucketTagging', bucketName];

/** A bucket's tags, in the order in which S3 has them. */
export function useBucketTagging(bucketName: string) {
  return useRead({
    key: keyOf({ bucketName }),
    request: () => api.getBucketTagging({ bucketName }),
    select: ({ tags }) => tags,
    staleTime: 0,
  });
}

/** Gives a bucket the tags that the user wants. */
export function usePutBucketTagging() {
  return useChange({
    request: (edits: Bucket & TagEdits) => api.putBucketTagging(edits),
    ...useAnswerCache(keyOf),
  });
}

/** Takes all tags from a bucket that the user has seen. */
export function useDeleteBucketTagging() {
  return useChange({
    request: (edits: Bucket & Pick<TagEdits, 'seen'>) => api.deleteBucketTagging(edits),
    ...useAnswerCache(keyOf),
  });
}
