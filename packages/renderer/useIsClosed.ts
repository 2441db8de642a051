import { useCallback, useEffect, useRef } from 'react';

/** Answers whether the screen is gone by now: work that was begun there asks the user nothing any more. */
export function useIsClosed(): () => boolean {
  const isClosed = useRef(false);
  useEffect(() => {
    isClosed.current = false;
    return () => {
      isClosed.current = true;
    };
  }, []);
  return useCallback(() => isClosed.current, []);
}
