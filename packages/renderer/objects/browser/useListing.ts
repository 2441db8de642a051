import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { useStore } from 'zustand';
import { regionStore, useEffectiveRegion } from '../../connections/index.ts';
import { adviceFor, problemOf } from '../../failures/index.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { browsePreferencesStore } from '../../window/index.ts';
import { useBucketObjects } from '../listing/bucketObjects.ts';
import { followMetadata } from '../listing/cachedListings.ts';
import {
  continuousBucketObjectsQueryKey,
  resetContinuousBucketObjects,
  useContinuousBucketObjects,
} from '../listing/continuousListing.ts';
import { mayPass } from '../listing/listingRules.ts';
import type { ObjectListingPage } from '../listing/listObjectsPage.ts';
import { isIndexToken, listLive } from '../listing/liveFolders.ts';
import { usePagedCursor } from './usePagedCursor.ts';
import { useReadAhead } from './useReadAhead.ts';

const noPages: readonly ObjectListingPage[] = [];

export type Listing = ReturnType<typeof useListing>;

/** The folder's pages: all that are loaded of a growing list, or the one that the paged list shows. */
export function useListing(place: string, bucketName: string, prefix: string) {
  const isContinuous = useStore(browsePreferencesStore, ({ listMode }) => listMode === 'continuous');
  const region = useEffectiveRegion();
  const folder = { bucketName, prefix, region };
  const queryClient = useQueryClient();
  const cursor = usePagedCursor(`${place} ${isContinuous}`);
  const growing = useContinuousBucketObjects(isContinuous ? bucketName : undefined, prefix);
  const paged = useBucketObjects(isContinuous ? undefined : bucketName, prefix, cursor.token);

  const { data: page } = paged;
  const onePage = useMemo(() => (page ? [page] : noPages), [page]);
  const pages = isContinuous ? (growing.data?.pages ?? noPages) : onePage;
  const ofBucket = pages[0]?.region;
  useEffect(() => {
    // The main process tells the Region when it lists: not when the list is still known, and for other lists as well.
    if (ofBucket && ofBucket !== region) regionStore.getState().setRegion(ofBucket);
  }, [ofBucket, region]);
  const nextToken = page?.isTruncated ? page.nextContinuationToken : undefined;
  const hasMore = isContinuous ? growing.hasNextPage : nextToken !== undefined;

  const { isFetching, error: lastError } = isContinuous ? growing : paged;
  /** Whether the listing still fails is not known while it is read again. */
  const error = isFetching ? null : lastError;
  const isEmpty = pages.every(({ objects }) => objects.every(({ key }) => key === prefix));
  const isNextMissing = isContinuous && growing.isFetchNextPageError;
  /** What can still be seen is of no use without the right to it. */
  const isRefused = error && (isEmpty || (!isNextMissing && !mayPass(error)));

  const { pointAt, readPage } = useReadAhead(isContinuous, folder);
  useEffect(() => {
    if (nextToken) readPage({ continuationToken: nextToken });
  }, [nextToken, readPage]);

  useEffect(() => followMetadata(queryClient), [queryClient]);
  const { refresh, loadMore } = useSteady({
    async refresh() {
      // What is shown of archived objects: whether they can be read by now.
      void queryClient.invalidateQueries({ queryKey: ['glacier-status', bucketName] });
      listLive(folder);
      if (isContinuous) await resetContinuousBucketObjects(queryClient, folder);
      else if (isIndexToken(cursor.token)) {
        // S3 cannot go on from there.
        cursor.reset();
        await queryClient.invalidateQueries({ queryKey: ['bucketObjects', bucketName, prefix] });
      } else await paged.refetch();
    },
    /** Reads the next page of the growing list. */
    async loadMore() {
      const queryKey = continuousBucketObjectsQueryKey(folder);
      // What is being read comes first: a refresh that is cut off would count as done.
      if (queryClient.isFetching({ queryKey, exact: true })) await growing.refetch({ cancelRefetch: false });
      return await growing.fetchNextPage();
    },
  });

  // A page can be empty and yet not be the last one; and the last one can have been emptied.
  const isLoading = isEmpty && !error && (pages.length === 0 || hasMore || cursor.pageNumber > 1);
  const leaveEmptyPage = useEffectEvent(() => {
    if (isContinuous) void loadMore();
    else if (nextToken) cursor.skipTo(nextToken);
    else cursor.goBack();
  });
  useEffect(() => {
    if (isLoading && pages.length > 0 && !isFetching) leaveEmptyPage();
  }, [isLoading, pages, isFetching]);

  return {
    isContinuous,
    pages,
    /** The folder's first objects, or those of the page that was turned to, are on their way. */
    isLoading,
    error,
    /** Why the folder cannot be shown. */
    refusal: isRefused ? error : undefined,
    /** Why the list is not up to date, though it can be seen. */
    staleReason: error && !isRefused && !isNextMissing ? describeInShort(error) : undefined,
    /** Why the next page of the growing list did not come. */
    nextPageError: error && !isRefused && isNextMissing ? describeInShort(error) : undefined,
    isFetching,
    isFetchingMore: growing.isFetchingNextPage,
    hasMore,
    nextToken,
    cursor,
    refresh,
    loadMore,
    /** The user may be about to open this folder. */
    onFolderIntent: pointAt,
  };
}

function describeInShort(error: Error): string {
  return adviceFor(problemOf(error), 's3:ListBucket') ?? (error.message || 'Unknown error');
}
