/** How many steps and equal lines the search may look at. */
const DIFF_WORK_LIMIT = 20_000_000;

/** The most added and removed lines that the search looks for. */
const DIFF_MAX_EDITS = 3000;

/** Limits of the search, in place of the usual ones. */
export interface DiffLimits {
  maxWork?: number;
  maxEdits?: number;
}

/** A step from the older lines to the newer ones. Inserted lines are counted in the newer ones, all others in the older. */
export interface EditStep {
  type: 'equal' | 'delete' | 'insert';
  index: number;
}

/**
 * The fewest steps between lines that `numberLines` has numbered, found as E. Myers describes in "An O(ND) Difference
 * Algorithm and Its Variations"; undefined where that takes too much work or too many edits.
 */
export function myersDiff(
  a: Int32Array,
  b: Int32Array,
  { maxWork = DIFF_WORK_LIMIT, maxEdits = DIFF_MAX_EDITS }: DiffLimits = {},
): EditStep[] | undefined {
  const most = Math.min(a.length + b.length, maxEdits);
  // How far each diagonal leads into the older lines; a diagonal is how much further that is than in the newer ones.
  const frontier = new Int32Array(2 * most + 3);
  const middle = most + 1;
  const saved: Int32Array[] = [];
  let work = 0;
  for (let edits = 0; edits <= most; edits++) {
    saved.push(frontier.slice(middle - edits - 1, middle + edits + 2));
    for (let diagonal = -edits; diagonal <= edits; diagonal += 2) {
      const at = middle + diagonal;
      let x = isInsertion(frontier, at, diagonal, edits) ? frontier[at + 1]! : frontier[at - 1]! + 1;
      while (x < a.length && x - diagonal < b.length && a[x] === b[x - diagonal]) {
        x++;
        work++;
      }
      frontier[at] = x;
      work++;
      if (x >= a.length && x - diagonal >= b.length) return traceDiffPath(saved, a.length, b.length);
    }
    if (work > maxWork) return undefined;
  }
  return undefined;
}

/** Goes back from the end of both texts through the frontiers that the search has left behind. */
function traceDiffPath(saved: readonly Int32Array[], olderCount: number, newerCount: number): EditStep[] {
  const steps: EditStep[] = [];
  let x = olderCount;
  let y = newerCount;
  for (let edits = saved.length - 1; edits >= 0; edits--) {
    const frontier = saved[edits]!;
    const diagonal = x - y;
    const at = diagonal + edits + 1;
    const isInserted = isInsertion(frontier, at, diagonal, edits);
    const previousX = frontier[isInserted ? at + 1 : at - 1]!;
    const previousY = previousX - (isInserted ? diagonal + 1 : diagonal - 1);
    while (x > previousX && y > previousY) {
      x--;
      y--;
      steps.push({ type: 'equal', index: x });
    }
    if (edits > 0) steps.push(isInserted ? { type: 'insert', index: --y } : { type: 'delete', index: --x });
  }
  return steps.reverse();
}

/** Whether a diagonal is reached by a line that was added; of equally good ways, a removed line comes first. */
function isInsertion(frontier: Int32Array, at: number, diagonal: number, edits: number): boolean {
  return diagonal === -edits || (diagonal !== edits && frontier[at - 1]! < frontier[at + 1]!);
}

/** Gives equal lines the same number, as long ones take long to compare. Both texts need the same `numbers`. */
export function numberLines<Line>(lines: ArrayLike<Line>, numbers: Map<Line, number>): Int32Array {
  return Int32Array.from(lines, (line) => {
    const number = numbers.get(line) ?? numbers.size;
    numbers.set(line, number);
    return number;
  });
}
