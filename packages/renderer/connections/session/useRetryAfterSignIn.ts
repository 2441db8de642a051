import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { credentialsStore } from '../stores/credentialsStore.ts';

/** Asks again for what could not be read, as soon as a new session has listed its buckets: it may be the same account's. */
export function useRetryAfterSignIn(): void {
  const queries = useQueryClient();
  const buckets = useStore(credentialsStore, (state) => state.buckets);
  useEffect(() => {
    if (buckets.length > 0)
      void queries.invalidateQueries({ predicate: ({ state }) => state.status === 'error' });
  }, [queries, buckets]);
}
