import { useEffect, useState } from 'react';
import { useRead } from '../../requests/index.ts';
import { typingPause } from '../../window/index.ts';
import type { LogDestination } from './useBucketLogging.ts';

/** Whether S3 may write the logs of a bucket into the target, and what it takes. It is asked once the user pauses in typing. */
export function useLoggingDeliveryPlan(bucketName: string, { targetBucket, targetPrefix }: LogDestination) {
  const typed = `${targetBucket}/${targetPrefix}`;
  const [rested, setRested] = useState(typed);
  useEffect(() => {
    const timer = setTimeout(setRested, typingPause, typed);
    return () => clearTimeout(timer);
  }, [typed]);
  return useRead({
    key: ['loggingDeliveryPlan', bucketName, targetBucket, targetPrefix],
    request: () => api.getLoggingDeliveryPermissionPlan({ bucketName, targetBucket, targetPrefix }),
    reason: 'Couldn’t check the target bucket policy',
    enabled: rested === typed,
    staleTime: 30_000,
    retries: 0,
  });
}
