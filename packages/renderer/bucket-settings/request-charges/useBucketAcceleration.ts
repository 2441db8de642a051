import type { Acceleration } from '@corvane/bridge/bucket-settings/requestCharges.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['bucketAcceleration', bucketName];

/** Whether a bucket is reached over the nearest edge location. */
export function useBucketAcceleration(bucketName: string) {
  return useRead({
    key: keyOf({ bucketName }),
    request: () => api.getBucketAccelerateConfiguration({ bucketName }),
  });
}

/** Changes that, and shows what S3 has accepted: it may report the old state for a while. */
export function usePutBucketAcceleration() {
  const { touches, show } = useAnswerCache(keyOf);
  return useChange({
    request: (change: { bucketName: string; status: Acceleration }) =>
      api.putBucketAccelerateConfiguration(change),
    reason: 'Could not update',
    touches,
    show: (answer, change) => show({ ...answer, status: change.status }, change),
  });
}
