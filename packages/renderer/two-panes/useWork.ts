import { useEffect, useState } from 'react';
import { messageOf } from '../messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../requests/index.ts';
import type { Notice } from './paneState.ts';

/** Runs one change at a time, and keeps how the last one has ended. */
export function useWork() {
  const [notice, tell] = useState<Notice>();
  const { run: work, isPending: isWorking } = useSingleFlight(
    async (change: () => Promise<Notice | undefined>) => {
      tell(undefined);
      try {
        tell(await change());
      } catch (error) {
        if (!(error instanceof ReviewDeclined))
          tell({ variant: 'danger', message: messageOf(error, 'Unknown error') });
      }
    },
  );

  useEffect(() => {
    if (!notice?.lasts) return;
    const timer = setTimeout(() => tell((now) => (now === notice ? undefined : now)), notice.lasts);
    return () => clearTimeout(timer);
  }, [notice]);

  return { notice, tell, work, isWorking };
}
