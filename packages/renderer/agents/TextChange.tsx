/*
 * Draws the difference between two texts as hunks of lines, with a number column beside them, in a
 * box that scrolls and can take the focus.
 */
import { useMemo } from 'react';
import { diffLines, drawLine, hunksOf, LineText, numberLook, wrappedTextLook } from '../line-diff/index.ts';

/** What a text was, and what it is to be: the lines that differ, with some around them. */
export function TextChange({ before, after }: { before: string; after: string }) {
  // The dialog around it renders every second for its countdown; without the memo, both texts
  // would be compared again each time.
  const hunks = useMemo(() => hunksOf(diffLines(before, after)), [before, after]);
  if (hunks.length === 0) return <p className="text-muted">The text stays as it is.</p>;
  // A line shows its number in the new text, or its old number where it has none there.
  return (
    <section
      aria-label="What changes"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls.
      tabIndex={0}
      className="max-h-80 overflow-y-auto rounded-md border border-line font-mono text-code"
    >
      {hunks.map(({ header, ops }) => (
        <div key={header}>
          <div className="bg-canvas px-2 py-0.5 text-muted">{header}</div>
          {ops.map((op) => (
            <div key={`${op.leftLine} ${op.rightLine}`} className="grid grid-cols-[5ch_1fr]">
              <span className={numberLook(op.type)}>{op.rightLine ?? op.leftLine}</span>
              <span className={wrappedTextLook(op.type)}>
                <LineText line={drawLine(op)} />
              </span>
            </div>
          ))}
        </div>
      ))}
    </section>
  );
}
