import { useRead } from '../../../requests/index.ts';

/** How many of a bucket's first keys and folders are looked at. */
export const PREFIX_LIST_LIMIT = 50;

/** The folders among what a bucket's listing begins with. */
export function useTopLevelPrefixes(bucketName: string) {
  return useRead({
    key: ['inspectorTopLevelPrefixes', bucketName],
    request: () => api.listObjectsForBucket({ bucketName, maxKeys: PREFIX_LIST_LIMIT }),
    reason: "Couldn't list prefixes.",
    staleTime: 5 * 60_000,
    gcTime: 15 * 60_000,
    retries: 0,
    select: ({ objects, isTruncated }) => ({
      prefixes: objects.filter(({ isFolder }) => isFolder).map(({ key }) => key),
      isTruncated,
    }),
  });
}
