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
import { open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import {
  MAX_FAILURES_SHOWN,
  type PrefixMoveCounters,
  type PrefixMoveFailure,
} from '@corvane/bridge/objects/folderMoveJob.ts';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { readLines } from '../../../readLines.ts';
import { RUN_PAGE_SIZE } from '../limits.ts';
import type { MoveStep } from '../object/moveStep.ts';
import { nothingCounted } from './countStep.ts';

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

/** A failure with the object's last step, from which the next try goes on. */
export interface KeptFailure extends PrefixMoveFailure {
  step?: MoveStep | undefined;
}

/**
 * What a move needs to go on after any end. One file holds the last checkpoint and the steps since; each checkpoint takes its
 * place as a whole, so nothing counts twice. Another one holds the failures.
 */
export class MoveJournal {
  readonly #path: string;
  readonly #failures: string;
  checkpoint = nothingDone;

  constructor(folder: string, jobId: string) {
    this.#path = join(folder, `${jobId}.journal.ndjson`);
    this.#failures = join(folder, `${jobId}.failures.ndjson`);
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
    if (this.checkpoint.failedTo > 0 && !existsSync(this.#failures)) this.#beginAnew();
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
    if (failed.length > 0) {
      const lines = Buffer.from(failed.map((failure) => `${JSON.stringify(failure)}\n`).join(''));
      await using file = await open(this.#failures, 'a', 0o600);
      // A run that was killed may have come so far, but not to its checkpoint.
      await file.truncate(failedTo);
      await file.appendFile(lines);
      await file.datasync();
      failedTo += lines.length;
    }
    this.#replace({ ...this.checkpoint, failedTo, ...changes });
  }

  /** Has the failures tried again, once all objects were taken up. */
  async beginRetry(): Promise<void> {
    const { isListed, settledTo, retryTo, failedTo, counters } = this.checkpoint;
    if (!isListed || settledTo < retryTo) return;
    const processed = counters.processed - counters.failed;
    await this.commit({ retryTo: failedTo, counters: { ...counters, processed, failed: 0 } });
  }

  /** The failures that are still to be tried again, and the `settledTo` behind each batch. */
  toRetry(): AsyncGenerator<{ failures: KeptFailure[]; settledTo: number }> {
    return this.#readFailures(this.checkpoint.settledTo, this.checkpoint.retryTo);
  }

  /** The newest of the failures that count, as the user sees them. */
  async newestFailures(): Promise<PrefixMoveFailure[]> {
    let newest: PrefixMoveFailure[] = [];
    for await (const { failures } of this.#readFailures(this.checkpoint.retryTo, this.checkpoint.failedTo)) {
      const shown = failures.map(({ key, error, code }) => ({ key, error, code })).reverse();
      newest = [...shown, ...newest].slice(0, MAX_FAILURES_SHOWN);
    }
    return newest;
  }

  /** Whether parts may lie around of a copy that was not finished. */
  async hasParts(): Promise<boolean> {
    const steps = this.read();
    if (steps.values().some(({ s }) => s === 'mpu')) return true;
    for await (const { failures } of this.#readFailures(
      this.checkpoint.settledTo,
      this.checkpoint.failedTo,
    )) {
      if (failures.some(({ step }) => step?.s === 'mpu')) return true;
    }
    return false;
  }

  remove(): void {
    for (const path of [this.#failures, this.#path]) rmSync(path, { force: true });
  }

  async *#readFailures(
    start: number,
    end: number,
  ): AsyncGenerator<{ failures: KeptFailure[]; settledTo: number }> {
    let settledTo = start;
    let failures: KeptFailure[] = [];
    for await (const line of readLines(this.#failures, { start, end })) {
      settledTo += Buffer.byteLength(line) + 1;
      failures.push(JSON.parse(line));
      if (failures.length < RUN_PAGE_SIZE) continue;
      yield { failures, settledTo };
      failures = [];
    }
    if (failures.length > 0) yield { failures, settledTo };
  }

  /** When it is not known what has failed, the folder tells: whatever was not moved is still in it. */
  #beginAnew(): void {
    const { counters } = this.checkpoint;
    const processed = counters.processed - counters.failed;
    this.checkpoint = { ...nothingDone, counters: { ...counters, processed, failed: 0 } };
  }

  #replace(checkpoint: Checkpoint): void {
    replaceFile(this.#path, JSON.stringify(checkpoint));
    this.checkpoint = checkpoint;
  }
}

/** Nothing for a line that was cut short or damaged: what it told is found out anew. */
function parse<Line>(line: string): Line | undefined {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}
