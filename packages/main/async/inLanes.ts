/**
 * Does something with each item, a few at a time: the next one begins as soon as another has ended. After a failure none
 * begins any more.
 */
export async function inLanes<Item>(
  lanes: number,
  items: Iterable<Item> | AsyncIterable<Item>,
  work: (item: Item) => Promise<unknown>,
): Promise<void> {
  const isReady = Symbol.iterator in items;
  const rest = isReady ? items[Symbol.iterator]() : items[Symbol.asyncIterator]();
  /** What is there already is begun at once. */
  const take = () => rest.next() as IteratorResult<Item>;
  let hasFailed = false;
  const lane = async () => {
    try {
      for (;;) {
        const next = isReady ? take() : await take();
        if (next.done || hasFailed) return;
        await work(next.value);
      }
    } catch (error) {
      hasFailed = true;
      throw error;
    }
  };
  try {
    await Promise.all(Array.from({ length: lanes }, lane));
  } finally {
    // It may hold a file.
    if (!isReady) await rest.return?.();
  }
}
