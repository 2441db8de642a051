/*
 * Draws the scrolling list of uploads, but puts only a range of its lines into the document. One
 * running index covers all lines: the current uploads, the preparing line if there is one, then
 * the heading and the earlier uploads. `useVirtualRows` gives the range to draw, and `lineAt`
 * turns each index in it back into a line, reading the row from the `uploadRows` store by its id.
 */
import { type ReactNode, useRef } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { HintArea, Spinner, useVirtualRows } from '../../ui/index.ts';
import { rowLook, UploadItemRow } from './UploadItemRow.tsx';
import { uploadRows } from './uploadListStore.ts';
import { useFollowedView } from './useFollowedView.ts';
import type { UploadActions } from './useUploadActions.tsx';

/**
 * In pixels. The lines are really this high, as their test checks, and `rowLook` has to change
 * along with it.
 */
const rowHeight = 28;

/** The uploads themselves: the current ones, what is being prepared, and the earlier ones below their heading. */
export function UploadItems({ actions }: { actions: UploadActions }) {
  const box = useRef<HTMLDivElement>(null);
  const { view, topRow } = useFollowedView(box);
  const { current, earlier, isPreparing } = view;
  const list = useRef<HTMLUListElement>(null);
  // No index is -1, so `lineAt` never matches a line that is absent.
  const preparingAt = isPreparing ? current.length : -1;
  const headingAt = earlier.length > 0 ? current.length + (isPreparing ? 1 : 0) : -1;
  // With 3 current uploads, the preparing line and 2 earlier uploads, `headingAt` is 4 and the
  // count 4 + 1 + 2 = 7. Without earlier uploads the second term is 0, and the first one decides.
  const count = Math.max(current.length + (isPreparing ? 1 : 0), headingAt + 1 + earlier.length);
  const { start, end, paddingTop, paddingBottom, measureRow } = useVirtualRows({
    count,
    estimatedRowHeight: rowHeight,
    overscan: 2,
    enabled: true,
    scrollRef: box,
    listRef: list,
    topRow,
  });

  const lineAt = (index: number): ReactNode => {
    if (index === preparingAt) return <Preparing key="preparing" />;
    if (index === headingAt) return <EarlierHeading key="earlier" count={earlier.length} />;
    // The heading takes an index of its own: with `headingAt` at 4, index 5 is the first earlier
    // upload.
    const id = index < current.length ? current[index]! : earlier[index - headingAt - 1]!;
    const row = uploadRows.row(id);
    if (!row) return null;
    return (
      <UploadItemRow
        key={id}
        id={id}
        row={row}
        actions={actions}
        position={index + 1}
        rowRef={index === start ? measureRow : undefined}
      />
    );
  };
  return (
    <HintArea ref={box} tabIndex={-1} className="min-h-0 overflow-y-auto px-1 py-0.5 outline-none">
      {count === 0 ? (
        <p className="flex h-compact items-center gap-2 px-3 text-xs">
          <span className="font-medium">No active or recent uploads</span>
          <span className="truncate text-muted">Files you upload will appear here.</span>
        </p>
      ) : (
        <ul ref={list} style={{ paddingTop, paddingBottom }}>
          {Array.from({ length: end - start }, (_, row) => lineAt(start + row))}
        </ul>
      )}
    </HintArea>
  );
}

function Preparing() {
  return (
    <li className={rowLook}>
      <Spinner className="text-muted" />
      <p className="truncate font-medium">Preparing uploads...</p>
      <p className="truncate text-muted text-xs">Large file uploads are being prepared</p>
    </li>
  );
}

function EarlierHeading({ count }: { count: number }) {
  return (
    <li className="flex h-compact items-center gap-2 px-3 text-muted text-xs">
      <span className="shrink-0 font-medium">Earlier uploads ({formatCount(count)})</span>
      <span className="truncate">Excluded from the current upload totals.</span>
    </li>
  );
}
