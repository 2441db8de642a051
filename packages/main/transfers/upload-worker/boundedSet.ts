/** A set that drops its oldest values when it grows beyond its limit. */
export class BoundedSet<Value> {
  readonly #limit: number;
  /** In the order in which they were first added. */
  readonly #values = new Set<Value>();

  constructor(limit: number) {
    this.#limit = limit;
  }

  add(value: Value): void {
    this.#values.add(value);
    for (const oldest of this.#values) {
      if (this.#values.size <= this.#limit) break;
      this.#values.delete(oldest);
    }
  }

  has(value: Value): boolean {
    return this.#values.has(value);
  }
}
