/** Draws the same lots for the same seed. */
export class Lots {
  #state: number;

  constructor(seed: number) {
    this.#state = seed;
  }

  /** From 0 up to, but not, 1. */
  next(): number {
    this.#state = (this.#state + 0x6d2b79f5) | 0;
    let bits = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state);
    bits = (bits + Math.imul(bits ^ (bits >>> 7), 61 | bits)) ^ bits;
    return ((bits ^ (bits >>> 14)) >>> 0) / 2 ** 32;
  }

  /** A seed for other lots. */
  draw(): number {
    return Math.floor(this.next() * 1e9);
  }

  isDrawn(share: number): boolean {
    return this.next() < share;
  }

  pick<Item>(items: readonly Item[]): Item {
    return items[Math.floor(this.next() * items.length)]!;
  }

  /** Each item comes as often as its weight says. */
  weigh<Item>(items: readonly (readonly [number, Item])[]): Item {
    let lot = this.next() * items.reduce((sum, [weight]) => sum + weight, 0);
    const drawn = items.find(([weight]) => {
      lot -= weight;
      return lot < 0;
    });
    return drawn![1];
  }
}
