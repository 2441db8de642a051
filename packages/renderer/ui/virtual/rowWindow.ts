/** The rows of a long list that are mounted, and the space that stands in for the others. */
export interface RowWindow {
  /** The first mounted row. */
  start: number;
  /** One past the last mounted row. */
  end: number;
  paddingTop: number;
  paddingBottom: number;
}

/** Where a list is in its scrolling container, in pixels. */
export interface ListViewport {
  scrollTop: number;
  viewportHeight: number;
  /** How far below the top of the container's content the list begins. */
  listOffset: number;
}

interface RowWindowInput extends ListViewport {
  count: number;
  rowHeight: number;
  /** Rows to mount beyond the visible ones, above and below. */
  overscan: number;
}

/** The value when it is a finite number, else the fallback. */
export function finiteOr(value: unknown, fallback: number): number {
  return Number.isFinite(value) ? (value as number) : fallback;
}

/** The rows to mount. A list with rows has at least one mounted, wherever it is scrolled to. */
export function computeRowWindow(input: RowWindowInput): RowWindow {
  const count = Math.max(0, Math.floor(finiteOr(input.count, 0)));
  if (count === 0) return { start: 0, end: 0, paddingTop: 0, paddingBottom: 0 };
  const rowHeight = Math.max(1, finiteOr(input.rowHeight, 1));
  const overscan = Math.max(0, Math.floor(finiteOr(input.overscan, 0)));
  const viewportHeight = Math.max(0, finiteOr(input.viewportHeight, 0));
  // How far the list's top is above the viewport's; negative while the list begins below it.
  const above = finiteOr(input.scrollTop, 0) - finiteOr(input.listOffset, 0);

  const first = Math.floor(Math.max(0, above) / rowHeight);
  const visible = Math.ceil((viewportHeight + Math.min(0, above)) / rowHeight) + 1;
  const start = Math.min(count - 1, Math.max(0, first - overscan));
  const end = Math.min(count, Math.max(start + 1, first + Math.max(1, visible) + overscan));
  return { start, end, paddingTop: start * rowHeight, paddingBottom: (count - end) * rowHeight };
}

/** Whether the mounted rows come so close to the end of the loaded ones that more should be loaded. */
export function isNearListEnd({
  count,
  end,
  threshold,
}: {
  count: number;
  end: number;
  threshold: number;
}): boolean {
  return count <= 0 || end >= count - Math.max(0, threshold);
}

interface RowPosition extends ListViewport {
  index: number;
  rowHeight: number;
  /** Height of what covers the top of the viewport, such as a table's head. */
  scrollPaddingTop?: number;
}

/** The scroll offset that brings the whole row into view; undefined when it is there already. */
export function scrollOffsetForRow({
  index,
  rowHeight,
  scrollTop,
  viewportHeight,
  listOffset,
  scrollPaddingTop = 0,
}: RowPosition): number | undefined {
  const top = listOffset + index * rowHeight;
  const bottom = top + rowHeight;
  if (top < scrollTop + scrollPaddingTop) return Math.max(0, top - scrollPaddingTop);
  if (bottom > scrollTop + viewportHeight) return Math.max(0, bottom - viewportHeight);
  return undefined;
}
