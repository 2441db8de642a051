import { useState } from 'react';

/** In milliseconds. What is over sooner needs no count, which would only flicker. */
const patience = 500;

/**
 * Follows a run over many objects. `done` is how many it has dealt with; it is there once the run takes so long that the user
 * may want to do something else meanwhile.
 */
export function useCountedRun() {
  const [done, setDone] = useState<number>();

  const follow = async <Reply>(start: (runId: string) => Promise<Reply>): Promise<Reply> => {
    const runId = crypto.randomUUID();
    let count = 0;
    let isLong = false;
    const tell = () => isLong && setDone(count);
    const timer = setTimeout(() => {
      isLong = true;
      tell();
    }, patience);
    const endProgress = api.onBulkProgress((progress) => {
      if (progress.runId !== runId) return;
      count = progress.done;
      tell();
    });
    try {
      return await start(runId);
    } finally {
      clearTimeout(timer);
      endProgress();
      setDone(undefined);
    }
  };
  return { done, follow };
}
