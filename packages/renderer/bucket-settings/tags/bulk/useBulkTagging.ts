import type { ObjectKeys } from '@corvane/bridge/bucket-settings/bulk.ts';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import type { BillableOperationRequest } from '../../../cost/index.ts';
import { useChange } from '../../../requests/index.ts';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { useCountedRun } from '../../bulk/useCountedRun.ts';
import type { TagChange } from './tagChange.ts';

type Follow = ReturnType<typeof useCountedRun>['follow'];

/** Changes the tags of many objects as the user has filled it in, after the review. `done` is how far a long run is. */
export function useBulkTagging() {
  const { done, follow } = useCountedRun();
  const set = useBulkTagSet(follow);
  const merge = useBulkTagMerge(follow);
  const clear = useBulkTagClear(follow);
  const changeTags = (objects: ObjectKeys, { mode, tags, removeKeys }: TagChange) => {
    if (mode === 'set') return set({ ...objects, tags });
    if (mode === 'merge') return merge({ ...objects, addTags: tags, removeKeys });
    return clear(objects);
  };
  return { done, changeTags };
}

/** Gives each object these tags alone, after the review. */
function useBulkTagSet(follow: Follow) {
  return useChange({
    request: (change: ObjectKeys & { tags: Tag[] }) =>
      follow((runId) => api.bulkTagging.set({ ...change, runId })),
    name: 'Bulk tagging',
    review: (objects) => ({
      ...reviewOf(objects, { requestsEach: 1 }),
      permissions: ['s3:PutObjectTagging'],
      details: [`Replaces tags on ${countOf(objects)}.`],
      isOnlyQuestion: true,
    }),
    touches,
  });
}

/** Adds and removes tags, and leaves each object its others, after the review. */
function useBulkTagMerge(follow: Follow) {
  return useChange({
    request: (change: ObjectKeys & { addTags: Tag[]; removeKeys: string[] }) =>
      follow((runId) => api.bulkTagging.merge({ ...change, runId })),
    name: 'Bulk tag merge',
    review: ({ removeKeys, ...objects }) => ({
      ...reviewOf(objects, { requestsEach: 2 }),
      permissions: [
        's3:GetObjectTagging',
        's3:PutObjectTagging',
        // For objects that have no others.
        ...(removeKeys.length > 0 ? ['s3:DeleteObjectTagging'] : []),
      ],
      details: [`Reads and writes tags for ${countOf(objects)}.`],
      isOnlyQuestion: true,
    }),
    touches,
  });
}

/** Takes all tags from each object, after the review. */
function useBulkTagClear(follow: Follow) {
  return useChange({
    request: (objects: ObjectKeys) => follow((runId) => api.bulkTagging.clear({ ...objects, runId })),
    name: 'Bulk tag clear',
    review: (objects) => ({
      ...reviewOf(objects, { requestsEach: 1 }),
      permissions: ['s3:DeleteObjectTagging'],
      details: [`Clears tags from ${countOf(objects)}.`],
    }),
    touches,
  });
}

const countOf = ({ keys }: ObjectKeys) => pluralizeCount(keys.length, 'object');

const touches = ({ bucketName }: ObjectKeys) => [
  ['bulk-tagging-sample', bucketName],
  ['objectTagging', bucketName],
];

function reviewOf(objects: ObjectKeys, { requestsEach }: { requestsEach: number }): BillableOperationRequest {
  return {
    operation: 's3-object-mutation',
    resource: `s3://${objects.bucketName} (${countOf(objects)})`,
    usage: { requestCount: requestsEach * objects.keys.length },
  };
}
