import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { connectionKey, credentialsStore } from '../../connections/index.ts';

/** Drops the cached listings as soon as the connection changes: another may have buckets of the same names. */
export function useForgetListings(): void {
  const queryClient = useQueryClient();
  useEffect(() => {
    let connection = connectionKey();
    return credentialsStore.subscribe(() => {
      if (connectionKey() === connection) return;
      connection = connectionKey();
      queryClient.removeQueries({ queryKey: ['bucketObjects'] });
    });
  }, [queryClient]);
}
