import { useEffect, useEffectEvent, useRef, useState } from 'react';

/** Who has pressed no key for so many milliseconds wants to know what comes of the text. */
export const typingPause = 300;

interface TypedSearch<Found> {
  /** What came of the last search that ended. */
  found: Found | undefined;
  isSearching: boolean;
  /** Searches at once, and again. */
  searchNow: () => void;
}

/** Searches for a text a moment after it was typed; not again for the one that was searched for last. `find` never fails. */
export function useTypedSearch<Found>(
  text: string,
  find: (pattern: string) => Promise<Found>,
): TypedSearch<Found> {
  const [found, setFound] = useState<Found>();
  const [isSearching, setIsSearching] = useState(false);
  const latest = useRef<{ pattern: string }>(undefined);

  const start = async (pattern: string) => {
    const started = { pattern };
    latest.current = started;
    setIsSearching(true);
    const outcome = await find(pattern);
    // A late reply must not take the place of a newer search.
    if (latest.current !== started) return;
    setFound(() => outcome);
    setIsSearching(false);
  };

  const startUnlessSearched = useEffectEvent((pattern: string) => {
    if (latest.current?.pattern !== pattern) start(pattern);
  });
  const pattern = text.trim();
  useEffect(() => {
    if (!pattern) return;
    const timer = setTimeout(startUnlessSearched, typingPause, pattern);
    return () => clearTimeout(timer);
  }, [pattern]);

  return { found, isSearching, searchNow: () => pattern && start(pattern) };
}
