/*
 * Renders the items as table rows, either all of them or, for a continuous list, just the range
 * that `useVirtualRows` gives, with padding in place of the rest. The parent owns the scroll box
 * and steers the table through `handle`, which scrolls to a row and works out where a key leads.
 * The end of the mounted range goes to `useNearEnd`, and `onDrawn` runs after each render of the
 * table.
 */
import { memo, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { useVirtualRows } from '../../ui/index.ts';
import { ObjectTableFrame } from '../frame/ObjectTableFrame.tsx';
import { ObjectRow } from '../rows/ObjectRow.tsx';
import { ColumnHead, columnClasses, ObjectTable } from '../rows/ObjectTable.tsx';
import { rowAfterKey } from '../sidebar/walkThroughRows.ts';
import { type ListViewProps, useNearEnd, useStartAtTop } from './listView.ts';
import { SelectAllBox } from './SelectAllBox.tsx';
import { SortableHeaderCell } from './SortableHeaderCell.tsx';

/** In pixels; the column headings are as high. */
const rowHeight = 32;

interface Props extends ListViewProps {
  /** Whether the list grows as it is scrolled; only the rows in sight are mounted then. */
  isContinuous: boolean;
}

/** The table of the shown objects. */
export const BrowserTable = memo(function BrowserTable(props: Props) {
  // `box` is the parent's scrolling element; the table reads its height but does not create it.
  const { handle, box, label, items, actions, selected, isContinuous, partOf } = props;
  const { sort, onSort, onDrawn } = props;
  const sorting = { sort, onSort, partOf };
  const body = useRef<HTMLTableSectionElement>(null);

  useStartAtTop(box);
  // The range is worked out from the scroll box, while `body` tells where the rows begin. The
  // padding at the top is one row, as high as the column headings.
  const rows = useVirtualRows({
    count: items.length,
    estimatedRowHeight: rowHeight,
    overscan: useOverscan(),
    enabled: isContinuous,
    scrollRef: box,
    listRef: body,
    scrollPaddingTop: rowHeight,
  });
  // `end` is exclusive, as `slice` takes it. A row's index in the full list is therefore `start`
  // plus its place in the slice, and only the first mounted row is measured.
  const { start, end, paddingTop, paddingBottom, measureRow, scrollToIndex } = rows;

  // Without a dependency list the handle is made anew on each render, so `rowAfter` works with the
  // current number of items and row height.
  useImperativeHandle(handle, () => ({
    scrollToRow: scrollToIndex,
    rowAfter(key, index) {
      // A page is one row less than fits, so that one row stays in sight as a guide: 400 pixels at
      // 32 each hold 12 rows and give a step of 11. The lower bound keeps a very low box from
      // giving a step of 0 or less.
      const pageRows = Math.max(1, Math.floor((box.current?.clientHeight ?? 400) / rows.rowHeight) - 1);
      return rowAfterKey(key, index, items.length, pageRows);
    },
  }));
  // Has no dependency list on purpose of the contract: it runs after every render of this table,
  // before the browser paints.
  useLayoutEffect(onDrawn);

  useNearEnd(props, end);

  // A continuous list has only part of its rows in the document, so it states the full count, plus
  // one for the headings: 500 items give 501.
  return (
    <ObjectTableFrame>
      <ObjectTable aria-label={label} aria-rowcount={isContinuous ? items.length + 1 : undefined}>
        <thead>
          <tr>
            <ColumnHead column="select" className="text-center">
              <SelectAllBox {...props} />
            </ColumnHead>
            <td className={columnClasses.icon} />
            <SortableHeaderCell column="name" label="Name" {...sorting} />
            <SortableHeaderCell column="size" label="Size" {...sorting} />
            <SortableHeaderCell column="lastModified" label="Last modified" {...sorting} />
            <ColumnHead column="actions">Actions</ColumnHead>
          </tr>
        </thead>
        <tbody ref={body} style={{ paddingTop, paddingBottom }}>
          {items.slice(start, end).map((item, index) => (
            <ObjectRow
              key={item.key}
              item={item}
              rowIndex={start + index}
              rowRef={index === 0 ? measureRow : undefined}
              isSelected={selected.has(item.key)}
              isInspected={item.key === props.inspectedKey}
              isDeletePending={props.deletedKeys.has(item.key)}
              isDownloadPending={props.downloadedKeys.has(item.key)}
              {...actions}
            />
          ))}
        </tbody>
      </ObjectTable>
    </ObjectTableFrame>
  );
});

/** How many rows to mount around those in sight: more once these have been painted, so that a folder shows sooner. */
function useOverscan(): number {
  const [overscan, setOverscan] = useState(1);
  useEffect(() => {
    // Runs when the browser is idle, or after 200 ms at the latest if it stays busy. The cleanup
    // keeps an unmounted table from setting state.
    const work = requestIdleCallback(() => setOverscan(6), { timeout: 200 });
    return () => cancelIdleCallback(work);
  }, []);
  return overscan;
}
