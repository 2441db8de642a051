export interface StagingProgress {
  transferredBytes: number;
  /** 0 while it is unknown. */
  totalBytes: number;
  statusMessage: string;
}

/** Milliseconds between two reports while bytes come. */
const interval = 200;

/** Tells how a staging comes on, but not with every chunk. */
export class StagingReport {
  readonly #send: (progress: StagingProgress) => void;
  /** Of the whole source, once it is known. */
  readonly #expectedBytes: () => number | undefined;
  #length: number | undefined;
  #lastTime = 0;

  constructor(send: (progress: StagingProgress) => void, expectedBytes: () => number | undefined) {
    this.#send = send;
    this.#expectedBytes = expectedBytes;
  }

  /** So many bytes are there. */
  grow(length: number): void {
    const isStart = this.#length === undefined;
    this.#length = length;
    if (isStart && length > 0) this.#report('Resuming source download…');
    else if (isStart || performance.now() - this.#lastTime >= interval) this.#report();
  }

  waitForNetwork(): void {
    this.#report('Waiting for the network…');
  }

  /** Tells the last bytes. */
  end(): void {
    if (this.#length !== undefined) this.#report();
  }

  #report(statusMessage = 'Downloading source URL…'): void {
    this.#lastTime = performance.now();
    const totalBytes = this.#expectedBytes() ?? 0;
    this.#send({ transferredBytes: this.#length ?? 0, totalBytes, statusMessage });
  }
}
