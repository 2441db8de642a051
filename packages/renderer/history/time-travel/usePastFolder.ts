import type { Moment, PastFolderView } from '@corvane/bridge/history/timeTravel.ts';
import { useState } from 'react';
import { useTimeTravelSnapshot } from '../requests/useTimeTravel.ts';

/**
 * The folder at a moment, once one was picked: `current` is there as soon as it was read. `shown` is what was read last, and may be
 * another folder or another moment until then.
 */
export function usePastFolder(moment: Moment) {
  const reading = useTimeTravelSnapshot(moment);
  const [last, setLast] = useState<{ moment: Moment; view: PastFolderView }>();
  const current = reading.isPending || reading.isLoadingError ? undefined : reading;
  const shown = current ? { moment, view: current.data } : last;
  if (shown && shown.view !== last?.view) setLast(shown);
  return { reading, current, shown };
}
