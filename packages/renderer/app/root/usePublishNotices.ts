/*
 * Shows a toast for each CloudFront invalidation reported after a folder sync. Success and failure
 * differ in more than colour: a failure also says that the sync itself was completed.
 */
import { useEffect } from 'react';
import { useToast } from '../../ui/index.ts';

/** Says whether CloudFront drops its old copies after a folder sync into a published site. */
export function usePublishNotices(): void {
  const { push } = useToast();
  useEffect(
    () =>
      api.onZavuSyncInvalidation((event) => {
        // One path gives “1 changed path”, three give “3 changed paths”.
        const { bucket, paths } = event;
        if (event.success)
          push({
            variant: 'success',
            title: 'CloudFront cache refreshed',
            message: `${paths.length} changed ${paths.length === 1 ? 'path' : 'paths'} from ${bucket} queued for invalidation.`,
          });
        else
          push({
            variant: 'error',
            title: 'CloudFront invalidation failed',
            message: `${bucket}: ${event.error || 'Unknown CloudFront error'}. The S3 sync still completed.`,
          });
      }),
    [push],
  );
}
