import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { regionStore } from '../../connections/index.ts';

/**
 * What the cached queries begin with whose answers depend on the Region. Listings have it in their keys and move
 * along by themselves.
 */
const regionBound: readonly unknown[] = [
  'bucketList',
  'emptyBucket',
  'deleteBucket',
  'deleteObjects',
  'previewObject',
];

/** Selects the Region that the main process found out, and has what depends on it read anew. Draws nothing. */
export function RegionListener() {
  const queries = useQueryClient();
  useEffect(
    () =>
      api.onRegionUpdated((region: unknown) => {
        if (!region || typeof region !== 'string') {
          console.warn('[RegionListener] Ignored an invalid Region:', region);
          return;
        }
        console.info('[RegionListener] The Region is now', region);
        regionStore.getState().setRegion(region);
        void queries.invalidateQueries({ predicate: ({ queryKey }) => isRegionBoundQueryKey(queryKey) });
      }),
    [queries],
  );
  return null;
}

function isRegionBoundQueryKey([name]: readonly unknown[]): boolean {
  return regionBound.includes(name);
}
