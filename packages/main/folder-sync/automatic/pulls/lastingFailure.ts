/** Tells of what is tried again and again: each reason of a failure once in a row, and again after every `often` failures. */
export class LastingFailure {
  readonly #tell: (message: string) => void;
  readonly #often: number;
  #told: string | undefined;
  /** How often in a row it has failed. */
  count = 0;

  constructor(tell: (message: string) => void, often = Number.POSITIVE_INFINITY) {
    this.#tell = tell;
    this.#often = often;
  }

  /** Takes how a try has ended: with this message, or well. */
  note(message?: string): void {
    this.count = message ? this.count + 1 : 0;
    if (message && (message !== this.#told || this.count % this.#often === 0)) this.#tell(message);
    this.#told = message;
  }
}
