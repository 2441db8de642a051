import { firstInOrder } from '../../async/firstInOrder.ts';

/** The first of some keys, as people sort them. */
export async function firstByName<Item extends { key: string }>(
  items: readonly Item[],
  most: number,
): Promise<Item[]> {
  const { compare } = new Intl.Collator();
  return await firstInOrder(items, most, (one, other) => compare(one.key, other.key));
}
