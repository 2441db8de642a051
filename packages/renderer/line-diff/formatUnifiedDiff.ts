import type { LineDiff, LineDiffOp } from './diffLines.ts';

/** Changes that lie close together, with the lines around them. */
export interface Hunk {
  header: string;
  ops: LineDiffOp[];
}

const signs = { equal: ' ', delete: '-', insert: '+' };

/** A diff as tools for patches read it. The labels name the two texts. */
export function formatUnifiedDiff(
  diff: LineDiff,
  { context = 3, fromLabel = 'a', toLabel = 'b' } = {},
): string {
  const lines = [`--- ${fromLabel}`, `+++ ${toLabel}`];
  for (const { header, ops } of hunksOf(diff, context)) {
    lines.push(header);
    for (const { type, line } of ops) lines.push(signs[type] + line);
  }
  return `${lines.join('\n')}\n`;
}

/** The parts of a diff that differ, each with so many lines around it. */
export function hunksOf({ ops }: LineDiff, context = 3): Hunk[] {
  const margin = Math.max(0, context);
  const ranges: { start: number; end: number }[] = [];
  ops.forEach(({ type }, index) => {
    if (type === 'equal') return;
    const start = Math.max(0, index - margin);
    const end = Math.min(ops.length, index + margin + 1);
    const last = ranges.at(-1);
    if (last && start <= last.end) last.end = end;
    else ranges.push({ start, end });
  });
  return ranges.map(({ start, end }) => {
    const rows = ops.slice(start, end);
    const rangeIn = (side: Side) => {
      const lines = rows.filter((row) => row[side] !== undefined);
      return hunkRange(lines[0]?.[side] ?? lastLineBefore(ops, start, side), lines.length);
    };
    return { header: `@@ -${rangeIn('leftLine')} +${rangeIn('rightLine')} @@`, ops: rows };
  });
}

type Side = 'leftLine' | 'rightLine';

/** The lines of a text that a hunk is about. */
function hunkRange(start: number, count: number): string {
  return count === 1 ? `${start}` : `${start},${count}`;
}

/** Where a hunk has no line of a text, it comes after this one. */
function lastLineBefore(ops: readonly LineDiffOp[], position: number, side: Side): number {
  for (let at = position - 1; at >= 0; at--) {
    const line = ops[at]![side];
    if (line !== undefined) return line;
  }
  return 0;
}
