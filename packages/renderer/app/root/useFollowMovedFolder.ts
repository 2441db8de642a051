import { useEffect } from 'react';
import { seekItem } from '../../window/index.ts';
import { navigationStore, selectBucketLocation } from './navigation.ts';

/**
 * Takes the user along when the folder that is open has moved: where it was, the list would say that it is empty. Another
 * one is shown where it is now, as soon as its new place is open.
 */
export function useFollowMovedFolder(): void {
  useEffect(
    () =>
      api.onPrefixMoveProgress(({ bucketName, sourcePrefix, destinationPrefix, status }) => {
        const { bucket, path } = navigationStore.getState();
        if (status !== 'completed') return;
        if (bucket === bucketName && path.startsWith(sourcePrefix))
          void selectBucketLocation(bucket, destinationPrefix + path.slice(sourcePrefix.length));
        else if (destinationPrefix) seekItem({ bucketName, key: destinationPrefix, isAskedFor: false });
      }),
    [],
  );
}
