import { useEffect, useEffectEvent, useRef, useState } from 'react';

/** Who has pressed no key for so many milliseconds wants to know what comes of the text. */
export const typingPause = 300;

interface SearchOptions {
  /** Names where the search looks: in another place, the same text is searched for again. */
  place?: string;
  /** Nothing is searched for while somebody types, but only by `searchNow`. */
  isHeld?: boolean;
}

interface TypedSearch<Found> {
  /** What came of the last search that ended. */
  found: Found | undefined;
  isSearching: boolean;
  /** Searches at once, and again. */
  searchNow: () => void;
  /** Waits no longer for the search that runs. */
  drop: () => void;
}

/** Searches for a text a moment after it was typed; not again for the one that was searched for last. `find` never fails. */
export function useTypedSearch<Found>(
  text: string,
  find: (pattern: string) => Promise<Found>,
  { place = '', isHeld = false }: SearchOptions = {},
): TypedSearch<Found> {
  const [found, setFound] = useState<Found>();
  const [isSearching, setIsSearching] = useState(false);
  const latest = useRef<{ pattern: string; place: string }>(undefined);

  const start = async (pattern: string) => {
    const started = { pattern, place };
    latest.current = started;
    setIsSearching(true);
    const outcome = await find(pattern);
    // A late reply must not take the place of a newer search.
    if (latest.current !== started) return;
    setFound(() => outcome);
    setIsSearching(false);
  };

  const startUnlessSearched = useEffectEvent((pattern: string, place: string) => {
    if (latest.current?.pattern !== pattern || latest.current.place !== place) start(pattern);
  });
  const pattern = text.trim();
  useEffect(() => {
    if (!pattern || isHeld) return;
    const timer = setTimeout(startUnlessSearched, typingPause, pattern, place);
    return () => clearTimeout(timer);
  }, [pattern, place, isHeld]);

  return {
    found,
    isSearching,
    searchNow: () => pattern && start(pattern),
    drop() {
      latest.current = undefined;
      setIsSearching(false);
    },
  };
}
