import type { ProgressMessage } from '../messages.ts';

/** Milliseconds between two messages of real progress. */
export const PROGRESS_THROTTLE_MS = 200;

const pseudoInterval = 800;

const preparations = [
  'Analyzing file structure...',
  'Calculating checksums...',
  'Initiating multipart sequence...',
  'Verifying network conditions...',
  'Allocating upload buffers...',
  'Synchronizing with S3...',
  'Finalizing upload preparation...',
];

type Progress = Pick<
  ProgressMessage,
  'transferredBytes' | 'totalBytes' | 'statusMessage' | 'isPseudoProgress' | 'isWaiting'
>;

/** Tells how far an upload is: with an estimate until bytes flow. */
export class ProgressReport {
  readonly #post: (progress: Progress) => void;
  #timer: NodeJS.Timeout | undefined;
  #postedAt = Number.NEGATIVE_INFINITY;
  #last: Progress = { transferredBytes: 0, totalBytes: 0 };

  constructor(post: (progress: Progress) => void) {
    this.#post = post;
  }

  /** Reports a file that goes in one request, unless that is done in a moment. */
  sendWhole(totalBytes: number): void {
    const progress = { transferredBytes: totalBytes, totalBytes, isPseudoProgress: false };
    this.#timer = setTimeout(() => this.#report(progress), PROGRESS_THROTTLE_MS);
  }

  /** Moves on by itself until there is real progress. */
  prepare(totalBytes: number): void {
    let percent = 5;
    let step = 0;
    const report = () =>
      this.#report({
        transferredBytes: Math.floor((totalBytes * percent) / 100),
        totalBytes,
        statusMessage: preparations[Math.min(step, preparations.length - 1)]!,
        isPseudoProgress: true,
      });
    report();
    this.#timer = setInterval(() => {
      step++;
      if (percent < 95) percent += Math.max(0.5, (95 - percent) * 0.1);
      report();
    }, pseudoInterval);
  }

  /** Of what comes too fast the newest is reported a little later. */
  real(transferredBytes: number, totalBytes: number): void {
    const wait = this.#postedAt + PROGRESS_THROTTLE_MS - performance.now();
    if (transferredBytes > 0) {
      this.stop();
      if (wait > 0) this.#timer = setTimeout(() => this.#reportReal(transferredBytes, totalBytes), wait);
    }
    if (wait <= 0) this.#reportReal(transferredBytes, totalBytes);
  }

  #reportReal(transferredBytes: number, totalBytes: number): void {
    this.#postedAt = performance.now();
    const hasStarted = transferredBytes > totalBytes / 100;
    this.#report({
      transferredBytes,
      totalBytes,
      isPseudoProgress: false,
      ...(!hasStarted && { statusMessage: 'Uploading...' }),
    });
  }

  waitForNetwork(): void {
    this.stop();
    this.#post({ ...this.#last, statusMessage: 'Waiting for the network…', isWaiting: true });
  }

  waitForKeys(): void {
    this.stop();
    this.#post({ ...this.#last, isWaiting: true });
  }

  switchRegion(region: string): void {
    this.#report({
      transferredBytes: 0,
      totalBytes: 0,
      statusMessage: `Switching to bucket's region (${region})…`,
    });
  }

  /** Ends the reports that come by themselves. */
  stop(): void {
    clearTimeout(this.#timer);
  }

  #report(progress: Progress): void {
    this.#last = progress;
    this.#post(progress);
  }
}
