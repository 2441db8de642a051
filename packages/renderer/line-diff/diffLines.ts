import { type DiffLimits, myersDiff, numberLines } from './myersDiff.ts';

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

/** What turns the older text into the newer one, line by line. */
export function diffLines(older: string, newer: string, limits?: DiffLimits): LineDiff {
  const left = splitTextLines(older);
  const right = splitTextLines(newer);
  const { prefix, suffix } = commonEnds(left, right);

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
  const numbers = new Map<string, number>();
  const steps = isSearched
    ? myersDiff(numberLines(leftMiddle, numbers), numberLines(rightMiddle, numbers), limits)
    : undefined;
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

/** How many lines two texts share at their beginning, and then at their end. */
export function commonEnds<Line>(left: ArrayLike<Line>, right: ArrayLike<Line>) {
  const shorter = Math.min(left.length, right.length);
  let prefix = 0;
  while (prefix < shorter && left[prefix] === right[prefix]) prefix++;
  let suffix = 0;
  while (suffix < shorter - prefix && left[left.length - 1 - suffix] === right[right.length - 1 - suffix])
    suffix++;
  return { prefix, suffix };
}

/** The lines of a text, whatever ends them. The last one may have no end. */
function splitTextLines(text: string): string[] {
  const lines = text.split(/\r\n?|\n/);
  if (lines.at(-1) === '') lines.pop();
  return lines;
}
