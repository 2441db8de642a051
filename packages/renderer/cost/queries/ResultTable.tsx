import type { ResultRow } from '@corvane/bridge/cost/athena.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useRef } from 'react';
import { TableHead, useVirtualRows } from '../../ui/index.ts';

interface Props {
  /** Its accessible name. */
  label?: string;
  /** The type is missing where the service does not tell it. */
  columns: readonly { label: string; type?: string }[];
  rows: readonly ResultRow[];
}

/** What a query has found. Of any number of rows only those in sight are drawn. */
export function ResultTable({ label = 'Results', columns, rows }: Props) {
  const scroller = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  // From the first rows alone, so that columns keep their widths while others come into sight.
  const firstRows = rows.slice(0, 100);
  const placed = columns.map(({ label, type }, place) => ({
    label: visibleName(label),
    type,
    place,
    width: widthOf(label, place, firstRows),
  }));
  const { start, end, paddingTop, paddingBottom } = useVirtualRows({
    count: rows.length,
    estimatedRowHeight: 28,
    enabled: true,
    scrollRef: scroller,
    listRef: body,
    scrollPaddingTop: 28,
  });
  return (
    <div
      ref={scroller}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
      tabIndex={0}
      className="min-h-48 flex-1 overflow-auto rounded-lg border border-line bg-surface -outline-offset-2"
    >
      <table
        aria-label={label}
        aria-rowcount={rows.length + 1}
        className="min-w-full table-fixed select-text border-separate border-spacing-0 text-xs"
        style={{ width: `${placed.reduce((sum, { width }) => sum + width, 0)}ch` }}
      >
        <thead>
          <tr>
            {placed.map(({ label, type, place, width }) => (
              <TableHead
                key={place}
                title={type ? `${label} (${type})` : label}
                style={{ width: `${width}ch` }}
                className="sticky top-0 z-10 h-7 truncate bg-surface"
              >
                {label}
              </TableHead>
            ))}
          </tr>
        </thead>
        <tbody ref={body}>
          <Gap height={paddingTop} />
          {Array.from({ length: end - start }, (_, index) => start + index).map((row) => (
            <tr key={row} aria-rowindex={row + 2} className="hover:bg-hover">
              {placed.map(({ place }) => (
                <Cell key={place} text={rows[row]![place] ?? null} />
              ))}
            </tr>
          ))}
          <Gap height={paddingBottom} />
        </tbody>
      </table>
    </div>
  );
}

/** A cell can hold a whole document, of which nobody reads more in a table. */
const longestShown = 1000;

function Cell({ text }: { text: string | null }) {
  const shown = text === null ? undefined : visibleName(text.slice(0, longestShown));
  return (
    <td title={shown} className="h-7 truncate whitespace-pre border-line border-b px-3">
      {shown ?? <span className="text-muted italic">NULL</span>}
    </td>
  );
}

/** Stands for the rows out of sight. */
function Gap({ height }: { height: number }) {
  return height > 0 && <tr aria-hidden style={{ height }} />;
}

/** In characters, with room for the cell's own space. */
function widthOf(label: string, place: number, rows: readonly ResultRow[]): number {
  const lengths = rows.map((row) => row[place]?.length ?? 4);
  return Math.min(60, Math.max(8, label.length, ...lengths)) + 4;
}
