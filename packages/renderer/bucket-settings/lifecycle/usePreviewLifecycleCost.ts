import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { useId } from 'react';
import { useRead } from '../../requests/index.ts';

/** What a bucket's objects would cost with other lifecycle rules. It is asked anew by each component that shows it. */
export function usePreviewLifecycleCost(bucketName: string, rules: readonly LifecycleRule[]) {
  return useRead({
    key: ['lifecycleCost', bucketName, useId()],
    request: () => api.previewLifecycleCost({ bucketName, rules }),
    reason: 'Could not calculate lifecycle cost impact',
    select: ({ plan }) => plan,
    retries: 0,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });
}
