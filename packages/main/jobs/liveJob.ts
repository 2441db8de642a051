import type { StoredJob } from './jobRows.ts';

export type StopReason = 'pause' | 'shutdown';

export interface JobListeners<Job> {
  /** Hears of each change, of progress now and then. */
  emit(job: Job): void;
  save(job: Job): void;
}

/** In milliseconds. */
const emitInterval = 250;
const saveInterval = 1000;

/** A job while it runs: how it stands, and whether it is to stop. */
export class LiveJob<Job extends StoredJob> {
  /** As it is now. It is replaced with each change. */
  job: Job;
  /** Who has asked it to stop; nobody has when it ends by a failure. */
  stopReason: StopReason | undefined;
  /** What has ended the run for all objects. */
  failure: unknown;
  readonly #listeners: JobListeners<Job>;
  readonly #abort = new AbortController();
  #lastEmit = 0;
  #lastSave = 0;

  constructor(job: Job, listeners: JobListeners<Job>) {
    this.job = job;
    this.#listeners = listeners;
  }

  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  stop(reason: StopReason): void {
    this.stopReason ??= reason;
    this.#abort.abort();
  }

  /** No other object would fare better. */
  endAll(error: unknown): void {
    this.failure ??= error;
    this.#abort.abort();
  }

  /** For what the window and the next start must know at once. */
  enter(changes: Partial<Job>): void {
    this.#lastEmit = 0;
    this.#lastSave = 0;
    this.progress(changes);
  }

  progress(changes: Partial<Job>): void {
    this.job = { ...this.job, ...changes };
    const now = performance.now();
    const emits = !this.#lastEmit || now - this.#lastEmit >= emitInterval;
    const saves = !this.#lastSave || now - this.#lastSave >= saveInterval;
    if (!emits && !saves) return;
    this.job.updatedAt = new Date().toISOString();
    if (saves) {
      this.#lastSave = now;
      this.#listeners.save(this.job);
    }
    if (emits) {
      this.#lastEmit = now;
      this.#listeners.emit(this.job);
    }
  }
}
