import { setTimeout as sleep } from 'node:timers/promises';

/** The body of a request or reply, piece by piece. */
export type Body = Iterable<Uint8Array> | AsyncIterable<Uint8Array>;

/** The line between the tests and AWS, which all transfers share. */
export class Line {
  #bytesPerSecond = Number.POSITIVE_INFINITY;
  #freeAt = 0;

  /** Limits its speed, or lifts the limit. */
  limit(bytesPerSecond = Number.POSITIVE_INFINITY): void {
    this.#bytesPerSecond = bytesPerSecond;
    this.#freeAt = 0;
  }

  /** Passes a body on at the line's speed, and breaks by `cut` after `cutAfter` bytes. */
  async *carry(body: Body, cut: () => Promise<never>, cutAfter = Number.POSITIVE_INFINITY) {
    let left = cutAfter;
    for await (const chunk of body) {
      for (let at = 0; at < chunk.length; ) {
        const piece = chunk.subarray(at, at + Math.min(left, Math.max(1024, this.#bytesPerSecond / 20)));
        await this.#wait(piece.length);
        if (piece.length) yield piece;
        at += piece.length;
        left -= piece.length;
        if (left === 0) await cut();
      }
    }
  }

  async #wait(bytes: number): Promise<void> {
    if (this.#bytesPerSecond === Number.POSITIVE_INFINITY) return;
    const now = performance.now();
    this.#freeAt = Math.max(this.#freeAt, now) + (bytes / this.#bytesPerSecond) * 1000;
    await sleep(this.#freeAt - now);
  }
}
