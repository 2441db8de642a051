import type { DefaultRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import { useChange, useRead } from '../../requests/index.ts';

/** Whether a bucket has Object Lock, and for how long new objects are locked. */
export function useObjectLockConfiguration(bucketName: string) {
  return useRead({
    key: ['objectLockConfig', bucketName],
    request: () => api.getObjectLockConfiguration({ bucketName }),
    staleTime: 0,
  });
}

interface RetentionChange {
  bucketName: string;
  defaultRetention: DefaultRetention;
}

/** Sets for how long new objects are locked. A bucket without Object Lock gets it, for good. */
export function usePutObjectLockConfiguration() {
  return useChange({
    request: ({ bucketName, defaultRetention }: RetentionChange) =>
      api.putObjectLockConfiguration({ bucketName, configuration: { rule: { defaultRetention } } }),
    touches: ({ bucketName }) => [['objectLockConfig', bucketName]],
  });
}
