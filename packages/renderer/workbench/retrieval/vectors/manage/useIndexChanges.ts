import type { Tag, TagEdits } from '@corvane/bridge/bucket-settings/tags.ts';
import type { IndexAddress, VectorResource } from '@corvane/bridge/workbench/vectors.ts';
import { answerOf } from '../../../../answers/answerOf.ts';
import { useAnswerCache } from '../../../../bucket-settings/index.ts';
import { useChange, useRead } from '../../../../requests/index.ts';
import { readsOf } from '../useVectors.ts';

type BucketAddress = Omit<IndexAddress, 'indexName'>;
type Wanted<Request extends (input: never) => unknown> = Omit<Parameters<Request>[0], 'confirm'>;

/** Each of these is sent once the user has confirmed it in a form or a dialog. */
const confirm = true;

const bucketsKey = ({ region }: BucketAddress) => ['retrieval', 'vectorBuckets', region];
const indexesKey = ({ region, bucketName }: BucketAddress) => [
  'retrieval',
  'vectorIndexes',
  region,
  bucketName,
];

export function useCreateVectorBucket() {
  return useChange({
    request: (wanted: Wanted<typeof api.zavuVectorsCreateBucket>) =>
      api.zavuVectorsCreateBucket({ ...wanted, confirm }),
    touches: (bucket) => [bucketsKey(bucket)],
  });
}

export function useDeleteVectorBucket() {
  return useChange({
    request: (bucket: BucketAddress) => api.zavuVectorsDeleteBucket({ ...bucket, confirm }),
    touches: (bucket) => [bucketsKey(bucket)],
  });
}

export function useCreateIndex() {
  return useChange({
    request: (wanted: Wanted<typeof api.zavuVectorsCreateIndex>) =>
      api.zavuVectorsCreateIndex({ ...wanted, confirm }),
    touches: (index) => [indexesKey(index)],
  });
}

export function useDeleteIndex() {
  return useChange({
    request: (index: IndexAddress) => api.zavuVectorsDeleteIndex({ ...index, confirm }),
    // One of the same name may come, with other vectors.
    touches: (index) => [indexesKey(index), ...readsOf(index)],
  });
}

const tagsKey = ({ region, resourceArn }: VectorResource) => ['retrieval', 'vectorTags', region, resourceArn];

export function useVectorTags(resource: VectorResource) {
  return useRead({
    key: tagsKey(resource),
    request: () => api.zavuVectorsListTags(resource),
    select: ({ tags }) => tags,
    staleTime: 0,
  });
}

/** Changes what the user has changed. What others have made of the other tags stays. */
export function useSaveVectorTags() {
  return useChange({
    async request({ seen, tags, ...resource }: VectorResource & TagEdits) {
      const isNew = (tag: Tag) => !seen.some(({ key, value }) => key === tag.key && value === tag.value);
      const changed = tags.filter(isNew);
      const removed = seen.flatMap(({ key }) => (tags.some((tag) => tag.key === key) ? [] : key));
      if (changed.length > 0) await answerOf(api.zavuVectorsTag({ ...resource, tags: changed, confirm }));
      if (removed.length > 0) await answerOf(api.zavuVectorsUntag({ ...resource, keys: removed, confirm }));
      return { success: true as const };
    },
    touches: (resource) => [tagsKey(resource)],
  });
}

const policyKey = ({ region, bucketName }: BucketAddress) => [
  'retrieval',
  'vectorPolicy',
  region,
  bucketName,
];

/** The text of a vector bucket's policy; `null` when it has none. */
export function useVectorPolicy(bucket: BucketAddress) {
  return useRead({
    key: policyKey(bucket),
    request: () => api.zavuVectorsGetPolicy(bucket),
    select: ({ policy }) => policy,
    staleTime: 0,
  });
}

/** Gives a vector bucket another policy in place of the one that the user has seen, or none. */
export function useReplaceVectorPolicy() {
  const { touches, show } = useAnswerCache(policyKey);
  return useChange({
    request: ({ policy, ...seen }: BucketAddress & { policy: string | null; seen: string | null }) =>
      policy === null
        ? api.zavuVectorsDeletePolicy({ ...seen, confirm })
        : api.zavuVectorsPutPolicy({ ...seen, policy, confirm }),
    touches,
    show: (_, change) => show({ success: true, policy: change.policy }, change),
  });
}
