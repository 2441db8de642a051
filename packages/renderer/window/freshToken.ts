import { useEffect, useEffectEvent, useRef } from 'react';

let last = 0;

/** A number that none was before it in this window; whoever receives a new one acts once. */
export function freshToken(): number {
  last += 1;
  return last;
}

/** Runs the handler once for each new token, and never for a missing one or the one it started with. */
export function useOpenRequest(token: number | undefined, handler: () => void): void {
  const handled = useRef(token);
  const run = useEffectEvent(handler);
  useEffect(() => {
    if (token === handled.current) return;
    handled.current = token;
    if (token) run();
  }, [token]);
}
