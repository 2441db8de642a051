import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { collectAllPages } from '../../../answers/collectAllPages.ts';
import { type ReadOptions, useRead } from '../../../requests/index.ts';

export function useVectorBuckets(region: string) {
  return useRead({
    key: ['retrieval', 'vectorBuckets', region],
    request: () =>
      collectAllPages((nextToken) => api.zavuVectorsListBuckets({ region, nextToken }), 'buckets'),
  });
}

/** The indexes of a vector bucket; none are read without one. */
export function useVectorIndexes(region: string, bucketName = '') {
  return useRead({
    key: ['retrieval', 'vectorIndexes', region, bucketName],
    request: () =>
      collectAllPages(
        (nextToken) => api.zavuVectorsListIndexes({ region, bucketName, nextToken }),
        'indexes',
      ),
    enabled: bucketName !== '',
  });
}

/** How an index is made, and how many vectors it has. */
export function useIndexStats(index: IndexAddress, options?: ReadOptions) {
  return useRead({
    key: ['retrieval', 'vectorIndexStats', index.region, index.bucketName, index.indexName],
    request: () => api.zavuVectorsStats(index),
    ...options,
  });
}
