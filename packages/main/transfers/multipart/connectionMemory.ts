const smallest = 128 * 1024;
/** Only a fast line gets pieces of this size. There the work that each piece makes is what takes the time. */
const largest = 2 * 1024 * 1024;

/** The buffers of connections that have ended, for the next ones. */
const spare: Buffer[] = [];
/** How many buffers are kept: enough for one large file. */
const mostSpare = 16;

/**
 * The memory of one connection, whatever the size of a part: two buffers by turns, one of which is filled while the other
 * is sent. Large pieces go faster; on a slow line they are smaller, so that the progress moves steadily.
 */
export class ConnectionMemory {
  readonly #buffers: Buffer[] = [];
  #turn = 0;
  #size = smallest;
  #lastCall = performance.now();

  next(): Buffer {
    const now = performance.now();
    this.#size =
      now - this.#lastCall < 50 ? Math.min(2 * this.#size, largest) : Math.max(this.#size / 2, smallest);
    this.#lastCall = now;
    this.#turn = 1 - this.#turn;
    this.#buffers[this.#turn] ??= spare.pop() ?? Buffer.allocUnsafeSlow(largest);
    return this.#buffers[this.#turn]!.subarray(0, this.#size);
  }

  /** Leaves the buffers to others. Never do so after a failure: something may still read into them or send from them. */
  release(): void {
    spare.push(...this.#buffers.splice(0, mostSpare - spare.length));
    this.#buffers.length = 0;
  }
}
