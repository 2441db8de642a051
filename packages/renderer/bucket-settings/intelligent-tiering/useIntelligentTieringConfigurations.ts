/*
 * Reads, saves and deletes a bucket's Intelligent-Tiering configurations through the bridge. Both
 * changes name the key of the reading in `touches`, which ties them to the list they alter.
 */
import type { IntelligentTieringConfiguration } from '@corvane/bridge/bucket-settings/intelligentTiering.ts';
import { useChange, useRead } from '../../requests/index.ts';

interface Address {
  bucketName: string;
  id: string;
}

/**
 * Must stay equal to the key used for reading. The bucket alone is enough, as one reading holds
 * all its configurations.
 */
const touches = ({ bucketName }: Address) => [['intelligentTiering', bucketName]];

/** When Intelligent-Tiering archives which objects of a bucket. */
export function useIntelligentTieringConfigurations(bucketName: string) {
  return useRead({
    key: ['intelligentTiering', bucketName],
    request: () => api.listBucketIntelligentTieringConfigurations({ bucketName }),
    reason: 'Failed to list Intelligent-Tiering configurations',
    // Callers get the bare list, without the `success` around it.
    select: ({ configurations }) => configurations,
    staleTime: 0,
  });
}

/** Has objects archived, after the review. What had its id before is replaced. */
export function usePutIntelligentTieringConfiguration() {
  return useChange({
    request: (change: Address & { configuration: Omit<IntelligentTieringConfiguration, 'id'> }) =>
      api.putBucketIntelligentTieringConfiguration(change),
    reason: 'Failed to save Intelligent-Tiering configuration',
    touches,
    name: 'Intelligent-Tiering configuration',
    // A configuration without a filter applies to the whole bucket, and the default says so. A
    // prefix of data/ is shown as {"prefix":"data/"}, the same JSON that stands in the
    // configuration.
    review: ({ bucketName, id, configuration: { status, filter = 'all matching objects' } }) => ({
      operation: 's3-intelligent-tiering',
      resource: `s3://${bucketName} intelligent-tiering/${id}`,
      details: [
        `Status: ${status}`,
        `Filter: ${JSON.stringify(filter)}`,
        'Monitoring and automation charges recur while the configuration is enabled.',
      ],
    }),
  });
}

/** Has no more objects archived by it. Those that are stay so. */
export function useDeleteIntelligentTieringConfiguration() {
  return useChange({
    // The request carries `confirm: true` in every case, so the question to the user has to come
    // before this is called.
    request: (address: Address) =>
      api.deleteBucketIntelligentTieringConfiguration({ ...address, confirm: true }),
    reason: 'Failed to delete Intelligent-Tiering configuration',
    touches,
  });
}
