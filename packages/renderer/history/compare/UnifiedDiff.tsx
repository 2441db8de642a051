import { type CSSProperties, memo } from 'react';
import { type DrawnLine, LineText, numberLook, wrappedTextLook } from '../../line-diff/index.ts';
import { inPortions, portionLook } from './portions.ts';

/** What was removed and added, one below the other; a text is the header of what follows. */
export const UnifiedDiff = memo(({ rows }: { rows: (DrawnLine | string)[] }) => (
  <section
    aria-label="Unified diff"
    className="font-mono text-code"
    style={{ '--number': `${digitsIn(rows) + 2}ch` } as CSSProperties}
  >
    {inPortions(rows).map(({ key, rows }) => (
      <div key={key} className={portionLook}>
        {rows.map((row) =>
          typeof row === 'string' ? (
            <div key={row} className="select-text bg-info-surface px-2 py-0.5 text-info">
              {row}
            </div>
          ) : (
            <div
              key={`${row.leftLine} ${row.rightLine}`}
              className="grid grid-cols-[var(--number)_var(--number)_minmax(0,1fr)]"
            >
              <span className={numberLook(row.type)}>{row.leftLine}</span>
              <span className={numberLook(row.type)}>{row.rightLine}</span>
              <span className={wrappedTextLook(row.type)}>
                <LineText line={row} />
              </span>
            </div>
          ),
        )}
      </div>
    ))}
  </section>
));

/** How many digits the longest line number has, but not fewer than most texts need. */
function digitsIn(rows: (DrawnLine | string)[]): number {
  const numbers = rows.map((row) => (typeof row === 'string' ? 0 : (row.leftLine ?? row.rightLine ?? 0)));
  return Math.max(4, `${Math.max(...numbers)}`.length);
}
