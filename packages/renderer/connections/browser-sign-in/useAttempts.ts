import { useEffect, useRef, useState } from 'react';

interface Attempts {
  /** Ends the attempt before, and answers the signal of the new one. */
  begin(): AbortSignal;
  /** Ends the latest attempt, if there is one. */
  end(): void;
}

/**
 * Tells the latest attempt of a dialog from those before it: its signal is aborted by the next one, and when the dialog
 * closes or is gone. An answer that comes after that changes nothing.
 */
export function useAttempts(open: boolean): Attempts {
  const latest = useRef<AbortController>(undefined);
  const [attempts] = useState<Attempts>(() => ({
    begin() {
      latest.current?.abort();
      latest.current = new AbortController();
      return latest.current.signal;
    },
    end: () => latest.current?.abort(),
  }));
  useEffect(() => (open ? attempts.end : undefined), [open, attempts]);
  return attempts;
}

/** Settles after so many milliseconds, or as soon as the signal is aborted. */
export async function pause(milliseconds: number, signal: AbortSignal): Promise<void> {
  if (signal.aborted) return;
  const { promise, resolve } = Promise.withResolvers<unknown>();
  const timer = setTimeout(resolve, milliseconds);
  signal.addEventListener('abort', resolve);
  await promise;
  clearTimeout(timer);
  signal.removeEventListener('abort', resolve);
}
