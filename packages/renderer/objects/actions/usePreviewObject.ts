import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useConnectionKey } from '../../connections/index.ts';
import { patchCachedObjectListings } from './cachedListings.ts';

/** Reads an object's metadata and, when it is small and can be shown, its content; anew for each look at it. */
export function usePreviewObject(
  { bucketName, key }: { bucketName: string; key: string },
  { enabled }: { enabled: boolean },
) {
  const queryClient = useQueryClient();
  const { region, connection } = useConnectionKey();
  return useQuery({
    queryKey: ['previewObject', connection, region, bucketName, key],
    async queryFn() {
      const reply = await api.previewObject({ bucketName, key });
      if (!reply.success)
        throw new Error(reply.error || 'Unable to preview this object. Check read access, then retry.');
      patchCachedObjectListings(queryClient, bucketName, key, reply.metadata);
      return reply;
    },
    enabled,
    staleTime: 0,
    retry: false,
  });
}
