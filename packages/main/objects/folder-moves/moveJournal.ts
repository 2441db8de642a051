import {
  closeSync,
  existsSync,
  fdatasyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import {
  type FolderMoveCounters,
  type FolderMoveFailure,
  mostMoveFailures,
} from '@corvane/bridge/objects/folderMoveJob.ts';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { readLines } from '../../readLines.ts';
import { nothingCounted } from './countStep.ts';
import type { MoveStep } from './moveStep.ts';

/** How far a move has come. What has happened since, the steps of the objects tell. */
export interface Checkpoint {
  counters: FolderMoveCounters;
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

/** A failure with the object's last step, from which the next try goes on. */
export interface KeptFailure extends FolderMoveFailure {
  step?: MoveStep | undefined;
}

const beginning: Checkpoint = { counters: nothingCounted, settledTo: 0, retryTo: 0, failedTo: 0 };
/** So many failures are tried again before the next checkpoint. */
const batchSize = 500;

/**
 * What a move needs to go on after any end. One file holds the last checkpoint and the steps since; each checkpoint takes its
 * place as a whole, so nothing counts twice. Another one holds the failures.
 */
export class MoveJournal {
  readonly #folder: string;
  readonly #path: string;
  readonly #failures: string;
  checkpoint = beginning;
  /** The last steps of the objects that were taken up since the checkpoint, when the journal was opened. */
  readonly steps = new Map<string, MoveStep>();

  constructor(folder: string, jobId: string) {
    this.#folder = folder;
    this.#path = join(folder, `${jobId}.journal.ndjson`);
    this.#failures = join(folder, `${jobId}.failures.ndjson`);
    if (!existsSync(this.#path)) return;
    const [first = '', ...lines] = readFileSync(this.#path, 'utf8').split('\n');
    this.checkpoint = JSON.parse(first);
    for (const step of lines.flatMap(parseStep)) this.steps.set(step.k, step);
  }

  /** Makes the files of a new job. */
  create(): void {
    mkdirSync(this.#folder, { recursive: true });
    this.#replace(beginning);
  }

  /** Writes a step down, at once. Parts of a copy cost money until somebody removes them, so these survive a power cut. */
  note(step: MoveStep): void {
    const file = openSync(this.#path, 'a', 0o600);
    try {
      // The line break comes first: after a line that was cut short, the next one is whole.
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

  /** Once all objects have been taken up, what has failed is to be tried again. */
  async beginRetry(): Promise<void> {
    const { isListed, settledTo, retryTo, failedTo, counters } = this.checkpoint;
    if (!isListed || settledTo < retryTo) return;
    const processed = counters.processed - counters.failed;
    await this.commit({ retryTo: failedTo, counters: { ...counters, processed, failed: 0 } });
  }

  /** The failures that are to be tried again, and where in their file each batch ends. */
  async *toRetry(): AsyncGenerator<{ failures: KeptFailure[]; settledTo: number }> {
    yield* this.#read(this.checkpoint.settledTo, this.checkpoint.retryTo);
  }

  /** The newest of the failures that count, as the user sees them. */
  async newestFailures(): Promise<FolderMoveFailure[]> {
    let newest: FolderMoveFailure[] = [];
    for await (const { failures } of this.#read(this.checkpoint.retryTo, this.checkpoint.failedTo)) {
      const shown = failures.map(({ key, error, code }) => ({ key, error, code })).reverse();
      newest = [...shown, ...newest].slice(0, mostMoveFailures);
    }
    return newest;
  }

  /** Whether parts of a copy may lie around that was not finished. */
  async hasParts(): Promise<boolean> {
    if ([...this.steps.values()].some(({ s }) => s === 'mpu')) return true;
    const { settledTo, failedTo } = this.checkpoint;
    for await (const { failures } of this.#read(settledTo, failedTo)) {
      if (failures.some(({ step }) => step?.s === 'mpu')) return true;
    }
    return false;
  }

  remove(): void {
    for (const path of [this.#failures, this.#path]) rmSync(path, { force: true });
  }

  async *#read(start: number, end: number): AsyncGenerator<{ failures: KeptFailure[]; settledTo: number }> {
    let settledTo = start;
    let failures: KeptFailure[] = [];
    for await (const line of readLines(this.#failures, { start, end })) {
      settledTo += Buffer.byteLength(line) + 1;
      failures.push(JSON.parse(line));
      if (failures.length < batchSize) continue;
      yield { failures, settledTo };
      failures = [];
    }
    if (failures.length > 0) yield { failures, settledTo };
  }

  #replace(checkpoint: Checkpoint): void {
    replaceFile(this.#path, JSON.stringify(checkpoint));
    this.checkpoint = checkpoint;
  }
}

/** Nothing for a line that was cut short: its object is looked at again. */
function parseStep(line: string): MoveStep | [] {
  try {
    return JSON.parse(line);
  } catch {
    return [];
  }
}
