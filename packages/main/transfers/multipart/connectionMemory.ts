/** In bytes. Larger pieces go no faster, and smaller ones slower. */
const pieceSize = 256 * 1024;

/** The buffers of connections that have ended, for the next ones. */
const spare: Buffer[] = [];

/**
 * The memory of one connection, whatever the size of a part: two buffers by turns, one of which is filled while the other
 * is sent.
 */
export class ConnectionMemory {
  readonly #buffers: Buffer[] = [];
  #turn = 0;

  next(): Buffer {
    this.#turn = 1 - this.#turn;
    this.#buffers[this.#turn] ??= spare.pop() ?? Buffer.allocUnsafeSlow(pieceSize);
    return this.#buffers[this.#turn]!;
  }

  /** Leaves the buffers to others. Never do so after a failure: something may still read into them or send from them. */
  release(): void {
    spare.push(...this.#buffers.splice(0));
  }
}
