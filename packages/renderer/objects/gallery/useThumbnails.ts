import { useMemo, useSyncExternalStore } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { connectionKey, expectConnection } from '../../connections/index.ts';
import { isQuickToDraw } from '../preview/isQuickToDraw.ts';
import { downscaleInBackground } from './downscaleInBackground.ts';
import { parseThumbnailKey } from './thumbnailKey.ts';
import {
  createThumbnailLoader,
  type ThumbnailFetchResult,
  type ThumbnailLoader,
  type ThumbnailState,
} from './thumbnailLoader.ts';
import { THUMBNAIL_MAX_BYTES } from './thumbnailPolicy.ts';

/** The loader of a bucket's thumbnails. */
export function useThumbnailLoader(bucketName: string): { loader: ThumbnailLoader } {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each bucket has its own
  return useMemo(() => {
    const connection = connectionKey();
    const fetch = async (id: string) => {
      await expectConnection(connection);
      return fetchThumbnail(id);
    };
    return { loader: createThumbnailLoader({ fetch }) };
  }, [bucketName]);
}

/** A thumbnail's state; who asks is drawn again only when it changes. */
export function useThumbnailState(loader: ThumbnailLoader, id: string): ThumbnailState {
  return useSyncExternalStore(loader.subscribe, () => loader.state(id));
}

/** What a folder's thumbnails have taken so far, and whether others wait for the user to allow more. */
export function useThumbnailUsage(loader: ThumbnailLoader) {
  const usage = useSyncExternalStore(loader.subscribe, loader.usage);
  // Whether a thumbnail waits just now does not count: what is drawn for that may move it out of sight, and in again.
  const isPaused = useSyncExternalStore(loader.subscribe, () => loader.stats().isPaused);
  return { usage, isPaused };
}

async function fetchThumbnail(id: string): Promise<ThumbnailFetchResult> {
  const { metadata, previewBlob } = await answerOf(
    api.previewObject({ ...parseThumbnailKey(id), asBlob: true }),
    "Couldn't load the thumbnail",
  );
  if (previewBlob) {
    const bytes = metadata.size || previewBlob.size;
    if (previewBlob.type === 'image/svg+xml' && !isQuickToDraw(await previewBlob.text()))
      return { reason: 'This drawing is too complex', bytes };
    return { ...(await downscaleInBackground(previewBlob)), bytes };
  }
  const isTooLarge = metadata.size > THUMBNAIL_MAX_BYTES;
  const reason = isTooLarge ? 'Over the 10 MB preview limit' : 'No preview for this object';
  return { reason, bytes: 0, requests: 1 };
}
