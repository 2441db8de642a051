import {
  infiniteQueryOptions,
  type QueryClient,
  useInfiniteQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useLayoutEffect } from 'react';
import { useEffectiveRegion } from '../../connections/index.ts';
import { keepUnchanged, type LoadedPages } from './keepUnchanged.ts';
import { type ListingKey, seenInOtherRegion } from './listingKey.ts';
import { LISTING_FRESH_MS, retryListing } from './listingRules.ts';
import type { ObjectListingPage } from './listObjectsPage.ts';
import { listPageOnce } from './listPageOnce.ts';

/** The keys of a page in the growing list. */
export const CONTINUOUS_PAGE_SIZE = 1_000;

/** Load all stops here. */
export const LOAD_ALL_OBJECT_CAP = 100_000;

/** The place in the cache of a folder's growing list. */
export function continuousBucketObjectsQueryKey({ bucketName, prefix, region }: ListingKey) {
  return ['bucketObjects', bucketName, prefix, region, '@continuous', CONTINUOUS_PAGE_SIZE] as const;
}

/** What the growing list reads and prefetches its pages with. */
export function continuousBucketObjectsQueryOptions(listing: ListingKey) {
  const { region, ...folder } = listing;
  return infiniteQueryOptions({
    queryKey: continuousBucketObjectsQueryKey(listing),
    queryFn: ({ pageParam }) =>
      listPageOnce(region, { ...folder, continuationToken: pageParam, maxKeys: CONTINUOUS_PAGE_SIZE }),
    initialPageParam: null as string | null,
    getNextPageParam: (last: ObjectListingPage) =>
      (last.isTruncated && last.nextContinuationToken) || undefined,
    structuralSharing: keepUnchanged,
    retry: retryListing,
  });
}

/** A folder's list that grows page by page; nothing is asked while the bucket or the Region is unknown. */
export function useContinuousBucketObjects(bucketName: string | undefined, prefix: string) {
  const region = useEffectiveRegion();
  const queryClient = useQueryClient();
  const listing = { bucketName: bucketName ?? '', prefix, region };
  const options = continuousBucketObjectsQueryOptions(listing);
  const enabled = Boolean(bucketName && region);

  // Before the query looks itself whether it is stale: it would read all pages again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: when another listing opens, not whenever it is drawn
  useLayoutEffect(() => {
    if (enabled) refreshOpened(queryClient, listing);
  }, [queryClient, enabled, ...options.queryKey]);

  return useInfiniteQuery({
    ...options,
    ...seenInOtherRegion<LoadedPages>(queryClient, options.queryKey),
    enabled,
  });
}

/**
 * Reads the first page of a listing again that was seen some time ago and is shown from the cache. The pages after it
 * stay as long as nothing new has come.
 */
function refreshOpened(queryClient: QueryClient, listing: ListingKey): void {
  const options = continuousBucketObjectsQueryOptions(listing);
  const state = queryClient.getQueryState(options.queryKey);
  if (!state?.data || (!state.isInvalidated && Date.now() - state.dataUpdatedAt < LISTING_FRESH_MS)) return;
  // Something was changed, and nobody knows on which page.
  if (state.isInvalidated) cutToFirstPage(queryClient, options.queryKey);
  queryClient.infiniteQuery({ ...options, pages: 1, staleTime: 0 }).catch(() => {
    // The list says so.
  });
}

/** Cuts the list back to its first page and reads only that again; the list grows anew from there. */
export async function resetContinuousBucketObjects(
  queryClient: QueryClient,
  listing: ListingKey,
): Promise<void> {
  const queryKey = continuousBucketObjectsQueryKey(listing);
  cutToFirstPage(queryClient, queryKey);
  await queryClient.refetchQueries({ queryKey, exact: true });
}

function cutToFirstPage(
  queryClient: QueryClient,
  queryKey: ReturnType<typeof continuousBucketObjectsQueryKey>,
): void {
  queryClient.setQueryData<LoadedPages>(queryKey, (data) =>
    data && data.pages.length > 1
      ? { pages: data.pages.slice(0, 1), pageParams: data.pageParams.slice(0, 1) }
      : data,
  );
}
