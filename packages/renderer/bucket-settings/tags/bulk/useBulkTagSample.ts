import { useRead } from '../../../requests/index.ts';

const halfAnHour = 30 * 60_000;

/** The tags in use among the bucket's first objects, to suggest them. Each look asks for those of up to 1,000 objects. */
export function useBulkTagSample(bucketName: string, { enabled }: { enabled: boolean }) {
  return useRead({
    key: ['bulk-tagging-sample', bucketName],
    request: () => api.bulkTagging.sampleBucketTags({ bucketName }),
    reason: 'Failed to sample tags',
    staleTime: halfAnHour,
    gcTime: halfAnHour,
    retries: 0,
    enabled,
  });
}
