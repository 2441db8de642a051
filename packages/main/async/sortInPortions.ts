import { inPortions } from './inPortions.ts';

/** How many items are sorted at once, in some milliseconds. */
const runLength = 5000;

/** Sorts as `toSorted` does. Also where there are very many items, nothing else has to wait for it. */
export async function sortInPortions<Item>(
  items: readonly Item[],
  compare: (one: Item, other: Item) => number,
): Promise<Item[]> {
  const runs: Item[][] = [];
  for (let start = 0; start < items.length; start += runLength)
    runs.push(items.slice(start, start + runLength));
  await inPortions(runs, (run) => run.sort(compare));
  const sorted: Item[] = [];
  await inPortions(merge(runs, compare), (item) => sorted.push(item));
  return sorted;
}

function* merge<Item>(
  runs: readonly Item[][],
  compare: (one: Item, other: Item) => number,
): Generator<Item, undefined> {
  if (runs.length < 2) {
    yield* runs[0] ?? [];
    return;
  }
  const half = Math.ceil(runs.length / 2);
  const [first, second] = [merge(runs.slice(0, half), compare), merge(runs.slice(half), compare)];
  let [one, other] = [first.next(), second.next()];
  while (!one.done || !other.done) {
    if (other.done || (!one.done && compare(one.value, other.value) <= 0)) {
      yield one.value!;
      one = first.next();
    } else {
      yield other.value;
      other = second.next();
    }
  }
}
