/** Lets so many calls through in each minute, for every name apart. */
export class RateLimit {
  readonly #most: number;
  readonly #calls = new Map<string, number[]>();

  constructor(most: number) {
    this.#most = most;
  }

  /** Counts a call unless it is one too many. */
  allows(name: string, now = Date.now()): boolean {
    const recent = (this.#calls.get(name) ?? []).filter((at) => at > now - 60_000);
    const isAllowed = recent.length < this.#most;
    if (isAllowed) recent.push(now);
    this.#calls.set(name, recent);
    return isAllowed;
  }
}
