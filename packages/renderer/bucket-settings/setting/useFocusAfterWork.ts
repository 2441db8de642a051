import { useEffect, useRef } from 'react';

/**
 * For a control that is off while it works: it gets the focus back then, unless the user has gone on to something else. What
 * also holds it has to end first.
 */
export function useFocusAfterWork(isWorking: boolean, isHeld = false) {
  const control = useRef<HTMLButtonElement>(null);
  const hasWorked = useRef(false);
  useEffect(() => {
    if (isWorking) hasWorked.current = true;
    else if (hasWorked.current && !isHeld) {
      hasWorked.current = false;
      if (document.activeElement?.contains(control.current)) control.current?.focus();
    }
  }, [isWorking, isHeld]);
  return control;
}
