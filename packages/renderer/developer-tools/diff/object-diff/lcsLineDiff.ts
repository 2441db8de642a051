import { commonEnds, type LineDiffOp, myersDiff, numberLines } from '../../../line-diff/index.ts';
import { findAnchors } from './findAnchors.ts';
import { findCommonLines, type HasGrown } from './findCommonLines.ts';

type RowType = LineDiffOp['type'];

interface LcsLineDiff {
  /** What each row of the diff is. */
  types: RowType[];
  /** The texts differ too much to find the fewest changes. */
  approximate: boolean;
}

/** How many steps the search for the fewest changes may take, which is about a second. */
const mostSteps = 200_000_000;

/** The fewest rows that lead from one text to the other. Of equally good ways, removed lines come as early as they can. */
export function lcsLineDiff<Line>(
  left: ArrayLike<Line>,
  right: ArrayLike<Line>,
  maxSteps = mostSteps,
): LcsLineDiff {
  const numbers = new Map<Line, number>();
  const a = numberLines(left, numbers);
  const b = numberLines(right, numbers);
  const { prefix, suffix } = commonEnds(a, b);
  const middleA = a.subarray(prefix, a.length - suffix);
  const middleB = b.subarray(prefix, b.length - suffix);
  const hasGrown = findCommonLines(middleA, middleB, numbers.size, maxSteps);
  if (hasGrown) {
    const hasGrownInAll: HasGrown = (row, column) =>
      row <= prefix || column <= prefix ? column <= row : hasGrown(row - prefix, column - prefix);
    return { types: walkBack(a, b, hasGrownInAll), approximate: false };
  }
  const steps = myersDiff(middleA, middleB);
  const middle = steps?.map(({ type }) => type) ?? diffInParts(middleA, middleB, numbers.size, maxSteps);
  const types = [rowsOf('equal', prefix), middle, rowsOf('equal', suffix)].flat();
  return { types, approximate: !steps };
}

/** Compares what lies between lines that surely belong together. Without any, all is removed, then added. */
function diffInParts(a: Int32Array, b: Int32Array, count: number, maxSteps: number): RowType[] {
  const anchors = findAnchors(a, b, count);
  if (anchors.length === 0) return [rowsOf('delete', a.length), rowsOf('insert', b.length)].flat();
  const parts: RowType[][] = [];
  // There can be several large ones.
  const stepsInPart = maxSteps / 10;
  let [row, column] = [0, 0];
  for (const anchor of anchors) {
    const part = [a.subarray(row, anchor.row), b.subarray(column, anchor.column)] as const;
    parts.push(lcsLineDiff(...part, stepsInPart).types, ['equal']);
    [row, column] = [anchor.row + 1, anchor.column + 1];
  }
  parts.push(lcsLineDiff(a.subarray(row), b.subarray(column), stepsInPart).types);
  return parts.flat();
}

/** Goes from the end of both texts to their beginning. */
function walkBack(a: Int32Array, b: Int32Array, hasGrown: HasGrown): RowType[] {
  const types: RowType[] = [];
  let row = a.length;
  let column = b.length;
  while (row > 0 || column > 0) {
    if (row > 0 && column > 0 && a[row - 1] === b[column - 1]) {
      types.push('equal');
      row--;
      column--;
    } else if (column > 0 && !hasGrown(row, column)) {
      types.push('insert');
      column--;
    } else {
      types.push('delete');
      row--;
    }
  }
  return types.reverse();
}

const rowsOf = (type: RowType, count: number) => new Array<RowType>(count).fill(type);
