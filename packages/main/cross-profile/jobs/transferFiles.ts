import { join } from 'node:path';
import {
  type CrossProfileTransferFailure,
  type CrossProfileTransferJob,
  MAX_FAILURES_RETAINED,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { KeptLines, StepJournal } from '../../jobs/index.ts';
import type { TransferItem, TransferStep } from '../transferItem.ts';
import { removesOriginals } from '../transferRun.ts';
import { countFailure, countStep, nothingCounted, type TransferCounters } from './countStep.ts';

/** How far a transfer has come. Places are in bytes. */
export interface Checkpoint {
  counters: TransferCounters;
  /** The listing goes on behind this key. */
  lastKey?: string | undefined;
  /** The chosen objects up to here are dealt with. */
  chosenTo: number;
  /** The failures end here. */
  failedTo: number;
  /** A retry has taken over what those up to here had left at the destination. */
  handedTo: number;
  /** Nothing is left to do but to delete the emptied bucket. */
  isTransferred?: boolean;
}

/** An object that has failed, with what a retry needs: its steps, to go on from there, and what the user has agreed to replace. */
interface FailedObject extends CrossProfileTransferFailure, Pick<TransferItem, 'reviewedETag'> {
  steps: readonly TransferStep[];
}

type JournalLine =
  | TransferStep
  /** The object is dealt with. */
  | { s: 'done'; k: string }
  | { s: 'failed'; failure: FailedObject }
  /** A retry has taken over all that has failed. */
  | { s: 'handed' };

const nothingDone: Checkpoint = { counters: nothingCounted, chosenTo: 0, failedTo: 0, handedTo: 0 };

/** All that is kept of a transfer beside its row: what was chosen, how far it has come, and what has failed. */
export class TransferFiles {
  /** As they are now. */
  counters = nothingCounted;
  /** What an earlier run has noted since the last checkpoint, by key. */
  readonly steps = new Map<string, TransferStep[]>();
  /** The keys that it has dealt with since then. */
  readonly settled = new Set<string>();
  readonly #removes: boolean;
  readonly #journal: StepJournal<Checkpoint, JournalLine>;
  readonly #chosen: KeptLines<TransferItem>;
  readonly #failures: KeptLines<FailedObject>;
  /** Since the last checkpoint. */
  #failed: FailedObject[] = [];
  /** Where the chosen objects of a new job end. */
  #chosenTo = 0;

  constructor(folder: string, job: Pick<CrossProfileTransferJob, 'id' | 'operation' | 'options'>) {
    const pathOf = (kind: string) => join(folder, `${job.id}.${kind}.ndjson`);
    this.#removes = removesOriginals(job);
    this.#journal = new StepJournal(pathOf('journal'), nothingDone);
    this.#chosen = new KeptLines(pathOf('chosen'));
    this.#failures = new KeptLines(pathOf('failures'));
  }

  get checkpoint(): Checkpoint {
    return this.#journal.checkpoint;
  }

  /** Makes the files of a new job. */
  create(checkpoint: Partial<Checkpoint> = {}): void {
    this.#journal.checkpoint = { ...nothingDone, ...checkpoint };
    this.#journal.create();
    this.counters = this.checkpoint.counters;
  }

  /** Adds chosen objects to a new job. */
  choose(items: readonly TransferItem[]): void {
    this.#chosenTo = this.#chosen.add(items, this.#chosenTo);
  }

  /** Reads how far the job has come: its checkpoint, and the steps since. */
  read(): void {
    const lines = this.#journal.read();
    this.steps.clear();
    this.settled.clear();
    this.#failed = [];
    this.counters = this.checkpoint.counters;
    for (const line of lines) this.#take(line);
  }

  /** Writes down what has happened. Parts cost money until somebody removes them. */
  note(step: TransferStep): void {
    this.#journal.note(step, step.s === 'upload');
    this.counters = countStep(this.counters, step, this.#removes);
  }

  settle(key: string): void {
    this.#journal.note({ s: 'done', k: key }, false);
  }

  fail(failure: FailedObject): void {
    this.#journal.note({ s: 'failed', failure }, false);
    this.#addFailure(failure);
  }

  /** Says that a retry has taken over all that has failed. */
  handOver(): void {
    this.#journal.note({ s: 'handed' }, true);
  }

  /** Puts a new checkpoint in the place of the last one. */
  commit(changes: Partial<Checkpoint>): void {
    let { failedTo } = this.checkpoint;
    if (this.#failed.length > 0) failedTo = this.#failures.add(this.#failed, failedTo);
    this.#journal.replace({ ...this.checkpoint, counters: this.counters, failedTo, ...changes });
    this.#failed = [];
  }

  /** The chosen objects that may still have to be transferred, and where each batch ends. */
  chosen(): ReturnType<KeptLines<TransferItem>['read']> {
    return this.#chosen.read(this.checkpoint.chosenTo);
  }

  /** The chosen objects that are not dealt with, a few at a time. */
  async *waiting(): AsyncGenerator<TransferItem[]> {
    for await (const { rows } of this.chosen()) {
      const waiting = rows.filter(({ key }) => !this.settled.has(key));
      if (waiting.length > 0) yield waiting;
    }
  }

  /** What has failed, in that order; with steps only where no retry has taken them over. */
  async *failures(): AsyncGenerator<FailedObject[]> {
    const { handedTo, failedTo } = this.checkpoint;
    for await (const { rows } of this.#failures.read(0, handedTo))
      yield rows.map((failure) => ({ ...failure, steps: [] }));
    for await (const { rows } of this.#failures.read(handedTo, failedTo)) yield rows;
    if (this.#failed.length > 0) yield this.#failed;
  }

  /** The first failures, as the user sees them. */
  async firstFailures(): Promise<CrossProfileTransferFailure[]> {
    const first: CrossProfileTransferFailure[] = [];
    for await (const failures of this.failures()) {
      first.push(...failures.map(({ steps, reviewedETag, ...failure }) => failure));
      if (first.length >= MAX_FAILURES_RETAINED) break;
    }
    return first.slice(0, MAX_FAILURES_RETAINED);
  }

  /** What a retry has to do: each object that has failed, once. */
  async *failedItems(): AsyncGenerator<TransferItem[]> {
    const keys = new Set<string>();
    for await (const failures of this.failures()) {
      const items = failures.map(({ key, reviewedETag, steps }) => ({ key, reviewedETag, prior: steps }));
      yield items.filter(({ key }) => keys.size < keys.add(key).size);
    }
  }

  /** Whether parts of unfinished copies are at the destination, read anew. */
  async hasUploads(): Promise<boolean> {
    this.read();
    for await (const _ of this.unfinishedUploads()) return true;
    return false;
  }

  /** The objects of which parts are at the destination. */
  async *unfinishedUploads(): AsyncGenerator<TransferItem> {
    const rest = new Map(this.steps);
    const open = (key: string, before: readonly TransferStep[] = []) => {
      const prior = [...before, ...(rest.get(key) ?? [])];
      rest.delete(key);
      return hasUpload(prior) ? [{ key, prior }] : [];
    };
    for await (const failures of this.failures())
      for (const { key, steps } of failures) yield* open(key, steps);
    if (this.#chosen.exist()) {
      for await (const { rows } of this.chosen())
        for (const { key, prior } of rows) if (!this.settled.has(key)) yield* open(key, prior);
    }
    for (const key of rest.keys()) yield* open(key);
  }

  remove(): void {
    for (const file of [this.#chosen, this.#failures, this.#journal]) file.remove();
  }

  #take(line: JournalLine): void {
    if (line.s === 'done') this.settled.add(line.k);
    else if (line.s === 'failed') {
      this.settled.add(line.failure.key);
      this.#addFailure(line.failure);
    } else if (line.s === 'handed') {
      this.#journal.checkpoint = { ...this.checkpoint, handedTo: this.checkpoint.failedTo };
      for (const { key } of this.#failed) this.steps.delete(key);
      this.#failed = this.#failed.map((failure) => ({ ...failure, steps: [] }));
    } else {
      this.steps.set(line.k, [...(this.steps.get(line.k) ?? []), line]);
      this.counters = countStep(this.counters, line, this.#removes);
    }
  }

  #addFailure(failure: FailedObject): void {
    this.#failed.push(failure);
    this.counters = countFailure(this.counters);
  }
}

/** Whether parts of an object, or of one of its versions, are at the destination. */
function hasUpload(steps: readonly TransferStep[]): boolean {
  const last = new Map(steps.map((step) => [step.v, step.s]));
  return last.values().some((s) => s === 'upload' || s === 'part');
}
