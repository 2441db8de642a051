import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { answerOf } from '../../answerOf.ts';
import { useRead } from '../../requests/index.ts';
import { patchCachedObjectListings } from '../listing/cachedListings.ts';
import { toDataUrl } from './toDataUrl.ts';

/** Reads an object's metadata and, when it is small and can be shown, its content; anew for each look at it. */
export function usePreviewObject({ bucketName, key }: ObjectAddress, { enabled }: { enabled: boolean }) {
  const queryClient = useQueryClient();
  return useRead({
    key: ['previewObject', bucketName, key],
    async request() {
      // A large text would come several times as slowly, and hold up the window meanwhile.
      const { metadata, previewBlob } = await answerOf(
        api.previewObject({ bucketName, key, asBlob: true }),
        'Unable to preview this object. Check read access, then retry.',
      );
      return { metadata, previewData: previewBlob && (await toDataUrl(previewBlob)) };
    },
    show: ({ metadata }) => patchCachedObjectListings(queryClient, bucketName, key, metadata),
    enabled,
    staleTime: 0,
    retries: 0,
  });
}
