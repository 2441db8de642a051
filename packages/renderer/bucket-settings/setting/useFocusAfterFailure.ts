import { useEffect, useRef } from 'react';

/**
 * For the button that saves: a failure gives it the focus back, which it lost while it was at work, and so brings it into
 * sight, with the reason above it.
 */
export function useFocusAfterFailure(
  { isPending, problem }: { isPending: boolean; problem: string },
  isHeld = false,
) {
  const button = useRef<HTMLButtonElement>(null);
  const hasFailed = !isPending && !isHeld && problem !== '';
  useEffect(() => {
    // Who has gone on to something else stays there.
    if (hasFailed && document.activeElement?.contains(button.current)) button.current?.focus();
  }, [hasFailed]);
  return button;
}
