import { commonEnds, type LineDiffOp, myersDiff, numberLines } from '../../../line-diff/index.ts';
import { findCommonLines, type HasGrown } from './commonLines.ts';

export interface LcsLineDiff {
  /** What each row of the diff is. */
  types: LineDiffOp['type'][];
  /** The texts differ too much: all between their common beginning and end is removed, then added. */
  approximate: boolean;
}

/** The fewest rows that lead from one text to the other. Of equally good ways, removed lines come as early as they can. */
export function lcsLineDiff(
  left: readonly string[],
  right: readonly string[],
  maxSteps?: number,
): LcsLineDiff {
  const numbers = new Map<string, number>();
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
  const middle = steps?.map(({ type }) => type) ?? [
    ...rowsOf('delete', middleA.length),
    ...rowsOf('insert', middleB.length),
  ];
  const types = [rowsOf('equal', prefix), middle, rowsOf('equal', suffix)].flat();
  return { types, approximate: !steps };
}

/** Goes from the end of both texts to their beginning. */
function walkBack(a: Int32Array, b: Int32Array, hasGrown: HasGrown): LineDiffOp['type'][] {
  const types: LineDiffOp['type'][] = [];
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

const rowsOf = (type: LineDiffOp['type'], count: number) => new Array<typeof type>(count).fill(type);
