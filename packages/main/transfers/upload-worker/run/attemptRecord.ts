/** What an attempt has come to, apart from its error. */
export class AttemptRecord {
  /** The attempt has waited for the network itself, as long as that makes sense. */
  hasWaited = false;
  /** Bytes that can be under way at once: those may still get lost. */
  readonly #window: number;
  #first: number | undefined;
  #most = 0;

  constructor({ partSize, queueSize }: { partSize: number; queueSize: number }) {
    this.#window = partSize * queueSize;
  }

  progress(loaded: number): void {
    this.#first ??= loaded;
    this.#most = Math.max(this.#most, loaded);
  }

  /** Whether parts have come across that were not there before. */
  get hasBroughtParts(): boolean {
    return this.#most - (this.#first ?? 0) > this.#window;
  }
}
