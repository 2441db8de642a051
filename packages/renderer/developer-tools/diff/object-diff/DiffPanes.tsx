/*
 * Draws a finished text diff as two panes whose rows have the same index on both sides. The parent
 * makes one pair of scroll refs and one handler, and hands them to the panes so that they move
 * together. Each pane asks for the range of rows in sight and draws those, with padding in place
 * of the rest. A row takes its line number from the diff first, and its text is worked out just
 * when there is a line to show.
 */
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { type CSSProperties, memo, type RefObject, type UIEventHandler, useId, useRef } from 'react';
import { LineText, numberLook, textLook } from '../../../line-diff/index.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { ItemName, useVirtualRows } from '../../../ui/index.ts';
import { mostRows, type TextDiff } from './diffTexts.ts';
import { drawRow, mostCharacters } from './drawRow.ts';
import { useScrollTogether } from './useScrollTogether.ts';

interface Props {
  diff: TextDiff;
  left: ObjectAddress;
  right: ObjectAddress;
}

/** Two texts beside each other, where lines that are the same stand level. */
export function DiffPanes({ diff, left, right }: Props) {
  const together = useScrollTogether();
  const { added, removed, unchanged, approximate } = diff.stats;
  // A line that is the same on both sides shares one row, and an added or removed line has a row
  // to itself. One added, one removed and two unchanged lines make 4 rows.
  const count = added + removed + unchanged;
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-2">
      {approximate && (
        <p className="text-muted text-xs">
          These texts differ too much for a minimal diff; where they do, more lines may be shown as changed
          than need be.
        </p>
      )}
      <div className="grid min-h-0 flex-1 grid-cols-2 grid-rows-1 overflow-hidden rounded-lg border border-line bg-surface">
        <Pane side="left" diff={diff} object={left} scroller={together.left} onScroll={together.onScroll} />
        <Pane
          side="right"
          diff={diff}
          object={right}
          scroller={together.right}
          onScroll={together.onScroll}
        />
      </div>
      {count > mostRows && (
        <p className="text-muted text-xs">
          Showing the first {formatCount(mostRows)} of {formatCount(count)} rows.
        </p>
      )}
    </div>
  );
}

interface PaneProps {
  side: 'left' | 'right';
  diff: TextDiff;
  object: ObjectAddress;
  /**
   * Made by the parent, since the scrolling of one pane has to reach the element of the other.
   */
  scroller: RefObject<HTMLDivElement | null>;
  onScroll: UIEventHandler<HTMLElement>;
}

function Pane({ side, diff, object, scroller, onScroll }: PaneProps) {
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  const name = `${object.bucketName}/${object.key}`;
  // The count is taken from the left rows for both panes, so the two row lists must be equally
  // long. The 20 pixels match the h-5 of a row at the usual root size.
  const { start, end, paddingTop, paddingBottom } = useVirtualRows({
    count: diff.rows.left.length,
    estimatedRowHeight: 20,
    enabled: true,
    scrollRef: scroller,
    listRef: list,
  });
  // Taken from the longer text, so the number columns of both panes are equally wide: 100,000
  // lines need 6 digits.
  const digits = `${Math.max(diff.left.starts.length, diff.right.starts.length)}`.length;
  // Sets the width from the whole diff rather than from the rows in sight, or the sideways scroll
  // range would change while scrolling down. With 6 digits and a width of 80 it is 94, if the
  // limit on characters is no lower than 80.
  const columns = digits + 8 + Math.min(diff.width, mostCharacters);
  return (
    <section
      aria-labelledby={id}
      className="flex min-h-0 min-w-0 flex-col not-first:border-line not-first:border-l"
    >
      <h4 id={id} title={visibleName(name)} className="border-line border-b px-3 py-1.5 font-medium text-xs">
        <ItemName name={name} />
      </h4>
      <div
        ref={scroller}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
        tabIndex={0}
        onScroll={onScroll}
        className="min-h-0 flex-1 overflow-auto -outline-offset-2"
      >
        <div
          ref={list}
          className="w-max min-w-[max(100%,var(--columns))] font-mono text-code"
          style={
            {
              paddingTop,
              paddingBottom,
              '--columns': `${columns}ch`,
              '--number': `${digits + 2}ch`,
            } as CSSProperties
          }
        >
          {Array.from({ length: end - start }, (_, index) => start + index).map((row) => (
            <Row key={row} diff={diff} row={row} side={side} />
          ))}
        </div>
      </div>
    </section>
  );
}

/** All rows are of one height, whatever characters they have. */
const rowLook = 'flex h-5 overflow-clip whitespace-pre';

/**
 * While scrolling, a row that stays in sight gets the same diff, row and side, so memo spares
 * drawing it again.
 */
const Row = memo(({ diff, row, side }: Pick<PaneProps, 'diff' | 'side'> & { row: number }) => {
  // Line numbers start at 1, so a falsy one means that this side has no line here. The gap takes
  // the look of the other side's change: on the left it stands beside an inserted line, on the
  // right beside a deleted one.
  const number = diff.rows[side][row]!;
  if (!number)
    return (
      <div
        data-slot="diff-row"
        className={`${rowLook} ${textLook(side === 'left' ? 'insert' : 'delete')} opacity-60`}
      />
    );
  const line = drawRow(diff, row);
  return (
    <div data-slot="diff-row" className={rowLook}>
      <span className="sticky left-0 w-(--number) shrink-0 bg-surface">
        <span className={`block ${numberLook(line.type)}`}>{number}</span>
      </span>
      <span className={`grow pl-[1ch] ${textLook(line.type)}`}>
        <LineText line={line} />
      </span>
    </div>
  );
});
