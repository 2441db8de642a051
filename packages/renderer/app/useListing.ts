/*
 * Keeps the bucket listing for the component that uses it: it is read on mount, on `refresh` and
 * on the refresh keys, and `afterReply` works each reply into the listing before it.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { type AppApi, afterReply, type BucketsReply, type Listing } from './listing.ts';
import { text } from './text.ts';

/** The buckets of the current connection, read at once and again on `refresh`; one request at a time. */
export function useListing(api: AppApi) {
  const [listing, setListing] = useState<Listing>({ state: 'loading' });
  const [busy, setBusy] = useState(false);
  // A ref changes at once, while `busy` changes only with the next render, so two calls in a row
  // could both get past it.
  const running = useRef(false);

  const refresh = useCallback(async () => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    const reply = await api
      .refreshBuckets()
      .catch((error: Error): BucketsReply => ({ success: false, error: error.message }));
    setListing((before) => afterReply(before, reply, text.unknownError));
    setBusy(false);
    running.current = false;
  }, [api]);

  useEffect(() => {
    refresh();
    const onKeyDown = (event: KeyboardEvent) => {
      if (!asksForRefresh(event)) return;
      // Keeps the window itself from reloading, even when a request is running and `refresh` does
      // nothing.
      event.preventDefault();
      refresh();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [refresh]);

  return { listing, busy, refresh };
}

/** F5, and Ctrl or Cmd with R. */
function asksForRefresh({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  if (altKey || shiftKey) return false;
  return ctrlKey || metaKey ? key.toLowerCase() === 'r' : key === 'F5';
}
