import { useEffect, useRef } from 'react';

/** For a control that is off while it works: it gets the focus back then, unless the user has gone on to something else. */
export function useFocusAfterWork(isWorking: boolean) {
  const control = useRef<HTMLButtonElement>(null);
  const hasWorked = useRef(false);
  useEffect(() => {
    if (hasWorked.current && !isWorking && document.activeElement?.contains(control.current))
      control.current?.focus();
    hasWorked.current = isWorking;
  }, [isWorking]);
  return control;
}
