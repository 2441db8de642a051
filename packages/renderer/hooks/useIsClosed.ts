import { useCallback, useEffect, useRef } from 'react';

/** Answers whether the screen is gone by now: work that was begun there can neither ask nor tell the user anything in it. */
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
