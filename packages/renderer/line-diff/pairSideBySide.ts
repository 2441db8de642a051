import type { LineDiff, LineDiffOp } from './diffLines.ts';

/** What stands beside each other; a side is absent where the other one has more lines. */
export interface SideBySideRow<Cell = LineDiffOp> {
  left?: Cell | undefined;
  right?: Cell | undefined;
}

/** Puts the lines that were added beside those that were removed before them. */
export function pairSideBySide({ ops }: LineDiff): SideBySideRow[] {
  const rows: SideBySideRow[] = [];
  let at = 0;
  const run = (type: LineDiffOp['type']) => {
    const start = at;
    while (ops[at]?.type === type) at++;
    return { start, count: at - start };
  };
  while (at < ops.length) {
    const equal = run('equal');
    for (let i = 0; i < equal.count; i++)
      rows.push({ left: ops[equal.start + i], right: ops[equal.start + i] });
    const removed = run('delete');
    const added = run('insert');
    for (let i = 0; i < Math.max(removed.count, added.count); i++)
      rows.push({
        left: i < removed.count ? ops[removed.start + i] : undefined,
        right: i < added.count ? ops[added.start + i] : undefined,
      });
  }
  return rows;
}
