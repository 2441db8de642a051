/** Lets one thing at a time work on a folder or a cache. */
export class Exclusive {
  readonly #taken = new Set<string>();

  /** Until the answer is disposed of, nobody else can take the same. Fails with the refusal when somebody has. */
  take(name: string, refusal: string): Disposable {
    if (this.#taken.has(name)) throw new Error(refusal);
    this.#taken.add(name);
    return { [Symbol.dispose]: () => void this.#taken.delete(name) };
  }
}
