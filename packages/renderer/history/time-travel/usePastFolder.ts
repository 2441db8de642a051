import type { Moment, PastFolderView } from '@corvane/bridge/history/timeTravel.ts';
import { useState } from 'react';
import { useTimeTravelSnapshot } from '../requests/useTimeTravel.ts';

/** A folder at a moment: `current` once it was read. Until then `shown` may be another one, which was read before. */
export function usePastFolder(moment: Moment) {
  const reading = useTimeTravelSnapshot(moment);
  const [last, setLast] = useState<{ moment: Moment; view: PastFolderView }>();
  const current = reading.isPending || reading.isLoadingError ? undefined : reading;
  const shown = current ? { moment, view: current.data } : last;
  if (shown && shown.view !== last?.view) setLast(shown);
  return { reading, current, shown };
}
