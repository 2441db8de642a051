import {
  memo,
  type RefObject,
  useDeferredValue,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { Checkbox, isNearListEnd, useVirtualRows } from '../../ui/index.ts';
import { ObjectTableFrame } from '../frame/ObjectTableFrame.tsx';
import type { ObjectListItem } from '../listing/listItem.ts';
import type { ObjectSort, SortColumn } from '../listing/sortObjects.ts';
import { formatCount } from '../rows/formatObjectSize.ts';
import type { ItemActions } from '../rows/itemActions.ts';
import { ObjectRow } from '../rows/ObjectRow.tsx';
import { ColumnHead, columnClasses, ObjectTable } from '../rows/ObjectTable.tsx';
import { SortableHeaderCell } from './SortableHeaderCell.tsx';

/** In pixels; the column headings are as high. */
const rowHeight = 32;
/** More is loaded when so many loaded rows are left below those in sight. */
const rowsAhead = 300;

/** What the keys need of the table. */
export interface TableHandle {
  scrollToRow: (index: number) => void;
  /** How many rows a Page key moves by. */
  pageRows: () => number;
}

interface Props {
  handle: RefObject<TableHandle | null>;
  /** The scrolling container. */
  box: RefObject<HTMLElement | null>;
  label: string;
  items: readonly ObjectListItem[];
  actions: ItemActions;
  sort: ObjectSort | undefined;
  onSort: (column: SortColumn) => void;
  selected: ReadonlySet<string>;
  isAllSelected: boolean;
  onToggleAll: () => void;
  /** The object that the Inspector shows. */
  inspectedKey: string | undefined;
  deletedKeys: ReadonlySet<string>;
  /** Whether the list grows as it is scrolled; only the rows in sight are mounted then. */
  isContinuous: boolean;
  /** How many objects are loaded, while there are more. */
  partOf: number | undefined;
  /** Given while the next page may be read. */
  onNearEnd: (() => void) | undefined;
  /** Told when rows may have come or gone. */
  onDrawn: () => void;
}

/** The table of the shown objects. */
export const BrowserTable = memo(function BrowserTable(props: Props) {
  const { handle, box, label, items, actions, selected, isAllSelected, isContinuous, partOf } = props;
  const { sort, onSort, onNearEnd, onDrawn } = props;
  const sorting = { sort, onSort, partOf };
  const body = useRef<HTMLTableSectionElement>(null);

  // Before the rows in sight are measured: the folder before this one may have been scrolled.
  useLayoutEffect(() => {
    if (box.current) box.current.scrollTop = 0;
  }, [box]);
  const rows = useVirtualRows({
    count: items.length,
    estimatedRowHeight: rowHeight,
    // First the rows in sight, then those around them.
    overscan: useDeferredValue(15, 1),
    enabled: isContinuous,
    scrollRef: box,
    listRef: body,
    scrollPaddingTop: rowHeight,
  });
  const { start, end, paddingTop, paddingBottom, measureRow, scrollToIndex } = rows;

  useImperativeHandle(handle, () => ({
    scrollToRow: scrollToIndex,
    pageRows: () => Math.max(1, Math.floor((box.current?.clientHeight ?? 400) / rows.rowHeight) - 1),
  }));
  useLayoutEffect(onDrawn);

  const isNearEnd = isNearListEnd({ count: items.length, end, threshold: rowsAhead });
  useEffect(() => {
    if (isNearEnd) onNearEnd?.();
  }, [isNearEnd, onNearEnd]);

  return (
    <ObjectTableFrame>
      <ObjectTable aria-label={label} aria-rowcount={isContinuous ? items.length + 1 : undefined}>
        <thead>
          <tr>
            <ColumnHead column="select" className="text-center">
              <Checkbox
                aria-label="Select all loaded objects"
                title={
                  partOf === undefined
                    ? undefined
                    : `Selects the ${formatCount(items.length)} loaded objects, not objects that are still unlisted`
                }
                checked={isAllSelected || (selected.size > 0 && 'indeterminate')}
                onCheckedChange={props.onToggleAll}
                className="align-middle"
              />
            </ColumnHead>
            <td className={columnClasses.icon} />
            <SortableHeaderCell column="name" label="Name" {...sorting} />
            <SortableHeaderCell column="size" label="Size" {...sorting} />
            <SortableHeaderCell column="lastModified" label="Last modified" {...sorting} />
            <ColumnHead column="actions">
              <span className="pr-2">Actions</span>
            </ColumnHead>
          </tr>
        </thead>
        <tbody ref={body}>
          <Spacer height={paddingTop} />
          {items.slice(start, end).map((item, index) => (
            <ObjectRow
              key={item.key}
              item={item}
              rowIndex={start + index}
              rowRef={index === 0 ? measureRow : undefined}
              disableMotion
              isSelected={selected.has(item.key)}
              isInspected={item.key === props.inspectedKey}
              isDeletePending={props.deletedKeys.has(item.key)}
              {...actions}
            />
          ))}
          <Spacer height={paddingBottom} />
        </tbody>
      </ObjectTable>
    </ObjectTableFrame>
  );
});

/** Stands for the rows that are not mounted. */
function Spacer({ height }: { height: number }) {
  if (height === 0) return null;
  return (
    <tr aria-hidden>
      <td colSpan={6} className="p-0" style={{ height }} />
    </tr>
  );
}
