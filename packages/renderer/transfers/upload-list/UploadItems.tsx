import { CloudUpload } from 'lucide-react';
import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { HintArea, PageState, Spinner, useVirtualRows } from '../../ui/index.ts';
import { rowLook, UploadItemRow } from './UploadItemRow.tsx';
import { uploadRows } from './uploadListStore.ts';
import { isActive } from './uploadRow.ts';
import type { UploadsView } from './uploadRows.ts';
import type { UploadActions } from './useUploadActions.tsx';

const rowHeight = 48;

/** The uploads themselves: the current ones, what is being prepared, and the earlier ones below their heading. */
export function UploadItems({ view, actions }: { view: UploadsView; actions: UploadActions }) {
  const { current, earlier, isPreparing } = view;
  const box = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const preparingAt = isPreparing ? current.length : -1;
  const headingAt = earlier.length > 0 ? current.length + (isPreparing ? 1 : 0) : -1;
  const count = Math.max(current.length + (isPreparing ? 1 : 0), headingAt + 1 + earlier.length);
  const { start, end, paddingTop, paddingBottom, measureRow } = useVirtualRows({
    count,
    estimatedRowHeight: rowHeight,
    overscan: 4,
    enabled: true,
    scrollRef: box,
    listRef: list,
  });
  useFollowing(box, current);

  const lineAt = (index: number): ReactNode => {
    if (index === preparingAt) return <Preparing key="preparing" />;
    if (index === headingAt) return <EarlierHeading key="earlier" count={earlier.length} />;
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
    <HintArea ref={box} tabIndex={-1} className="min-h-0 flex-1 overflow-y-auto p-1 outline-none">
      {count === 0 ? (
        <PageState
          variant="empty"
          icon={<CloudUpload />}
          title="No active or recent uploads"
          description="Files you upload will appear here."
          className="h-full"
        />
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
      <div>
        <p className="font-medium">Preparing uploads...</p>
        <p className="text-muted text-xs">Large file uploads are being prepared</p>
      </div>
    </li>
  );
}

function EarlierHeading({ count }: { count: number }) {
  return (
    <li className="flex h-12 flex-col justify-end px-3 pb-1.5 text-muted text-xs">
      <span className="font-medium">Earlier uploads ({count.toLocaleString()})</span>
      Excluded from the current upload totals.
    </li>
  );
}

/** Keeps the first upload that still runs in sight, and in the end the first that failed, until the user looks elsewhere. */
function useFollowing(box: RefObject<HTMLElement | null>, current: readonly number[]): void {
  const first = useRef({ index: 0, id: current[0] });
  const placedAt = useRef(0);
  useLayoutEffect(() => {
    const element = box.current;
    const isElsewhere = !element || Math.abs(element.scrollTop - placedAt.current) > 1;
    // A button must not slip away under the pointer.
    if (isElsewhere || element.matches(':hover, :focus-within')) return;
    let { index, id } = first.current;
    if (current[index] !== id) index = 0;
    while (index < current.length && hasStopped(current[index]!)) index++;
    first.current = { index, id: current[index] };
    const shown = index < current.length ? index : current.findIndex(hasFailed);
    if (shown < 0) return;
    // What has just ended stays above it.
    element.scrollTop = Math.max(0, shown - 1) * rowHeight;
    placedAt.current = element.scrollTop;
  });
}

const hasFailed = (id: number) => uploadRows.row(id)?.status === 'error';

function hasStopped(id: number): boolean {
  const row = uploadRows.row(id);
  return !row || !isActive(row);
}
