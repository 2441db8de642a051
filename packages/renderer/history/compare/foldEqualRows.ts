import type { SideBySideRow } from '../../line-diff/index.ts';

/** How many equal lines stay before and after each change. */
const linesAround = 3;

/** Puts the equal lines that lie far from any change into lists of their own. */
export function foldEqualRows(rows: readonly SideBySideRow[]): (SideBySideRow | SideBySideRow[])[] {
  const folded: (SideBySideRow | SideBySideRow[])[] = [];
  let start = 0;
  while (start < rows.length) {
    let end = start;
    while (end < rows.length && isEqual(rows[end]!)) end++;
    const first = start === 0 ? 0 : start + linesAround;
    const last = end === rows.length ? end : end - linesAround;
    // Hiding one or two lines would save no room.
    if (last - first > 2)
      folded.push(...rows.slice(start, first), rows.slice(first, last), ...rows.slice(last, end));
    else folded.push(...rows.slice(start, end));
    for (start = end; start < rows.length && !isEqual(rows[start]!); start++) folded.push(rows[start]!);
  }
  return folded;
}

/** Whether both sides show the same line. */
const isEqual = ({ left, right }: SideBySideRow) => left === right;
