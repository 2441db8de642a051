interface WriteQueueOptions {
  /** In milliseconds: how long no further write must come before they are sent. */
  pause: number;
  send(profileId: string): Promise<unknown>;
  /** What the log says before a profile's id. */
  failure: string;
}

/** Profiles with news for the account service. What it gets is as they stand at that moment, one after another. */
export class WriteQueue {
  readonly #options: WriteQueueOptions;
  readonly #profileIds = new Set<string>();
  #timer: NodeJS.Timeout | undefined;
  #lastFlush = Promise.resolve();
  #write: Promise<unknown> = Promise.resolve();
  #hasEnded = false;

  constructor(options: WriteQueueOptions) {
    this.#options = options;
  }

  add(profileId: string): void {
    this.#profileIds.add(profileId);
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.flush(), this.#options.pause).unref();
  }

  /** Sends what waits. What fails goes with the next flush. */
  flush(): Promise<void> {
    clearTimeout(this.#timer);
    this.#lastFlush = this.#lastFlush.then(() => this.#sendAll());
    return this.#lastFlush;
  }

  /** Returns when a profile that is gone has nothing under way any more. */
  async drop(profileId: string): Promise<void> {
    this.#profileIds.delete(profileId);
    await this.#write;
  }

  /** Sends nothing from now on. */
  end(): void {
    clearTimeout(this.#timer);
    this.#hasEnded = true;
  }

  async #sendAll(): Promise<void> {
    const { send, failure } = this.#options;
    for (const profileId of [...this.#profileIds]) {
      if (this.#hasEnded) return;
      if (!this.#profileIds.delete(profileId)) continue;
      this.#write = send(profileId).catch((error) => {
        console.warn(`${failure} ${profileId}:`, error);
        this.#profileIds.add(profileId);
      });
      await this.#write;
    }
  }
}
