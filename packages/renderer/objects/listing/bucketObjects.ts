import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffectiveRegion } from './effectiveRegion.ts';
import { type ListingKey, seenInOtherRegion } from './listingKey.ts';
import { LISTING_FRESH_MS, retryListing } from './listingRules.ts';
import type { ObjectListingPage } from './listObjectsPage.ts';
import { listPageOnce } from './listPageOnce.ts';

/** The keys of a page in the paged list. */
export const PAGED_PAGE_SIZE = 100;

/** A page of the paged list. */
export interface BucketPage extends ListingKey {
  /** None for the first page. */
  continuationToken?: string | undefined;
  maxKeys?: number;
}

/** A page's place in the cache. What changes a bucket marks `['bucketObjects', bucketName]` stale. */
export function bucketObjectsQueryKey({
  bucketName,
  prefix,
  region,
  continuationToken,
  maxKeys = PAGED_PAGE_SIZE,
}: BucketPage) {
  return ['bucketObjects', bucketName, prefix, region, continuationToken ?? null, maxKeys] as const;
}

/** What the paged list reads and prefetches a page with. */
export function bucketObjectsQueryOptions(page: BucketPage) {
  const { bucketName, prefix, region, continuationToken, maxKeys = PAGED_PAGE_SIZE } = page;
  return queryOptions({
    queryKey: bucketObjectsQueryKey(page),
    queryFn: () => listPageOnce(region, { bucketName, prefix, continuationToken, maxKeys }),
    retry: retryListing,
  });
}

/** One page of a folder; nothing is asked while the bucket or the Region is unknown. */
export function useBucketObjects(
  bucketName: string | undefined,
  prefix: string | undefined,
  continuationToken?: string | undefined,
  maxKeys = PAGED_PAGE_SIZE,
) {
  const region = useEffectiveRegion();
  const page = { bucketName: bucketName ?? '', prefix: prefix ?? '', region, continuationToken, maxKeys };
  const options = bucketObjectsQueryOptions(page);
  return useQuery({
    ...options,
    ...seenInOtherRegion<ObjectListingPage>(useQueryClient(), options.queryKey),
    staleTime: LISTING_FRESH_MS,
    enabled: Boolean(bucketName && region),
  });
}
