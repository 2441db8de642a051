import { useLayoutEffect, useRef, useState } from 'react';

/** Lets an action run once at a time: while it runs, further calls do nothing, however quickly they come. */
export function useSingleFlight<Args extends unknown[]>(action: (...args: Args) => Promise<void>) {
  const isRunning = useRef(false);
  // A new record each time, so that its end is always drawn.
  const [state, setState] = useState({ isPending: false });
  // Not before the end shows: a dialog that has done its work would take one more click.
  useLayoutEffect(() => {
    isRunning.current = state.isPending;
  }, [state]);

  const run = async (...args: Args) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setState({ isPending: true });
    try {
      await action(...args);
    } finally {
      setState({ isPending: false });
    }
  };
  return { run, isPending: state.isPending };
}
