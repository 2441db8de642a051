import type { PiiProgressEvent } from '@corvane/bridge/security-scan/scans.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { scansKey } from './useScans.ts';

export function hasEnded({ phase }: PiiProgressEvent): boolean {
  return ['done', 'cancelled', 'error'].includes(phase);
}

/** The last news of the scan of a bucket, whose record is read anew when it begins and ends. */
export function useScanProgress(bucketName: string): PiiProgressEvent | undefined {
  const queryClient = useQueryClient();
  const [progress, setProgress] = useState<PiiProgressEvent>();
  useEffect(
    () =>
      api.onPiiProgress((news) => {
        if (news.bucket !== bucketName) return;
        setProgress(hasEnded(news) ? undefined : news);
        // A scheduled one begins by itself.
        if (hasEnded(news) || news.phase === 'starting')
          void queryClient.invalidateQueries({ queryKey: scansKey(bucketName) });
      }),
    [bucketName, queryClient],
  );
  return progress;
}
