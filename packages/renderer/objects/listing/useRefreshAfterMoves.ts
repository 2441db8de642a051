/*
 * Listens to three kinds of job progress while the component that uses the hook is mounted, and
 * turns the end of a job into a refresh of the listings it may have changed.
 */
import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { refreshBucketList } from '../bucket-list/bucketListStore.ts';
import { refreshListings } from './cachedListings.ts';

/** Has buckets listed anew when a job that moves or copies objects has stopped, wherever the user is by then. */
export function useRefreshAfterMoves(): void {
  const queryClient = useQueryClient();
  useEffect(() => {
    const ends = [
      api.onPrefixMoveProgress(({ bucketName, status }) => {
        if (status !== 'running') refreshListings(queryClient, bucketName);
      }),
      api.onCrossProfileTransferProgress(({ operation, source, destination, status }) => {
        // Progress comes many times for one job; the listings are left alone until its state is no
        // longer active.
        if (isActiveJobState(status)) return;
        for (const { bucket } of [source, destination]) refreshListings(queryClient, bucket);
        if (operation === 'migrate-bucket') void refreshBucketList();
      }),
      api.onCrossProfileSyncProgress(({ relationship, status }) => {
        if (relationship && !isActiveJobState(status))
          refreshListings(queryClient, relationship.destination.bucket);
      }),
    ];
    // Each subscription hands back its own end. Without these calls, a second mount would refresh
    // twice for one event.
    return () => {
      for (const end of ends) end();
    };
  }, [queryClient]);
}
