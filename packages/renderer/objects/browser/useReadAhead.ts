import { useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { useSteady } from '../../hooks/useSteady.ts';
import { type BucketPage, bucketObjectsQueryOptions } from '../listing/bucketObjects.ts';
import { continuousBucketObjectsQueryOptions } from '../listing/continuousListing.ts';

/** Who points at one folder after the other faster than this, in milliseconds, is on the way to elsewhere. */
const passingMs = 60;

/** Reads pages before they are asked for. What fails is told when the page is to be shown. */
export function useReadAhead(isContinuous: boolean, folder: Omit<BucketPage, 'continuationToken'>) {
  const queryClient = useQueryClient();
  /** When a folder was last pointed at, and the wait for whether the user rests there. */
  const last = useRef<{ at: number; timer?: ReturnType<typeof setTimeout> | undefined }>({ at: 0 });

  const steady = useSteady({
    /** A page of the paged list. */
    readPage(page: Partial<BucketPage>) {
      queryClient.query(bucketObjectsQueryOptions({ ...folder, ...page })).catch(() => {});
    },
    /** The beginning of a folder. */
    readFolder(prefix: string) {
      if (!isContinuous) return steady.readPage({ prefix });
      const options = continuousBucketObjectsQueryOptions({ ...folder, prefix });
      // What was seen before is refreshed when it opens: here, all of its pages would be read again.
      queryClient.infiniteQuery({ ...options, staleTime: 'static' }).catch(() => {});
    },
    /** The user points at a folder, and may be about to open it. */
    pointAt(prefix: string) {
      const isPassing = performance.now() - last.current.at < passingMs;
      clearTimeout(last.current.timer);
      last.current = {
        at: performance.now(),
        timer: isPassing ? setTimeout(steady.readFolder, passingMs, prefix) : undefined,
      };
      if (!isPassing) steady.readFolder(prefix);
    },
  });
  return steady;
}
