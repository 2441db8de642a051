import { inPortions } from './inPortions.ts';

/** The first so many items in an order. Also where there are very many, nothing else has to wait for it. */
export async function firstInOrder<Item>(
  items: Iterable<Item>,
  most: number,
  compare: (one: Item, other: Item) => number,
): Promise<Item[]> {
  let first: Item[] = [];
  let last: Item | undefined;
  const cut = () => {
    first = first.sort(compare).slice(0, most);
    last = first[most - 1];
  };
  await inPortions(items, (item) => {
    if (last !== undefined && compare(item, last) >= 0) return;
    first.push(item);
    if (first.length >= 2 * most) cut();
  });
  cut();
  return first;
}
