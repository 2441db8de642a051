import { notifyManager, QueryClient } from '@tanstack/react-query';

const minutes = 60_000;

/** Makes the cache of what the window has read from the main process. A query's own setting wins over these. */
export function createQueryClient(): QueryClient {
  // What has come is drawn at once, not after a timer.
  notifyManager.setScheduler(queueMicrotask);
  return new QueryClient({
    defaultOptions: {
      queries: {
        retry: 2,
        retryDelay: (attempt) => Math.min(1_000 * 2 ** attempt, 30_000),
        staleTime: 5 * minutes,
        gcTime: 10 * minutes,
        refetchOnWindowFocus: false,
        // The main process answers without a network too, and says what is wrong.
        networkMode: 'always',
      },
    },
  });
}
