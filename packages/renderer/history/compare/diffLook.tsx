import { formatCount } from '../../formatNumbers.ts';
import type { DrawnLine } from './drawLine.ts';

/** How a line of each type looks, its number, and what in it differs from its neighbour. */
const looks = {
  equal: { sign: ' ', line: '', number: 'text-muted', changed: '' },
  delete: {
    sign: '-',
    line: 'bg-danger-surface',
    number: 'bg-danger-line/50 text-ink',
    changed: 'bg-danger-line',
  },
  insert: {
    sign: '+',
    line: 'bg-success-surface',
    number: 'bg-success-line/50 text-ink',
    changed: 'bg-success-line',
  },
};

/** What a number stands in. */
export function numberLook(type: DrawnLine['type']): string {
  return `select-none px-[1ch] text-right ${looks[type].number}`;
}

/** What the text stands in. Its further lines begin below its first character, not below the sign. */
export function textLook(type: DrawnLine['type']): string {
  return `wrap-anywhere min-w-0 select-text whitespace-pre-wrap pr-2 pl-[3ch] -indent-[2ch] [tab-size:4] ${looks[type].line}`;
}

/** The text of a line after its sign, which is not copied with it. */
export function LineText({ line: { type, parts, before, after } }: { line: DrawnLine }) {
  const [start, changed, end] = parts;
  return (
    <>
      <span className="select-none">{looks[type].sign} </span>
      {before > 0 && <Omission count={before} />}
      {start}
      {changed && <span className={`rounded-xs ${looks[type].changed}`}>{changed}</span>}
      {end}
      {after > 0 && <Omission count={after} />}
    </>
  );
}

function Omission({ count }: { count: number }) {
  return (
    <span className="select-none rounded-sm border border-line-strong px-1 font-sans text-2xs text-muted">
      {formatCount(count)} more characters
    </span>
  );
}

/** Rows in portions, of which the browser lays out only those in sight. */
export function inPortions<Row>(rows: readonly Row[]): { key: number; rows: Row[] }[] {
  const size = 50;
  return Array.from({ length: Math.ceil(rows.length / size) }, (_, key) => ({
    key,
    rows: rows.slice(key * size, (key + 1) * size),
  }));
}

/** The look of a portion. */
export const portionLook = 'block [contain-intrinsic-size:auto_62.5rem] [content-visibility:auto]';
