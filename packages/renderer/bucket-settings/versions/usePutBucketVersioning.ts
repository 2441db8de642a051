import type { Versioning } from '@corvane/bridge/bucket-settings/versions.ts';
import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useRef } from 'react';
import { useConnectionKey } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { readBackVersioningStatus, type VersioningReadBack } from './readBackVersioningStatus.ts';
import { versioningWritesInFlight } from './useBucketVersioning.ts';

interface VersioningChange {
  bucketName: string;
  status: Versioning;
}

interface Reading {
  bucketName: string;
  queryKey: QueryKey;
  signal: AbortSignal;
}

/**
 * Lets a bucket begin or stop to keep versions, and waits until S3 tells so; what it tells meanwhile is shown. A screen
 * that turns to another bucket, Region or connection cancels the wait. The next change ends it too, and the screen's end.
 */
export function usePutBucketVersioning() {
  const queryClient = useQueryClient();
  const { region, connection } = useConnectionKey();
  const wait = useRef<AbortController>(undefined);
  const cancelReadBack = useCallback(() => wait.current?.abort(), []);
  useEffect(() => cancelReadBack, [cancelReadBack]);

  const put = useChange({
    request: (change: VersioningChange) => api.putBucketVersioning(change),
    reason: 'Could not update versioning',
    touches: ({ bucketName }) => [['bucketVersioning', bucketName]],
    // The status is read back instead.
    show: () => {},
  });
  const read = useChange({
    request: ({ bucketName }: Reading) => api.getBucketVersioning({ bucketName }),
    reason: 'Could not load versioning status',
    async show(status, { queryKey, signal }) {
      if (signal.aborted) return;
      // What is still being read may be older.
      await queryClient.cancelQueries({ queryKey, exact: true });
      queryClient.setQueryData(queryKey, status);
    },
  });

  const putVersioning = async (change: VersioningChange): Promise<VersioningReadBack> => {
    cancelReadBack();
    const controller = new AbortController();
    wait.current = controller;
    const { signal } = controller;
    const { bucketName, status } = change;
    const queryKey = ['bucketVersioning', bucketName, region, connection];
    versioningWritesInFlight.add(queryKey);
    try {
      await put(change);
      // Who has come back meanwhile may still see the status from before.
      if (signal.aborted) void queryClient.invalidateQueries({ queryKey });
      return await readBackVersioningStatus(status, () => read({ bucketName, queryKey, signal }), signal);
    } finally {
      versioningWritesInFlight.delete(queryKey);
    }
  };
  return { putVersioning, cancelReadBack };
}
