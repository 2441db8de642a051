import { useEffect } from 'react';
import { navigationStore, selectBucketLocation } from './navigation.ts';

/** Takes the user along when the folder that is open has moved. Where it was, the list would say that it is empty. */
export function useFollowMovedFolder(): void {
  useEffect(
    () =>
      api.onPrefixMoveProgress(({ bucketName, sourcePrefix, destinationPrefix, status }) => {
        const { bucket, path } = navigationStore.getState();
        if (status === 'completed' && bucket === bucketName && path.startsWith(sourcePrefix))
          void selectBucketLocation(bucket, destinationPrefix + path.slice(sourcePrefix.length));
      }),
    [],
  );
}
