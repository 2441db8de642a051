/** Lets writes to one object that depend on what it is now happen one after another, as at AWS. */
export class Turns {
  readonly #last = new Map<string, Promise<void>>();

  /** Returns when the turns before are over. Who only waits has none of their own. */
  async take(object: string, isOwn: boolean): Promise<Disposable> {
    const before = this.#last.get(object);
    const turn = Promise.withResolvers<void>();
    if (isOwn) this.#last.set(object, turn.promise);
    await before;
    return {
      [Symbol.dispose]: () => {
        turn.resolve();
        if (this.#last.get(object) === turn.promise) this.#last.delete(object);
      },
    };
  }
}
