/*
 * Shows the uploads in a scrolling table that draws only the rows near the visible part.
 * `useVirtualRows` turns the scroll position into a range, the rows of that range are cut from the
 * list, and two empty rows above and below keep the full height. Sorting and selection are held by
 * the parent: the table receives an ordered list and a set of ids, and reports clicks.
 */
import type { ParkedUpload } from '@corvane/bridge/cost/multipartWaste.ts';
import { ArrowDown, ArrowUp } from 'lucide-react';
import { type ComponentProps, useRef } from 'react';
import {
  Checkbox,
  HintArea,
  mergeClassNames,
  Table,
  TableBody,
  TableHead,
  TableHeader,
  TableRow,
  useVirtualRows,
} from '../../ui/index.ts';
import { ParkedUploadRow } from './ParkedUploadRow.tsx';
import { idOf, type SortColumn, type UploadOrder } from './parkedUploads.ts';

/** In pixels, as the rows' own classes say. */
const [rowHeight, headHeight] = [52, 36];

/**
 * The picked props are not named by the table but gathered in `row` and spread onto each row, so
 * one added here reaches the rows without further change.
 */
interface Props
  extends Pick<ComponentProps<typeof ParkedUploadRow>, 'isHeld' | 'hasPrices' | 'onToggle' | 'onAbort'> {
  /**
   * Already in the order to show; `order` only marks the heading.
   */
  uploads: readonly ParkedUpload[];
  order: UploadOrder;
  /**
   * Reports just the column; the parent works out the direction.
   */
  onSort: (column: SortColumn) => void;
  /** By `idOf`. */
  selected: ReadonlySet<string>;
  /** Whether all are selected that can be, and whether any can. */
  allSelected: boolean | 'indeterminate';
  /**
   * False if every upload is owned or there are none, which disables the box in the head.
   */
  canSelect: boolean;
  onToggleAll: () => void;
}

/** The unfinished uploads of a bucket, of which there may be 20,000. */
export function ParkedUploadsTable({
  uploads,
  order,
  onSort,
  selected,
  allSelected,
  canSelect,
  onToggleAll,
  ...row
}: Props) {
  const box = useRef<HTMLElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  // The heights have to agree with the classes: `h-13` on the cells is 52 pixels and `h-9` on the
  // head is 36, at the usual 4 pixels a step. If a class changes, its number must too, or the
  // estimated positions drift. The head is sticky and covers the top of the box, hence the
  // padding.
  const { start, end, paddingTop, paddingBottom, measureRow } = useVirtualRows({
    count: uploads.length,
    estimatedRowHeight: rowHeight,
    overscan: 4,
    enabled: true,
    scrollRef: box,
    listRef: body,
    scrollPaddingTop: headHeight,
  });
  const heading = { order, onSort };
  // `aria-rowcount` gives the full number, as most rows of a long list are not in the page: 20,000
  // uploads and the head make 20,001. The layout is fixed, so the head's cells set the column
  // widths, and the key, having none, takes what is left.
  return (
    <section
      ref={box}
      aria-label="Incomplete multipart uploads"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
      tabIndex={0}
      className="max-h-[55dvh] min-h-48 overflow-auto rounded-lg border border-line bg-surface"
    >
      <HintArea>
        <Table className="min-w-200 table-fixed" aria-rowcount={uploads.length + 1}>
          <TableHeader>
            <TableRow className="*:sticky *:top-0 *:z-10 *:h-9 *:bg-surface">
              <TableHead className="w-10 text-center">
                <Checkbox
                  aria-label="Select all uploads that can be aborted"
                  checked={allSelected}
                  disabled={row.isHeld || !canSelect}
                  onCheckedChange={onToggleAll}
                />
              </TableHead>
              <SortableHeader column="key" label="Key" {...heading} />
              <SortableHeader column="age" label="Age" className="w-28" {...heading} />
              <TableHead className="w-16 text-right">Parts</TableHead>
              <SortableHeader column="size" label="Bytes parked" className="w-30 text-right" {...heading} />
              {row.hasPrices && (
                <SortableHeader column="cost" label="Est. $/mo" className="w-26 text-right" {...heading} />
              )}
              <TableHead className="w-32">Storage</TableHead>
              <TableHead className="w-20 text-center">Actions</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody ref={body}>
            <Gap height={paddingTop} />
            {uploads.slice(start, end).map((upload, index) => (
              <ParkedUploadRow
                key={idOf(upload)}
                upload={upload}
                rowRef={index === 0 ? measureRow : undefined}
                isSelected={selected.has(idOf(upload))}
                {...row}
              />
            ))}
            <Gap height={paddingBottom} />
          </TableBody>
        </Table>
      </HintArea>
    </section>
  );
}

/** Stands for the rows that are out of sight. */
function Gap({ height }: { height: number }) {
  // At a height of 0 this yields false, which React does not draw, so no empty row is left at
  // either end of the list.
  return height > 0 && <tr aria-hidden style={{ height }} />;
}

interface HeaderProps {
  column: SortColumn;
  label: string;
  order: UploadOrder;
  onSort: (column: SortColumn) => void;
  className?: string;
}

function SortableHeader({ column, label, order, onSort, className }: HeaderProps) {
  // Just the sorted column shows an arrow and a direction; the others report 'none' to screen
  // readers.
  const isSorted = order.column === column;
  const Icon = order.isAscending ? ArrowUp : ArrowDown;
  return (
    <TableHead
      aria-sort={isSorted ? (order.isAscending ? 'ascending' : 'descending') : 'none'}
      className={className}
    >
      <button
        type="button"
        onClick={() => onSort(column)}
        className={mergeClassNames('inline-flex h-6 items-center gap-1 rounded-sm hover:text-ink')}
      >
        {label}
        {isSorted && <Icon aria-hidden className="size-3.5 text-accent" />}
      </button>
    </TableHead>
  );
}
