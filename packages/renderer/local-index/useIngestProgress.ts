import type { InventoryProgress } from '@corvane/bridge/local-index/inventory.ts';
import { useEffect, useState } from 'react';

/** Whether nothing more comes of a report that is read in. */
export const hasEnded = ({ phase }: Pick<InventoryProgress, 'phase'>) =>
  phase === 'done' || phase === 'error';

/** How far the report of a bucket is read in; nothing while none is. It goes on also while nobody looks. */
export function useIngestProgress(bucketName: string, inventoryIds: readonly string[]) {
  const [progress, setProgress] = useState<Partial<InventoryProgress>>();
  useEffect(
    () =>
      api.onInventoryProgress((told) => {
        if (told.bucket === bucketName) setProgress(hasEnded(told) ? undefined : told);
      }),
    [bucketName],
  );
  const ids = JSON.stringify(inventoryIds);
  useEffect(() => {
    let isLeft = false;
    for (const inventoryId of JSON.parse(ids) as string[]) {
      api
        .inventoryIsIngestRunning({ sourceBucket: bucketName, inventoryId })
        .then(({ running }) => {
          if (running && !isLeft) setProgress((known) => known ?? { inventoryId });
        })
        // The next news tells it.
        .catch(() => {});
    }
    return () => {
      isLeft = true;
    };
  }, [bucketName, ids]);
  return progress;
}
