/** Does things a few at a time, in their order. More may come at any time. */
export class Lanes {
  /** Below 0 while things end that have not waited for their turn. */
  #free: number;
  readonly #waiting = new Set<() => void>();

  constructor(count: number) {
    this.#free = count;
  }

  /** What the signal stops does not wait: it is to end at once. */
  async do(work: () => Promise<void>, signal?: AbortSignal): Promise<void> {
    if (this.#free > 0 || signal?.aborted) this.#free--;
    else await new Promise<void>((resolve) => this.#wait(resolve, signal));
    try {
      await work();
    } finally {
      const [next] = this.#waiting;
      if (next && this.#free === 0) this.#begin(next);
      else this.#free++;
    }
  }

  #wait(begin: () => void, signal: AbortSignal | undefined): void {
    this.#waiting.add(begin);
    signal?.addEventListener('abort', () => {
      if (!this.#waiting.has(begin)) return;
      this.#free--;
      this.#begin(begin);
    });
  }

  #begin(begin: () => void): void {
    this.#waiting.delete(begin);
    begin();
  }
}
