import {
  closeSync,
  constants,
  existsSync,
  fdatasyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import {
  MAX_FAILURES_SHOWN,
  nothingCounted,
  type PrefixMoveCounters,
  type PrefixMoveFailure,
} from '@corvane/bridge/objects/folderMoveJob.ts';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import type { MoveStep } from '../object/moveStep.ts';
import { type KeptFailure, KeptFailures } from './keptFailures.ts';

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

/**
 * What a move needs to go on after any end. One file holds the last checkpoint and the steps since; each checkpoint takes its
 * place as a whole, so nothing counts twice. Another one holds the failures.
 */
export class MoveJournal {
  readonly #path: string;
  readonly #failures: KeptFailures;
  checkpoint = nothingDone;

  constructor(folder: string, jobId: string) {
    this.#path = join(folder, `${jobId}.journal.ndjson`);
    this.#failures = new KeptFailures(join(folder, `${jobId}.failures.ndjson`));
  }

  /** Makes the file of a new job. */
  create(): void {
    mkdirSync(dirname(this.#path), { recursive: true });
    this.#replace(this.checkpoint);
  }

  /** Reads the checkpoint, and answers the last step of each object that was taken up since. */
  read(): Map<string, MoveStep> {
    if (!existsSync(this.#path)) this.create();
    const [first = '', ...lines] = readFileSync(this.#path, 'utf8').split('\n');
    this.checkpoint = parse<Checkpoint>(first) ?? nothingDone;
    if (this.checkpoint.failedTo > 0 && !this.#failures.exist()) this.#beginAnew();
    return new Map(lines.flatMap((line) => parse<MoveStep>(line) ?? []).map((step) => [step.k, step]));
  }

  /** Writes a step down, at once. Parts of a copy cost money until somebody removes them, so these survive a power cut. */
  note(step: MoveStep): void {
    const file = openSync(this.#path, constants.O_WRONLY | constants.O_APPEND);
    try {
      // The line break comes first: behind a line that was cut short, the next one is whole.
      writeFileSync(file, `\n${JSON.stringify(step)}`);
      if (step.s === 'mpu') fdatasyncSync(file);
    } finally {
      closeSync(file);
    }
  }

  /** Puts a new checkpoint in the place of the last one and of all steps. `failed` are the failures since. */
  async commit(changes: Partial<Checkpoint>, failed: readonly KeptFailure[] = []): Promise<void> {
    let { failedTo } = this.checkpoint;
    if (failed.length > 0) failedTo = await this.#failures.add(failed, failedTo);
    this.#replace({ ...this.checkpoint, failedTo, ...changes });
  }

  /** Has the failures tried again, once all objects were taken up. */
  async beginRetry(): Promise<void> {
    const { isListed, settledTo, retryTo, failedTo, counters } = this.checkpoint;
    if (!isListed || settledTo < retryTo) return;
    await this.commit({ retryTo: failedTo, counters: withoutFailed(counters) });
  }

  /** The failures that are still to be tried again, and where in their file each batch ends. */
  toRetry(): ReturnType<KeptFailures['read']> {
    return this.#failures.read(this.checkpoint.settledTo, this.checkpoint.retryTo);
  }

  /** The newest of the failures that count, as the user sees them. */
  async newestFailures(): Promise<PrefixMoveFailure[]> {
    const { retryTo, failedTo } = this.checkpoint;
    let newest: PrefixMoveFailure[] = [];
    for await (const { failures } of this.#failures.read(retryTo, failedTo)) {
      const shown = failures.map(({ key, error, code }) => ({ key, error, code })).reverse();
      newest = [...shown, ...newest].slice(0, MAX_FAILURES_SHOWN);
    }
    return newest;
  }

  /** Whether parts may lie around of a copy that was not finished. */
  async hasParts(): Promise<boolean> {
    const steps = this.read();
    if (steps.values().some(({ s }) => s === 'mpu')) return true;
    const { settledTo, failedTo } = this.checkpoint;
    for await (const { failures } of this.#failures.read(settledTo, failedTo)) {
      if (failures.some(({ step }) => step?.s === 'mpu')) return true;
    }
    return false;
  }

  remove(): void {
    this.#failures.remove();
    rmSync(this.#path, { force: true });
  }

  /** When it is not known what has failed, the folder tells: whatever was not moved is still in it. */
  #beginAnew(): void {
    this.checkpoint = { ...nothingDone, counters: withoutFailed(this.checkpoint.counters) };
  }

  #replace(checkpoint: Checkpoint): void {
    replaceFile(this.#path, JSON.stringify(checkpoint));
    this.checkpoint = checkpoint;
  }
}

/** The counters when all that has failed is taken up anew. */
function withoutFailed(counters: PrefixMoveCounters): PrefixMoveCounters {
  return { ...counters, processed: counters.processed - counters.failed, failed: 0 };
}

/** Nothing for a line that was cut short or damaged: what it told is found out anew. */
function parse<Line>(line: string): Line | undefined {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}
