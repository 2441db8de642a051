import { useEffect, useRef, useState } from 'react';

const shownMs = 2500;

/** Refreshes, and says for a moment how that went; of several refreshes, only for the latest. */
export function useRefreshStatus(
  onRefresh: (() => void | Promise<void>) | undefined,
  /** The list could not be read, even if the refresh itself did not fail. */
  hasFailed: boolean,
): [status: string, refresh: () => Promise<void>] {
  const [status, setStatus] = useState({ text: '' });
  const latest = useRef(0);
  const failed = useRef(hasFailed);
  useEffect(() => {
    failed.current = hasFailed;
  }, [hasFailed]);

  useEffect(() => {
    if (!status.text) return;
    const timer = setTimeout(() => setStatus({ text: '' }), shownMs);
    return () => clearTimeout(timer);
  }, [status]);

  const refresh = async () => {
    latest.current += 1;
    const run = latest.current;
    setStatus({ text: '' });
    const isDone = await Promise.resolve(onRefresh?.()).then(
      () => true,
      () => false,
    );
    // By then, the failure of the list is known here.
    await new Promise((resolve) => setTimeout(resolve));
    if (run === latest.current)
      setStatus({ text: isDone && !failed.current ? 'Refreshed' : 'Refresh failed' });
  };
  return [status.text, refresh];
}
