import type { InventoryIngestParams } from '@corvane/bridge/local-index/inventory.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useChange, useRead } from '../requests/index.ts';
import { hasEnded } from './useIngestProgress.ts';

/** What the answers are kept under that depend on a bucket's index. */
const keysOf = (bucketName: string) => [
  ['localIndex', bucketName],
  ['bucketObjects', bucketName],
];

/** How much of a bucket is in the index, how old that is, and how the last runs ended. */
export function useLocalIndex(bucketName: string) {
  return useRead({
    key: ['localIndex', bucketName],
    async request() {
      const bucket = { bucket: bucketName };
      const [status, stats, runs] = await Promise.all([
        api.inventoryIndexStatus(bucket),
        api.inventoryGetBucketStats(bucket),
        api.inventoryListRuns({ ...bucket, limit: 5 }),
      ]);
      if (!status.success) return status;
      if (!stats.success) return stats;
      if (!runs.success) return runs;
      return { success: true as const, status: status.status, stats: stats.stats, runs: runs.runs };
    },
    reason: 'Could not read the local index',
    staleTime: 0,
  });
}

/** Begins to read the newest report of an inventory in. */
export function useStartIngest() {
  return useChange({
    request: (inventory: InventoryIngestParams) => api.inventoryStartIngest(inventory),
    reason: 'Indexing could not be started',
  });
}

/** Forgets what the index knows of a bucket. */
export function useClearIndex() {
  return useChange({
    request: (bucketName: string) => api.inventoryClearBucket({ bucket: bucketName }),
    reason: 'The index could not be cleared',
    touches: keysOf,
  });
}

/** Reads again what is shown of a bucket's index once a report was read in, or was not. */
export function useIndexRefresh(bucketName: string): void {
  const queryClient = useQueryClient();
  useEffect(
    () =>
      api.onInventoryProgress((progress) => {
        if (progress.bucket !== bucketName || !hasEnded(progress)) return;
        for (const queryKey of keysOf(bucketName)) void queryClient.invalidateQueries({ queryKey });
      }),
    [bucketName, queryClient],
  );
}
