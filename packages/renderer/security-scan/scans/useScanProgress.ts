import type { PiiProgressEvent } from '@corvane/bridge/security-scan/scans.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { scansKey } from './useScans.ts';

export function hasEnded({ phase }: PiiProgressEvent): boolean {
  return ['done', 'cancelled', 'error'].includes(phase);
}

/** The last news of the scan of a bucket. Once it has ended, its record is read anew. */
export function useScanProgress(bucketName: string): PiiProgressEvent | undefined {
  const queryClient = useQueryClient();
  const [progress, setProgress] = useState<PiiProgressEvent>();
  useEffect(
    () =>
      api.onPiiProgress((news) => {
        if (news.bucket !== bucketName) return;
        setProgress(hasEnded(news) ? undefined : news);
        if (hasEnded(news)) void queryClient.invalidateQueries({ queryKey: scansKey(bucketName) });
      }),
    [bucketName, queryClient],
  );
  return progress;
}
