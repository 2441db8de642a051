import { useChange, useRead } from '../../requests/index.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['replicationRules', bucketName];

/** Where a bucket's objects are copied to. */
export function useReplicationRules(bucketName: string) {
  return useRead({
    key: keyOf({ bucketName }),
    request: () => api.getBucketReplication({ bucketName }),
    reason: 'Could not load replication rules',
    staleTime: 0,
  });
}

/** Gives a bucket other replication rules in place of those that the user has seen. */
export function usePutReplicationRules() {
  return useChange({
    request: (change: Parameters<typeof api.putBucketReplication>[0]) => api.putBucketReplication(change),
    reason: ({ code, error }) =>
      code === 'VersioningNotEnabled'
        ? `${error} You can enable it in the Versioning tab.`
        : error || 'Could not save replication',
    touches: (change) => [keyOf(change)],
  });
}

/** Takes the replication rules that the user has seen from a bucket, and the role with them. */
export function useDeleteReplicationRules() {
  return useChange({
    request: (change: Parameters<typeof api.deleteBucketReplication>[0]) =>
      api.deleteBucketReplication(change),
    reason: 'Delete failed',
    touches: (change) => [keyOf(change)],
  });
}
