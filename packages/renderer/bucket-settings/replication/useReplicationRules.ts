import { useRead } from '../../requests/index.ts';

/** Where a bucket's objects are copied to. */
export function useReplicationRules(bucketName: string) {
  return useRead({
    key: ['replicationRules', bucketName],
    request: () => api.getBucketReplication({ bucketName }),
    reason: 'Could not load replication rules',
    staleTime: 0,
  });
}
