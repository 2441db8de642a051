import { setTimeout as delay } from 'node:timers/promises';
import { isOffline, isTransientTransferError } from '../errors/awsErrors.ts';

/** Waits so many milliseconds; it may end earlier when the signal is aborted. */
export type Sleep = (milliseconds: number, signal?: AbortSignal) => Promise<unknown>;

/** How patient a transfer is with passing failures. */
export interface Patience {
  /** How often something is tried that brings nothing across; at least once. */
  maxAttempts?: number | undefined;
  /** Milliseconds before the second attempt; 250 unless given. Each further wait is twice as long. */
  firstWait?: number | undefined;
  /** Whether a failure may pass by itself; `isTransientTransferError` unless given. */
  isTransient?: ((error: unknown) => boolean) | undefined;
  sleep?: Sleep | undefined;
  signal?: AbortSignal | undefined;
  /**
   * Hears that there is no network. Who gives it waits for the network; otherwise such a failure uses up attempts like any
   * other.
   */
  onOffline?: (() => void) | undefined;
  /** How many milliseconds it waits for the network; an hour unless given. */
  longestOffline?: number | undefined;
}

const hour = 3_600_000;

/** Counts the failed attempts of one transfer, and says how long to wait for the next. */
export class Retries {
  readonly #patience: Patience;
  readonly #maxAttempts: number;
  #failed = 0;
  #offline = 0;
  /** Milliseconds of waiting, not of the clock: a computer that slept has not waited. */
  #waitedForNetwork = 0;

  constructor(patience: Patience) {
    this.#patience = patience;
    this.#maxAttempts = Math.max(1, patience.maxAttempts ?? 5);
  }

  /** Starts the count anew: something came across. */
  progressed(): void {
    this.#failed = 0;
    this.#offline = 0;
    this.#waitedForNetwork = 0;
  }

  /** Waits until the next attempt is due. Throws the error when it is final, and when the signal is aborted. */
  async next(error: unknown): Promise<void> {
    const { sleep = interruptibleSleep, signal, onOffline } = this.#patience;
    const { firstWait = 250, longestOffline = hour, isTransient = isTransientTransferError } = this.#patience;
    if (signal?.aborted || !isTransient(error)) throw error;
    let wait: number;
    if (onOffline && isOffline(error)) {
      if (this.#waitedForNetwork >= longestOffline) throw error;
      wait = waitAfter(++this.#offline, firstWait);
      this.#waitedForNetwork += wait;
      onOffline();
    } else {
      if (++this.#failed >= this.#maxAttempts) throw error;
      wait = waitAfter(this.#failed, firstWait);
    }
    await sleep(wait, signal);
    if (signal?.aborted) throw error;
  }
}

/** Runs an operation until it succeeds, fails for good or has been tried often enough. */
export async function withTransientRetry<Result>(
  operation: () => Promise<Result>,
  patience: Patience = {},
): Promise<Result> {
  const retries = new Retries(patience);
  for (;;) {
    try {
      return await operation();
    } catch (error) {
      await retries.next(error);
    }
  }
}

/** In milliseconds, after this many failures in a row. */
function waitAfter(failures: number, firstWait: number): number {
  return Math.min(firstWait * 2 ** (failures - 1), 8000);
}

async function interruptibleSleep(milliseconds: number, signal?: AbortSignal): Promise<void> {
  // The wait ends early when the signal is aborted; who asked for it looks at the signal.
  await delay(milliseconds, undefined, signal && { signal }).catch(() => {});
}
