import { useLayoutEffect, useRef } from 'react';

/** Keeps the focus in the pane when the layout changes and what had it there is gone. */
export function useFocusAfter(layout: unknown) {
  const pane = useRef<HTMLDivElement>(null);
  const isInside = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is for a change of the layout
  useLayoutEffect(() => {
    // A tab takes its content away only after this effect.
    queueMicrotask(() => {
      if (isInside.current && document.activeElement === document.body)
        pane.current?.focus({ preventScroll: true });
    });
  }, [layout]);
  return {
    pane,
    watch: {
      onFocus() {
        isInside.current = true;
      },
      onBlur() {
        isInside.current = false;
      },
    },
  };
}
