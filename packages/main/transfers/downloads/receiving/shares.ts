interface Waiting<User> {
  user: User;
  thing: PromiseWithResolvers<number>;
}

/** Deals numbered things out among their users. While all want some, each gets as many as any other. */
export class Shares<User> {
  readonly #count: number;
  readonly #free: number[];
  readonly #held = new Map<User, Set<number>>();
  #waiting: Waiting<User>[] = [];

  constructor(count: number) {
    this.#count = count;
    this.#free = Array.from({ length: count }, (_, index) => index);
  }

  join(user: User): void {
    this.#held.set(user, new Set());
  }

  /** Each user gets them in the order of these calls. */
  take(user: User): Promise<number> {
    const thing = Promise.withResolvers<number>();
    this.#waiting.push({ user, thing });
    this.#deal();
    return thing.promise;
  }

  giveBack(user: User, thing: number): void {
    // What the user does not hold was taken back already.
    if (!this.#held.get(user)?.delete(thing)) return;
    this.#free.push(thing);
    this.#deal();
  }

  /** Takes everything back. Whoever still waits for the user hears the reason. */
  leave(user: User, reason: unknown): void {
    this.#free.push(...(this.#held.get(user) ?? []));
    this.#held.delete(user);
    for (const waiting of this.#waiting) if (waiting.user === user) waiting.thing.reject(reason);
    this.#waiting = this.#waiting.filter((waiting) => waiting.user !== user);
    this.#deal();
  }

  #deal(): void {
    const share = Math.ceil(this.#count / this.#held.size);
    this.#waiting = this.#waiting.filter(({ user, thing }) => {
      const held = this.#held.get(user)!;
      if (!this.#free.length || held.size >= share) return true;
      const next = this.#free.pop()!;
      held.add(next);
      thing.resolve(next);
      return false;
    });
  }
}
