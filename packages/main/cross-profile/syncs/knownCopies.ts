import type { SharedObject } from './sides.ts';

/** More would take too much memory. */
const mostPairs = 500_000;

/** What was once found to be a copy stays one while both objects have their ETags: no later run need look at it. */
export class KnownCopies {
  readonly #pairs = new Set<string>();

  /** Asks only about objects that are not known yet. */
  async has({ source, destination }: SharedObject, isCopy: () => Promise<boolean>): Promise<boolean> {
    const pair = [source.eTag, destination.eTag, source.key].join();
    if (this.#pairs.has(pair)) return true;
    if (!(await isCopy())) return false;
    if (this.#pairs.size < mostPairs) this.#pairs.add(pair);
    return true;
  }
}
