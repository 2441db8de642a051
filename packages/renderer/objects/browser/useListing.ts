import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { browsePreferencesStore } from '../../app/index.ts';
import { useBucketObjects } from '../listing/bucketObjects.ts';
import { resetContinuousBucketObjects, useContinuousBucketObjects } from '../listing/continuousListing.ts';
import { useEffectiveRegion } from '../listing/effectiveRegion.ts';
import { mayPass } from '../listing/listingRules.ts';
import type { ObjectListingPage } from '../listing/listObjectsPage.ts';
import { usePagedCursor } from './usePagedCursor.ts';
import { useReadAhead } from './useReadAhead.ts';
import { useSteady } from './useSteady.ts';

const noPages: readonly ObjectListingPage[] = [];

export type Listing = ReturnType<typeof useListing>;

/** The folder's pages: all that are loaded of a growing list, or the one that the paged list shows. */
export function useListing(place: string, bucketName: string, prefix: string) {
  const isContinuous = useStore(browsePreferencesStore, ({ listMode }) => listMode === 'continuous');
  const region = useEffectiveRegion();
  const queryClient = useQueryClient();
  const cursor = usePagedCursor(`${place} ${isContinuous}`);
  const growing = useContinuousBucketObjects(isContinuous ? bucketName : undefined, prefix);
  const paged = useBucketObjects(isContinuous ? undefined : bucketName, prefix, cursor.token);

  const { data: page } = paged;
  const onePage = useMemo(() => (page ? [page] : noPages), [page]);
  const pages = isContinuous ? (growing.data?.pages ?? noPages) : onePage;
  const { error, isFetching } = isContinuous ? growing : paged;
  const isNextMissing = isContinuous && growing.isFetchNextPageError;
  /** What can still be seen is of no use without the right to it. */
  const isRefused = error && (pages.length === 0 || (!isNextMissing && !mayPass(error)));
  const nextToken = page?.isTruncated ? page.nextContinuationToken : undefined;

  const { pointAt, readPage } = useReadAhead(isContinuous, { bucketName, prefix, region });
  useEffect(() => {
    if (nextToken) readPage({ continuationToken: nextToken });
  }, [nextToken, readPage]);

  useEffect(
    () =>
      api.onPrefixMoveProgress((move) => {
        if (move.bucketName === bucketName && move.status !== 'running')
          void queryClient.invalidateQueries({ queryKey: ['bucketObjects', bucketName] });
      }),
    [queryClient, bucketName],
  );
  const { refresh } = useSteady({
    async refresh() {
      if (isContinuous) await resetContinuousBucketObjects(queryClient, { bucketName, prefix, region });
      else await paged.refetch();
    },
  });

  return {
    isContinuous,
    region,
    pages,
    /** The folder's first page, or the one that was turned to, is on its way. */
    isLoading: pages.length === 0 && !error,
    error,
    /** Why the folder cannot be shown. */
    refusal: isRefused ? error : undefined,
    /** Why the list is not up to date, though it can be seen. */
    staleReason: error && !isRefused && !isNextMissing ? error : undefined,
    /** Why the next page of the growing list did not come. */
    nextPageError: isNextMissing ? error : undefined,
    isFetching,
    isFetchingMore: growing.isFetchingNextPage,
    hasMore: isContinuous ? growing.hasNextPage : nextToken !== undefined,
    nextToken,
    cursor,
    refresh,
    /** The user may be about to open this folder. */
    onFolderIntent: pointAt,
    loadMore: growing.fetchNextPage,
  };
}
