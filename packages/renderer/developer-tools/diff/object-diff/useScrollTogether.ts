import { type UIEvent, useRef } from 'react';

/** Keeps two elements at the same place: wherever one is scrolled to, the other follows in the same frame. */
export function useScrollTogether() {
  const left = useRef<HTMLDivElement>(null);
  const right = useRef<HTMLDivElement>(null);
  /** Where one of them was taken to. It tells of that in the next frame, when the other may have moved on. */
  const taken = useRef<{ element: HTMLElement; scrollTop: number; scrollLeft: number }>(undefined);

  const onScroll = ({ currentTarget }: UIEvent<HTMLElement>) => {
    const { scrollTop, scrollLeft } = currentTarget;
    const { current: last } = taken;
    if (last?.element === currentTarget && last.scrollTop === scrollTop && last.scrollLeft === scrollLeft)
      return;
    const element = (currentTarget === left.current ? right : left).current!;
    element.scrollTo({ top: scrollTop, left: scrollLeft, behavior: 'instant' });
    taken.current = { element, scrollTop: element.scrollTop, scrollLeft: element.scrollLeft };
    // Its rows are drawn for the new place at once, too.
    element.dispatchEvent(new Event('scroll'));
  };
  return { left, right, onScroll };
}
