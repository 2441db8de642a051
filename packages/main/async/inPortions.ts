import { setImmediate as nextTurn } from 'node:timers/promises';

/** In milliseconds. */
const longestPortion = 10;

/** Does something with each of many items. Everything else that this process has to do gets its turn in between. */
export async function inPortions<Item>(items: Iterable<Item>, work: (item: Item) => void): Promise<void> {
  let start = performance.now();
  for (const item of items) {
    work(item);
    if (performance.now() - start < longestPortion) continue;
    await nextTurn();
    start = performance.now();
  }
}
