/*
 * Takes a change as a function, runs it behind a single-flight guard and turns its end, good or
 * bad, into one notice. While the dialog is there, that goes into `notice`, which the effect
 * clears after `lasts` milliseconds. Once the dialog is gone, a toast tells it instead.
 */
import { useEffect, useState } from 'react';
import { connectionKey } from '../connections/index.ts';
import { useIsClosed } from '../hooks/useIsClosed.ts';
import { useSingleFlight } from '../requests/index.ts';
import { useToast } from '../ui/index.ts';
import { failureNotice, type Notice } from './paneState.ts';
import { useOpenPlace } from './useOpenPlace.ts';

/** Runs one change at a time, and keeps how the last one has ended. */
export function useWork() {
  const { push } = useToast();
  const openPlace = useOpenPlace();
  const [notice, tell] = useState<Notice>();
  /** Another tool has taken the dialog's place, which ends nothing that runs. */
  const isGone = useIsClosed();

  const { run: work, isPending: isWorking } = useSingleFlight(async (change: () => Promise<Notice>) => {
    tell(undefined);
    // A rejected change becomes a notice, too, so both ways of telling it below also serve
    // failures.
    const end = await change().catch(failureNotice);
    if (!isGone()) return tell(end);
    const variant = end.variant === 'danger' ? 'error' : end.variant;
    const { result } = end;
    // Read now and not at the click, by which time the connection may be another.
    const connection = connectionKey();
    const action = result && { label: 'Open folder', onClick: () => openPlace(result, connection) };
    push({
      variant,
      title: 'Two-Pane Compare & Sync',
      message: end.message,
      duration: 600_000,
      ...(action && { action }),
    });
  });

  useEffect(() => {
    if (!notice?.lasts) return;
    // Clears only the notice it was started for.
    const timer = setTimeout(() => tell((now) => (now === notice ? undefined : now)), notice.lasts);
    return () => clearTimeout(timer);
  }, [notice]);

  return { notice, tell, work, isWorking };
}
