import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { refreshListings } from './cachedListings.ts';

/** Has a bucket listed anew when the move of a folder in it has stopped, wherever the user is by then. */
export function useRefreshAfterMoves(): void {
  const queryClient = useQueryClient();
  useEffect(
    () =>
      api.onPrefixMoveProgress(({ bucketName, status }) => {
        if (status !== 'running') refreshListings(queryClient, bucketName);
      }),
    [queryClient],
  );
}
