import { type RefObject, useEffect, useRef } from 'react';

/** Whether a dialog stands open, for what ends after it may have been closed. */
export function useIsSeen(isOpen: boolean): RefObject<boolean> {
  const isSeen = useRef(false);
  useEffect(() => {
    isSeen.current = isOpen;
    return () => {
      isSeen.current = false;
    };
  }, [isOpen]);
  return isSeen;
}
