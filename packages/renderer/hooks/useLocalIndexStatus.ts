import { useRead } from '../requests/index.ts';

/** How much of a bucket is in the local index, and how old that is. */
export function useLocalIndexStatus(bucketName: string, options: { enabled?: boolean; staleTime: number }) {
  return useRead({
    // Forgotten with all that is known of the bucket's index.
    key: ['localIndex', bucketName, 'status'],
    request: () => api.inventoryIndexStatus({ bucket: bucketName }),
    reason: 'Could not read the local index',
    ...options,
  });
}
