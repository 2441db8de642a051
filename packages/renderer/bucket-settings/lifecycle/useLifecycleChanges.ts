import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { useChange } from '../../requests/index.ts';

interface Bucket {
  bucketName: string;
  /** The rules that the user has begun with. */
  seen: readonly LifecycleRule[];
}

const reason = 'Could not save rules';
const touches = ({ bucketName }: Bucket) => [['lifecycleRules', bucketName]];

/** Gives a bucket other lifecycle rules in place of all that it has. */
export function usePutLifecycleRules() {
  return useChange({
    request: (rules: Bucket & { rules: readonly LifecycleRule[] }) =>
      api.putBucketLifecycleConfiguration(rules),
    reason,
    touches,
  });
}

/** Takes all lifecycle rules from a bucket. */
export function useDeleteLifecycleRules() {
  return useChange({ request: (bucket: Bucket) => api.deleteBucketLifecycle(bucket), reason, touches });
}
