import { myersDiff } from './myersDiff.ts';

/** A row of a diff. Lines are counted from 1, in each text that has the row. */
export interface LineDiffOp {
  type: 'equal' | 'delete' | 'insert';
  line: string;
  leftLine?: number;
  rightLine?: number;
}

export interface LineDiffStats {
  added: number;
  removed: number;
  unchanged: number;
  /** The texts differ too much: all between their common beginning and end is removed, then added. */
  approximate: boolean;
}

export interface LineDiff {
  ops: LineDiffOp[];
  stats: LineDiffStats;
}

/** How many steps and equal lines the search may look at. */
export const DIFF_WORK_LIMIT = 20_000_000;

/** The most added and removed lines that the search looks for. */
export const DIFF_MAX_EDITS = 3000;

/** What turns the older text into the newer one, line by line. */
export function diffLines(
  older: string,
  newer: string,
  { maxWork = DIFF_WORK_LIMIT, maxEdits = DIFF_MAX_EDITS } = {},
): LineDiff {
  const left = splitTextLines(older);
  const right = splitTextLines(newer);
  const shorter = Math.min(left.length, right.length);
  let prefix = 0;
  while (prefix < shorter && left[prefix] === right[prefix]) prefix++;
  let suffix = 0;
  while (suffix < shorter - prefix && left.at(-1 - suffix) === right.at(-1 - suffix)) suffix++;

  const ops: LineDiffOp[] = [];
  const stats: LineDiffStats = { added: 0, removed: 0, unchanged: 0, approximate: false };
  let leftLine = 0;
  let rightLine = 0;
  const keep = (count: number) => {
    stats.unchanged += count;
    for (let i = 0; i < count; i++)
      ops.push({ type: 'equal', line: left[leftLine]!, leftLine: ++leftLine, rightLine: ++rightLine });
  };
  const remove = (count: number) => {
    stats.removed += count;
    for (let i = 0; i < count; i++) ops.push({ type: 'delete', line: left[leftLine]!, leftLine: ++leftLine });
  };
  const add = (count: number) => {
    stats.added += count;
    for (let i = 0; i < count; i++)
      ops.push({ type: 'insert', line: right[rightLine]!, rightLine: ++rightLine });
  };

  keep(prefix);
  const leftMiddle = left.slice(prefix, left.length - suffix);
  const rightMiddle = right.slice(prefix, right.length - suffix);
  const isSearched = leftMiddle.length > 0 && rightMiddle.length > 0;
  const steps = isSearched ? myersDiff(leftMiddle, rightMiddle, maxWork, maxEdits) : undefined;
  if (steps) {
    const follow = { equal: keep, delete: remove, insert: add };
    for (const { type } of steps) follow[type](1);
  } else {
    stats.approximate = isSearched;
    remove(leftMiddle.length);
    add(rightMiddle.length);
  }
  keep(suffix);
  return { ops, stats };
}

/** The lines of a text, whatever ends them. The last one may have no end. */
export function splitTextLines(text: string): string[] {
  const lines = text.replace(/\r\n?/g, '\n').split('\n');
  if (lines.at(-1) === '') lines.pop();
  return lines;
}
