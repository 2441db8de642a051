import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { computeRowWindow, type ListViewport, type RowWindow, scrollOffsetForRow } from './rowWindow.ts';

/** The height that a container is taken to have before it is measured. */
const DEFAULT_VIEWPORT_HEIGHT = 1200;

interface VirtualRowsOptions {
  count: number;
  estimatedRowHeight: number;
  /** Rows to mount beyond the visible ones, above and below. */
  overscan?: number;
  /** False mounts all rows. */
  enabled: boolean;
  /** The scrolling container. */
  scrollRef: RefObject<HTMLElement | null>;
  /** The element that holds the rows; other content of the container may stand before it. */
  listRef: RefObject<HTMLElement | null>;
  /** Height of what covers the container's top, such as a table's head. */
  scrollPaddingTop?: number;
  /** Each new row given here comes to the container's top as it is drawn. */
  topRow?: number | undefined;
}

export interface VirtualRows extends RowWindow {
  rowHeight: number;
  isScrolled: boolean;
  /** To be the `ref` of the first mounted row, whose height all rows have. */
  measureRow: (row: Element | null) => void;
  /** Brings a row fully into view. */
  scrollToIndex: (index: number) => void;
}

/** Reads where the list is in its container now. */
export function measureListViewport(container: HTMLElement, list: HTMLElement | null): ListViewport {
  const { scrollTop, clientHeight } = container;
  const listOffset = list
    ? list.getBoundingClientRect().top - container.getBoundingClientRect().top + scrollTop
    : 0;
  return { scrollTop, viewportHeight: clientHeight, listOffset };
}

/**
 * Keeps only the rows in sight of a long list mounted, all of one height. The component is redrawn when other rows
 * come into its window, not whenever it scrolls.
 */
export function useVirtualRows({
  count,
  estimatedRowHeight,
  overscan = 12,
  enabled,
  scrollRef,
  listRef,
  scrollPaddingTop = 0,
  topRow,
}: VirtualRowsOptions): VirtualRows {
  const [rowHeight, setRowHeight] = useState(estimatedRowHeight);
  // A container that was there before the list is known at once, and the first rows are the right ones.
  const [container, setContainer] = useState(() => scrollRef.current);
  // The place that the mounted rows were chosen for. The list may have moved since, but still needs the same rows.
  const [viewport, setViewport] = useState<ListViewport>(() => ({
    scrollTop: 0,
    viewportHeight: container?.clientHeight || DEFAULT_VIEWPORT_HEIGHT,
    listOffset: container ? scrollPaddingTop : 0,
  }));
  const [placedRow, setPlacedRow] = useState<number>();
  if (topRow !== placedRow) {
    setPlacedRow(topRow);
    // Its neighbours are drawn with it, not only once the container has scrolled there.
    if (topRow !== undefined) {
      const lastTop = count * rowHeight - viewport.viewportHeight;
      const top = Math.max(0, Math.min(topRow * rowHeight, lastTop));
      setViewport({ ...viewport, scrollTop: viewport.listOffset + top });
    }
  }
  const drawn = { count, rowHeight, overscan, viewport, scrollPaddingTop };
  const latest = useRef(drawn);

  useLayoutEffect(() => {
    latest.current = drawn;
    // Asked first, since setting the same state can cost a redraw.
    if (scrollRef.current !== container) setContainer(scrollRef.current);
  });

  const moveTo = useCallback((next: ListViewport) => {
    // A hidden container has no height; it will show the same rows again.
    if (next.viewportHeight === 0 && next.scrollTop === 0) return;
    const { viewport: before, ...rows } = latest.current;
    const now = computeRowWindow({ ...rows, ...next });
    const shown = computeRowWindow({ ...rows, ...before });
    const same = now.start === shown.start && now.end === shown.end;
    if (!same || next.scrollTop > 0 !== before.scrollTop > 0) setViewport(next);
  }, []);

  useLayoutEffect(() => {
    if (placedRow !== undefined && container) container.scrollTop = latest.current.viewport.scrollTop;
  }, [placedRow, container]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows or heights call for a new measurement
  useLayoutEffect(() => {
    if (enabled && container) moveTo(measureListViewport(container, listRef.current));
  }, [enabled, container, listRef, moveTo, count, rowHeight]);

  useEffect(() => {
    if (!enabled || !container) return;
    let frame = 0;
    const measure = () => {
      frame = 0;
      // At once, so that the rows are there in the frame that shows the new place.
      flushSync(() => moveTo(measureListViewport(container, listRef.current)));
    };
    const request = () => {
      frame ||= requestAnimationFrame(measure);
    };
    const resizes = new ResizeObserver(request);
    resizes.observe(container);
    container.addEventListener('scroll', request, { passive: true });
    return () => {
      cancelAnimationFrame(frame);
      resizes.disconnect();
      container.removeEventListener('scroll', request);
    };
  }, [enabled, container, listRef, moveTo]);

  const measureRow = useCallback((row: Element | null) => {
    const height = row?.getBoundingClientRect().height ?? 0;
    if (height > 0 && Math.abs(height - latest.current.rowHeight) > 0.5) setRowHeight(height);
  }, []);

  const scrollToIndex = useCallback(
    (index: number) => {
      const element = scrollRef.current;
      if (!element) return;
      const place = measureListViewport(element, listRef.current);
      const scrollTop = scrollOffsetForRow({ index, ...latest.current, ...place });
      if (scrollTop === undefined) return;
      element.scrollTop = scrollTop;
      moveTo({ ...place, scrollTop });
    },
    [scrollRef, listRef, moveTo],
  );

  const rows = enabled
    ? { ...computeRowWindow({ ...drawn, ...viewport }), isScrolled: viewport.scrollTop > 0 }
    : { start: 0, end: count, paddingTop: 0, paddingBottom: 0, isScrolled: false };
  return { ...rows, rowHeight, measureRow, scrollToIndex };
}
