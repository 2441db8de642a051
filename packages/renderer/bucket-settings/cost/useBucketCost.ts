import { useProviderCapabilities } from '../../connections/index.ts';
import { type ReadOptions, useRead } from '../../requests/index.ts';

const hour = 3_600_000;

/** What a bucket's storage costs in a month. Only AWS tells: on a compatible server nothing is asked, and nothing comes. */
export function useBucketCost(bucketName: string, { enabled = true }: Pick<ReadOptions, 'enabled'> = {}) {
  const { isCompatible } = useProviderCapabilities();
  return useRead({
    key: ['bucket-cost', bucketName],
    request: () => api.getBucketCost({ bucketName }),
    reason: 'Failed to fetch cost',
    enabled: enabled && bucketName !== '' && !isCompatible,
    isGlobal: true,
    // New figures come once a day.
    staleTime: hour,
    // Older ones stay until those have come.
    gcTime: 24 * hour,
    retries: 1,
    refetchOnWindowFocus: false,
  });
}
