/** A line that two texts share: its place in each, counted from 0. */
export interface Anchor {
  row: number;
  column: number;
}

/**
 * Of the lines that both texts have just once, the most that stand in the same order. Their numbers are below `count`. What
 * lies between them can be compared by itself, which seldom hides a smaller difference.
 */
export function findAnchors(left: Int32Array, right: Int32Array, count: number): Anchor[] {
  const columns = singlePlaces(right, count);
  const rows = singlePlaces(left, count);
  /** For each length, the end of the sequence that leaves the most room for others. */
  const ends: Chain[] = [];
  left.forEach((line, row) => {
    const column = columns[line]!;
    if (rows[line] !== row || column < 0) return;
    let [from, to] = [0, ends.length];
    while (from < to) {
      const middle = (from + to) >>> 1;
      if (ends[middle]!.column < column) from = middle + 1;
      else to = middle;
    }
    ends[from] = { row, column, before: ends[from - 1] };
  });
  const anchors: Anchor[] = [];
  for (let last = ends.at(-1); last; last = last.before) anchors.push(last);
  return anchors.reverse();
}

interface Chain extends Anchor {
  before: Chain | undefined;
}

/** Where each line stands that is there once; less than 0 for all others. */
function singlePlaces(lines: Int32Array, count: number): Int32Array {
  const places = new Int32Array(count).fill(-1);
  lines.forEach((line, place) => {
    places[line] = places[line] === -1 ? place : -2;
  });
  return places;
}
