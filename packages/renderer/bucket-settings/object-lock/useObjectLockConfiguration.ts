import type { DefaultRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['objectLockConfig', bucketName];

/** Whether a bucket has Object Lock, and for how long new objects are locked. */
export function useObjectLockConfiguration(bucketName: string) {
  return useRead({
    key: keyOf({ bucketName }),
    request: () => api.getObjectLockConfiguration({ bucketName }),
    staleTime: 0,
  });
}

interface RetentionChange {
  bucketName: string;
  defaultRetention: DefaultRetention;
}

/**
 * Sets for how long new objects are locked, and shows what S3 has accepted: it may report the old state for a while. A bucket
 * without Object Lock gets it, for good.
 */
export function usePutObjectLockConfiguration() {
  const { touches, show } = useAnswerCache(keyOf);
  return useChange({
    request: ({ bucketName, defaultRetention }: RetentionChange) =>
      api.putObjectLockConfiguration({ bucketName, configuration: { rule: { defaultRetention } } }),
    touches,
    show: (answer, { bucketName, defaultRetention }) =>
      show(
        { ...answer, configuration: { objectLockEnabled: 'Enabled', rule: { defaultRetention } } },
        { bucketName },
      ),
  });
}
