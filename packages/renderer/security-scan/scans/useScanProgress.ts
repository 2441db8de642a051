import type { PiiProgressEvent } from '@corvane/bridge/security-scan/scans.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { scansKey } from './useScans.ts';

const ends: PiiProgressEvent['phase'][] = ['done', 'cancelled', 'error'];

/** The last news of the scan of a bucket. Once it has ended, its record is read anew. */
export function useScanProgress(bucketName: string): PiiProgressEvent | undefined {
  const queryClient = useQueryClient();
  const [progress, setProgress] = useState<PiiProgressEvent>();
  useEffect(
    () =>
      api.onPiiProgress((news) => {
        if (news.bucket !== bucketName) return;
        const hasEnded = ends.includes(news.phase);
        setProgress(hasEnded ? undefined : news);
        if (hasEnded) void queryClient.invalidateQueries({ queryKey: scansKey(bucketName) });
      }),
    [bucketName, queryClient],
  );
  return progress;
}
