import { join } from 'node:path';
import {
  MAX_FAILURES_SHOWN,
  nothingCounted,
  type PrefixMoveCounters,
  type PrefixMoveFailure,
} from '@corvane/bridge/objects/folderMoveJob.ts';
import { KeptLines, StepJournal } from '../../../jobs/index.ts';
import type { MoveStep } from '../object/moveStep.ts';

/** A failure with the object's last step, from which the next try goes on. */
export interface KeptFailure extends PrefixMoveFailure {
  step?: MoveStep | undefined;
}

/** How far a move has come. */
export interface Checkpoint {
  counters: PrefixMoveCounters;
  /** The listing goes on behind this key. */
  lastKey?: string | undefined;
  /** Whether the listing has come to its end. */
  isListed?: boolean;
  /**
   * Places in the file of failures, in bytes: those up to `settledTo` do not count any more, those up to `retryTo` are to be
   * tried again, and those up to `failedTo` have failed.
   */
  settledTo: number;
  retryTo: number;
  failedTo: number;
}

const nothingDone: Checkpoint = { counters: nothingCounted, settledTo: 0, retryTo: 0, failedTo: 0 };

/** What a move needs to go on after any end: its steps, and in another file its failures. */
export class MoveJournal {
  readonly #steps: StepJournal<Checkpoint, MoveStep>;
  readonly #failures: KeptLines<KeptFailure>;

  constructor(folder: string, jobId: string) {
    this.#steps = new StepJournal(join(folder, `${jobId}.journal.ndjson`), nothingDone);
    this.#failures = new KeptLines(join(folder, `${jobId}.failures.ndjson`));
  }

  get checkpoint(): Checkpoint {
    return this.#steps.checkpoint;
  }

  /** Makes the file of a new job. */
  create(): void {
    this.#steps.create();
  }

  /** Reads the checkpoint, and answers the last step of each object that was taken up since. */
  read(): Map<string, MoveStep> {
    const steps = this.#steps.read();
    if (this.checkpoint.failedTo > 0 && !this.#failures.exist()) this.#beginAnew();
    return new Map(steps.map((step) => [step.k, step]));
  }

  /** Writes a step down, at once. Parts of a copy cost money until somebody removes them. */
  note(step: MoveStep): void {
    this.#steps.note(step, step.s === 'mpu');
  }

  /** Puts a new checkpoint in the place of the last one and of all steps. `failed` are the failures since. */
  commit(changes: Partial<Checkpoint>, failed: readonly KeptFailure[] = []): void {
    let { failedTo } = this.checkpoint;
    if (failed.length > 0) failedTo = this.#failures.add(failed, failedTo);
    this.#steps.replace({ ...this.checkpoint, failedTo, ...changes });
  }

  /** Has the failures tried again, once all objects were taken up. */
  beginRetry(): void {
    const { isListed, settledTo, retryTo, failedTo, counters } = this.checkpoint;
    if (!isListed || settledTo < retryTo) return;
    this.commit({ retryTo: failedTo, counters: withoutFailed(counters) });
  }

  /** The failures that are still to be tried again, and where in their file each batch ends. */
  toRetry(): ReturnType<KeptLines<KeptFailure>['read']> {
    return this.#failures.read(this.checkpoint.settledTo, this.checkpoint.retryTo);
  }

  /** The newest of the failures that count, as the user sees them. */
  async newestFailures(): Promise<PrefixMoveFailure[]> {
    const { retryTo, failedTo } = this.checkpoint;
    let newest: PrefixMoveFailure[] = [];
    for await (const { rows } of this.#failures.read(retryTo, failedTo)) {
      const shown = rows.map(({ key, error, code }) => ({ key, error, code })).reverse();
      newest = [...shown, ...newest].slice(0, MAX_FAILURES_SHOWN);
    }
    return newest;
  }

  /** Whether parts may lie around of a copy that was not finished. */
  async hasParts(): Promise<boolean> {
    for await (const _ of this.halfCopies()) return true;
    return false;
  }

  /** The steps of copies that were not finished, of which parts may lie around. */
  async *halfCopies(): AsyncGenerator<MoveStep> {
    for (const step of this.read().values()) if (step.s === 'mpu') yield step;
    const { settledTo, failedTo } = this.checkpoint;
    for await (const { rows } of this.#failures.read(settledTo, failedTo)) {
      for (const { step } of rows) if (step?.s === 'mpu') yield step;
    }
  }

  remove(): void {
    this.#failures.remove();
    this.#steps.remove();
  }

  /** When it is not known what has failed, the folder tells: whatever was not moved is still in it. */
  #beginAnew(): void {
    this.#steps.checkpoint = { ...nothingDone, counters: withoutFailed(this.checkpoint.counters) };
  }
}

/** The counters when all that has failed is taken up anew. */
function withoutFailed(counters: PrefixMoveCounters): PrefixMoveCounters {
  return { ...counters, processed: counters.processed - counters.failed, failed: 0 };
}
