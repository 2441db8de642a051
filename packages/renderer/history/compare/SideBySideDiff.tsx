/*
 * Draws a diff as a table with four cells to a row: number and text of the older side, then of the
 * newer. The rows are split into portions, each with its own `tbody`. A row with a `count` becomes
 * a fold of equal lines, which draws its lines with the same `Row` once opened. The side that can
 * be selected is kept in an attribute of the table, where the styles read it.
 */
import { ChevronRight } from 'lucide-react';
import { memo, useState } from 'react';
import {
  type DrawnLine,
  LineText,
  numberLook,
  type SideBySideRow,
  wrappedTextLook,
} from '../../line-diff/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import type { FoldedLines, TextComparison } from './compareTexts.ts';
import { inPortions, portionLook } from './portions.ts';

/** The text that the mouse does not select from stays out of what is copied. */
const selectionLook =
  'data-[side=older]:[&_td:nth-child(4)]:select-none data-[side=newer]:[&_td:nth-child(2)]:select-none';

/** The older text beside the newer one. */
export const SideBySideDiff = memo(({ rows }: { rows: TextComparison['split']['rows'] }) => (
  <table
    className={`relative block font-mono text-code ${selectionLook}`}
    onMouseDown={({ target, currentTarget }) => {
      // Pressing the mouse comes before selecting, so the side is set in time. Cells 0 and 1 are
      // the older side: a press in cell 3 sets `newer`, which takes the second cell of each row
      // out of the selection. A fold's only cell has index 0 and counts as older; a press outside
      // the cells changes nothing.
      const cell = (target as Element).closest('td');
      // Thousands of rows need not be drawn anew for it.
      if (cell) currentTarget.dataset.side = cell.cellIndex < 2 ? 'older' : 'newer';
    }}
  >
    <caption className="sr-only">Side-by-side diff</caption>
    {inPortions(rows).map(({ key, rows }) => (
      <tbody key={key} className={portionLook}>
        {rows.map((row, index) =>
          'count' in row ? (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a comparison never change
            <Folded key={index} lines={row} />
          ) : (
            <Row key={keyOf(row)} {...row} />
          ),
        )}
      </tbody>
    ))}
  </table>
));

type RowProps = SideBySideRow<DrawnLine>;

const keyOf = ({ left, right }: RowProps) => `${left?.leftLine} ${right?.rightLine}`;

/** Says how many equal lines there are, and shows them on demand. */
function Folded({ lines: { count, rows } }: { lines: FoldedLines }) {
  // Each fold has its own state, so opening one does not render the whole table again.
  const [isOpen, setIsOpen] = useState(false);
  const text = pluralizeCount(count, 'equal line');
  return (
    <>
      <tr className="block">
        <td colSpan={4} className="block select-none bg-info-surface px-2 py-0.5 text-info">
          {rows.length > 0 ? (
            <button
              type="button"
              aria-expanded={isOpen}
              className="group -mx-1 flex items-center gap-1 rounded-sm px-1 hover:underline"
              onClick={() => setIsOpen(!isOpen)}
            >
              {text}
              <ChevronRight
                aria-hidden
                className="size-4 transition-transform group-aria-expanded:rotate-90"
              />
            </button>
          ) : (
            text
          )}
        </td>
      </tr>
      {isOpen && rows.map((row) => <Row key={keyOf(row)} {...row} />)}
    </>
  );
}

/**
 * As a grid, a row no longer shares column widths with the table, so each row repeats the same
 * template to stay aligned with the others.
 */
function Row({ left, right }: RowProps) {
  return (
    <tr className="grid grid-cols-[6ch_minmax(0,1fr)_6ch_minmax(0,1fr)] [&>:nth-child(3)]:border-line [&>:nth-child(3)]:border-l">
      <Cells line={left} number={left?.leftLine} />
      <Cells line={right} number={right?.rightLine} />
    </tr>
  );
}

function Cells({ line, number }: { line: DrawnLine | undefined; number: number | undefined }) {
  // A missing line still takes two cells. Without them the other side would slide into the wrong
  // columns, and the rules that go by a cell's position would pick the wrong text.
  if (!line)
    return (
      <>
        <td className="bg-hover/60" />
        <td className="bg-hover/60" />
      </>
    );
  return (
    <>
      <td className={numberLook(line.type)}>{number}</td>
      <td className={wrappedTextLook(line.type)}>
        <LineText line={line} />
      </td>
    </>
  );
}
