import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { useInfiniteQuery } from '@tanstack/react-query';
import { answerOf } from '../../../answers/answerOf.ts';
import { expectConnection, useConnectionKey } from '../../../connections/index.ts';
import { useChange, useRead } from '../../../requests/index.ts';

const partsOf = ({ region, bucketName, indexName }: IndexAddress) => [region, bucketName, indexName];

/** The vectors of an index with their metadata, page by page. */
export function useVectors(index: IndexAddress) {
  const { connection } = useConnectionKey();
  return useInfiniteQuery({
    queryKey: ['retrieval', 'vectors', ...partsOf(index), connection],
    async queryFn({ pageParam: nextToken }) {
      await expectConnection(connection);
      const page = await answerOf(api.zavuVectorsListVectors({ ...index, nextToken }));
      await expectConnection(connection);
      return page;
    },
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ nextToken }) => nextToken,
    select: ({ pages }) => pages.flatMap(({ vectors }) => vectors),
    // Whoever comes again sees the first page, as it is then.
    gcTime: 0,
    retry: false,
  });
}

/** One vector with its numbers; nothing where the index has none of that key. */
export function useVector(index: IndexAddress, key: string) {
  return useRead({
    key: ['retrieval', 'vector', ...partsOf(index), key],
    request: () => api.zavuVectorsGet({ ...index, keys: [key] }),
    select: ({ vectors }) => ({ vector: vectors[0] }),
  });
}

/** What is read of an index's vectors, and may be another one after a change. */
export const readsOf = (index: IndexAddress) =>
  ['vectors', 'vector', 'vectorIndexStats'].map((what) => ['retrieval', what, ...partsOf(index)]);

type PutVectors = Omit<Parameters<typeof api.zavuVectorsPut>[0], 'confirm'>;

/** Puts vectors into an index, once the user has accepted what that costs. */
export function usePutVectors() {
  return useChange({
    request: (wanted: PutVectors) => api.zavuVectorsPut({ ...wanted, confirm: true }),
    name: 'Saving',
    review: ({ region, bucketName, indexName, vectors }) => ({
      operation: 's3-vector-import',
      region,
      resource: `${bucketName}/${indexName}`,
      usage: { objectCount: vectors.length },
    }),
    touches: readsOf,
  });
}

export function useDeleteVector() {
  return useChange({
    request: ({ key, ...index }: IndexAddress & { key: string }) =>
      api.zavuVectorsDelete({ ...index, keys: [key], confirm: true }),
    touches: readsOf,
  });
}
