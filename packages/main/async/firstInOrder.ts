import { inPortions } from './inPortions.ts';

/** Keeps the first so many of the items that are added, in an order. */
export class FirstItems<Item> {
  readonly #most: number;
  readonly #compare: (one: Item, other: Item) => number;
  #items: Item[] = [];
  #last: Item | undefined;

  constructor(most: number, compare: (one: Item, other: Item) => number) {
    this.#most = most;
    this.#compare = compare;
  }

  add(item: Item): void {
    if (this.#last !== undefined && this.#compare(item, this.#last) >= 0) return;
    this.#items.push(item);
    if (this.#items.length >= 2 * this.#most) this.sorted();
  }

  sorted(): Item[] {
    this.#items = this.#items.sort(this.#compare).slice(0, this.#most);
    this.#last = this.#items[this.#most - 1];
    return this.#items;
  }
}

/** The first so many items in an order. Also where there are very many, nothing else has to wait for it. */
export async function firstInOrder<Item>(
  items: Iterable<Item>,
  most: number,
  compare: (one: Item, other: Item) => number,
): Promise<Item[]> {
  const first = new FirstItems(most, compare);
  await inPortions(items, (item) => first.add(item));
  return first.sorted();
}
