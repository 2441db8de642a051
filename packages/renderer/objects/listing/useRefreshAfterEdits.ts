import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { newestVersionKeys } from '../../bucket-settings/index.ts';
import { listingsOf } from './cachedListings.ts';

/** Shows an object anew whenever a program in which it is open has saved it. */
export function useRefreshAfterEdits(): void {
  const queryClient = useQueryClient();
  useEffect(
    () =>
      api.onEditInPlaceEvent(({ type, session: { bucket: bucketName, key } }) => {
        if (type !== 'uploaded') return;
        for (const queryKey of [...listingsOf(bucketName), ...newestVersionKeys({ bucketName, key })])
          void queryClient.invalidateQueries({ queryKey });
      }),
    [queryClient],
  );
}
