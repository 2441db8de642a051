/*
 * Draws a scrollable table of differences that can grow long, for rows of either kind of
 * comparison. The hook for virtual rows works out from the scroll box and the table body which
 * range to draw, and the padding of the body stands in for the rows left out. Callers give the
 * name of a row and may add columns.
 */
import type { PrefixRow } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import type { SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { type ReactNode, useRef } from 'react';
import { KeyName, useVirtualRows } from '../../ui/index.ts';

/**
 * Just the fields that both kinds of row share, so the table has to learn a row's name from its
 * caller.
 */
type Change = Pick<PrefixRow | SyncRow, 'status' | 'checksum'>;

interface Props<Row> {
  rows: readonly Row[];
  /**
   * Has to give a different name for each row, as it also serves as the React key.
   */
  nameOf: (row: Row) => string;
  /** Further columns: their headings, and what is said there of a row. */
  columns?: readonly (readonly [heading: string, tell: (row: Row) => ReactNode])[];
}

/**
 * Serves as the estimate for a row and as the padding at the top, where the sticky heading covers
 * the box.
 */
const rowHeight = 28;
/**
 * The table parts are laid out as blocks and the rows as flex boxes, so columns line up only
 * because the heading and the body share these classes.
 */
const rowLook = 'flex h-compact items-center gap-3 px-3';
const cellLook = 'w-24 shrink-0 text-left';

/** All files or objects that differ, of which only those in sight are drawn. */
export function ChangeTable<Row extends Change>({ rows, nameOf, columns = [] }: Props<Row>) {
  const box = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  // The range takes in start and leaves out end, as slice does below.
  const { start, end, paddingTop, paddingBottom, measureRow } = useVirtualRows({
    count: rows.length,
    estimatedRowHeight: rowHeight,
    enabled: true,
    scrollRef: box,
    listRef: body,
    scrollPaddingTop: rowHeight,
  });
  return (
    <div
      ref={box}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard
      tabIndex={0}
      className="max-h-[clamp(6rem,calc(100vh-41rem),20rem)] overflow-y-auto rounded-md border border-line"
    >
      <table aria-label="What differs" aria-rowcount={rows.length + 1} className="block text-xs *:block">
        <thead className="sticky top-0 z-10 bg-floating">
          <tr className={`${rowLook} border-line border-b text-muted`}>
            <th scope="col" className="min-w-0 flex-1 text-left font-medium">
              Name
            </th>
            {['Status', 'Checksum', ...columns.map(([heading]) => heading)].map((heading) => (
              <th key={heading} scope="col" className={`${cellLook} font-medium`}>
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <tbody ref={body} style={{ paddingTop, paddingBottom }}>
          {rows.slice(start, end).map((row, index) => {
            // The heading is row 1 for assistive technology, so the first data row has index 2;
            // with start at 40, the first drawn row is 42. The first drawn row is also the one
            // handed over for measuring.
            const name = nameOf(row);
            return (
              <tr
                key={name}
                ref={index === 0 ? measureRow : undefined}
                aria-rowindex={start + index + 2}
                className={`${rowLook} hover:bg-hover`}
              >
                <td title={visibleName(name)} className="flex min-w-0 flex-1">
                  <KeyName name={name} />
                </td>
                {/* Where both sides have something, that of one of them may be lost. */}
                <td className={`${cellLook} ${row.status.endsWith('-only') ? '' : 'text-warning'}`}>
                  {row.status.replace('-', ' ')}
                </td>
                <td className={`${cellLook} text-muted`}>{row.checksum}</td>
                {columns.map(([heading, tell]) => (
                  <td key={heading} className={cellLook}>
                    {tell(row)}
                  </td>
                ))}
              </tr>
            );
          })}
        </tbody>
      </table>
    </div>
  );
}
