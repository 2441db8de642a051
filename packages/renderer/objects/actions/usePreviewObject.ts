import { useQuery, useQueryClient } from '@tanstack/react-query';
import { connectionKey, useConnectionKey } from '../../connections/index.ts';
import { patchCachedObjectListings } from './cachedListings.ts';
import { toDataUrl } from './toDataUrl.ts';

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
      // A large text would come several times as slowly, and hold up the window meanwhile.
      const reply = await api.previewObject({ bucketName, key, asBlob: true });
      if (!reply.success)
        throw new Error(reply.error || 'Unable to preview this object. Check read access, then retry.');
      if (connectionKey() === connection)
        patchCachedObjectListings(queryClient, bucketName, key, reply.metadata);
      const { metadata, previewBlob } = reply;
      return { metadata, previewData: previewBlob && (await toDataUrl(previewBlob)) };
    },
    enabled,
    staleTime: 0,
    retry: false,
  });
}
