/** What an object or a bucket has of its own: a tag, or an entry of its metadata. */
export interface Pair {
  key: string;
  value: string;
}

/**
 * Does to the pairs that there are now what the user has done to those `before`: what he has not touched is as others have
 * made it. `nameOf` tells which pairs are the same one.
 */
export function carryOverPairs(
  rows: readonly Pair[],
  before: readonly Pair[],
  now: readonly Pair[],
  nameOf = ({ key }: Pair) => key,
): Pair[] {
  const valuesOf = (pairs: readonly Pair[]) => new Map(pairs.map((pair) => [nameOf(pair), pair.value]));
  const [seen, found] = [valuesOf(before), valuesOf(now)];
  const carried = rows.flatMap((row) => {
    if (seen.get(nameOf(row)) !== row.value) return row;
    const value = found.get(nameOf(row));
    return value === undefined ? [] : { ...row, value };
  });
  const known = new Set([...before, ...rows].map(nameOf));
  return [...carried, ...now.filter((pair) => !known.has(nameOf(pair)))];
}
