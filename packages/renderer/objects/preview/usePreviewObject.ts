import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { answerOf } from '../../answers/answerOf.ts';
import { type ReadOptions, useRead } from '../../requests/index.ts';
import { patchCachedObjectListings } from '../listing/cachedListings.ts';
import { howToShow } from './howToShow.ts';
import { isQuickToDraw } from './isQuickToDraw.ts';
import { toDataUrl } from './toDataUrl.ts';

/** Reads an object's metadata and, when it is small and can be shown, its content; anew for each look, unless told otherwise. */
export function usePreviewObject({ bucketName, key }: ObjectAddress, options: ReadOptions) {
  const queryClient = useQueryClient();
  return useRead({
    key: ['previewObject', bucketName, key],
    async request() {
      // A large text would come several times as slowly, and hold up the window meanwhile.
      const { metadata, previewBlob } = await answerOf(
        api.previewObject({ bucketName, key, asBlob: true }),
        'Unable to preview this object. Check read access, then retry.',
      );
      const isDrawing = howToShow(key, metadata).type === 'image/svg+xml';
      const isEndless = isDrawing && previewBlob && !isQuickToDraw(await previewBlob.text());
      // Nothing is no drawing, which the user is told.
      const content = isEndless ? new Blob() : previewBlob;
      return { metadata, previewData: content && (await toDataUrl(content)) };
    },
    show: ({ metadata }) => patchCachedObjectListings(queryClient, bucketName, key, metadata),
    staleTime: 0,
    ...options,
    retries: 0,
  });
}
