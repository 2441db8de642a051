import { formatCount } from '../text/formatNumbers.ts';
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

/** What a text on one line stands in. */
export function textLook(type: DrawnLine['type']): string {
  return `select-text pr-2 [tab-size:4] ${looks[type].line}`;
}

/** What a text stands in that wraps: its further lines begin below its first character, not below the sign. */
export function wrappedTextLook(type: DrawnLine['type']): string {
  return `wrap-anywhere min-w-0 whitespace-pre-wrap pl-[3ch] -indent-[2ch] ${textLook(type)}`;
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
