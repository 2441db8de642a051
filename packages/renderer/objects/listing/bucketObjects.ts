import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffectiveRegion } from '../../connections/index.ts';
import { type ListingKey, seenInOtherRegion } from './listingKey.ts';
import { LISTING_FRESH_MS, retryListing } from './listingRules.ts';
import type { ObjectListingPage } from './listObjectsPage.ts';
import { listPageOnce } from './listPageOnce.ts';

/** The keys of a page in the paged list. */
const PAGED_PAGE_SIZE = 100;

/** A page of the paged list. */
export interface BucketPage extends ListingKey {
  /** None for the first page. */
  continuationToken?: string | undefined;
}

/** What the paged list reads and prefetches a page with. What changes a bucket marks `['bucketObjects', bucketName]` stale. */
export function bucketObjectsQueryOptions({ bucketName, prefix, region, continuationToken }: BucketPage) {
  const request = { bucketName, prefix, continuationToken, maxKeys: PAGED_PAGE_SIZE };
  return queryOptions({
    queryKey: ['bucketObjects', bucketName, prefix, region, continuationToken ?? null, PAGED_PAGE_SIZE],
    queryFn: () => listPageOnce(region, request),
    retry: retryListing,
  });
}

/** One page of a folder; nothing is asked while the bucket or the Region is unknown. */
export function useBucketObjects(
  bucketName: string | undefined,
  prefix: string,
  continuationToken: string | undefined,
) {
  const region = useEffectiveRegion();
  const options = bucketObjectsQueryOptions({
    bucketName: bucketName ?? '',
    prefix,
    region,
    continuationToken,
  });
  return useQuery({
    ...options,
    ...seenInOtherRegion<ObjectListingPage>(useQueryClient(), options.queryKey),
    staleTime: LISTING_FRESH_MS,
    enabled: Boolean(bucketName && region),
  });
}
