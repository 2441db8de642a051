import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query';

/** What a listing is cached under, beside its page. */
export interface ListingKey {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  prefix: string;
  region: string;
}

/**
 * Options that begin a query with what the cache has of the same listing under another Region: the list stays on the
 * screen when the Region changes.
 */
export function seenInOtherRegion<Data>(queryClient: QueryClient, queryKey: QueryKey) {
  const [name, bucketName, prefix] = queryKey;
  const withoutRegion = (key: QueryKey) => hashKey(key.toSpliced(3, 1));
  const newest = () =>
    queryClient
      .getQueryCache()
      .findAll({
        queryKey: [name, bucketName, prefix],
        predicate: (query) =>
          query.state.data !== undefined && withoutRegion(query.queryKey) === withoutRegion(queryKey),
      })
      .sort((one, other) => other.state.dataUpdatedAt - one.state.dataUpdatedAt)[0]?.state;
  return {
    initialData: () => newest()?.data as Data | undefined,
    initialDataUpdatedAt: () => newest()?.dataUpdatedAt,
  };
}
