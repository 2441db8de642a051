import type { SyncAction, SyncOutcome, SyncProgress } from '@corvane/bridge/two-panes/localSync.ts';
import { inLanes } from '../../async/inLanes.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { Obstacles } from './obstacles.ts';
import type { ReviewedSync } from './takePlan.ts';
import type { SyncTarget } from './targets/syncTarget.ts';

/** How many small files are copied or deleted side by side, and how many large ones, each of which fills the line. */
const lanes = { small: 12, large: 3 };
/** In bytes. */
const smallFile = 8 * 1024 ** 2;
/** In milliseconds. */
const progressInterval = 200;

interface LocalSyncRunOptions {
  target: SyncTarget;
  signal: AbortSignal;
  /** Hears now and then how far it is. */
  onProgress(progress: SyncProgress): void;
}

/**
 * Does what was reviewed: first the copies, then the deletions, so that what has only moved is at its new place before it
 * goes from the old one. What fails holds up only what could lose something by it.
 */
export class LocalSyncRun {
  readonly #sync: ReviewedSync;
  readonly #options: LocalSyncRunOptions;
  readonly #copies: readonly SyncAction[];
  readonly #deletions: readonly SyncAction[];
  readonly #obstacles: Obstacles;
  /** The removals that were begun: a copy may have needed them. */
  readonly #removals = new Map<SyncAction, Promise<boolean>>();
  /** The paths of new files that could not be copied, by their sizes. */
  readonly #missing = new Map<number, string>();
  readonly #outcome: SyncOutcome;
  readonly #progress: SyncProgress & { transferredBytes: number };
  #lastProgress = 0;

  constructor(sync: ReviewedSync, options: LocalSyncRunOptions) {
    this.#sync = sync;
    this.#options = options;
    const ofType = (type: SyncAction['type']) => sync.actions.filter((action) => action.type === type);
    this.#copies = ofType('copy');
    this.#deletions = ofType('delete');
    // In a bucket anything can be beside anything.
    this.#obstacles = new Obstacles(sync.isUpload ? [] : this.#deletions);
    const total = this.#copies.length + this.#deletions.length;
    const totalBytes = this.#copies.reduce((sum, { size }) => sum + size, 0);
    this.#progress = { planId: sync.id, done: 0, total, transferredBytes: 0, totalBytes };
    const skipped = sync.actions.length - total;
    this.#outcome = { copied: 0, deleted: 0, skipped, failed: 0, failures: [] };
  }

  /** Returns when nothing more happens: after a stop some of it has not. */
  async run(): Promise<SyncOutcome> {
    const copies = Object.groupBy(this.#copies, ({ relativePath, size }) => {
      if (this.#obstacles.of(relativePath).length > 0) return 'obstructed';
      return size <= smallFile ? 'small' : 'large';
    });
    const { small = [], large = [], obstructed = [] } = copies;
    await inLanes(lanes.small, small, (copy) => this.#copy(copy));
    await inLanes(lanes.large, large, (copy) => this.#copy(copy));
    // They delete something.
    await inLanes(lanes.large, obstructed, (copy) => this.#copy(copy));
    await inLanes(lanes.small, this.#deletions, (deletion) => this.#remove(deletion));
    return this.#outcome;
  }

  async #copy(action: SyncAction): Promise<void> {
    const { relativePath, size } = action;
    const row = this.#sync.rows.get(relativePath)!;
    const obstacles = this.#obstacles.of(relativePath);
    const makeWay = async () => {
      for (const obstacle of obstacles) {
        if (!(await this.#remove(obstacle))) throw new Error(`${obstacle.relativePath} is in the way`);
      }
    };
    let arrived = 0;
    const onProgress = (bytes: number) => {
      this.#progress.transferredBytes += bytes - arrived;
      arrived = bytes;
      this.#tellProgress();
    };
    const { target, signal } = this.#options;
    const isCopied = await this.#attempt(action, () =>
      target.copy(row, { signal, onProgress, makeWay: obstacles.length > 0 ? makeWay : undefined }),
    );
    onProgress(size);
    if (isCopied) this.#outcome.copied++;
    else if (!row.target) this.#missing.set(size, relativePath);
  }

  /** Answers whether it is gone. */
  #remove(action: SyncAction): Promise<boolean> {
    const begun = this.#removals.get(action);
    if (begun) return begun;
    const removal = this.#attempt(action, async () => {
      const missing = action.size > 0 && this.#missing.get(action.size);
      if (missing) throw new Error(`Kept, as it may be the same as ${missing}, which could not be copied`);
      await this.#options.target.remove(this.#sync.rows.get(action.relativePath)!.target!);
      this.#outcome.deleted++;
    });
    this.#removals.set(action, removal);
    return removal;
  }

  /** Answers whether it was done. */
  async #attempt({ relativePath }: SyncAction, work: () => Promise<unknown>): Promise<boolean> {
    const { signal } = this.#options;
    if (signal.aborted) return false;
    try {
      await work();
      return true;
    } catch (error) {
      if (signal.aborted) return false;
      this.#outcome.failed++;
      this.#outcome.failures.push({ relativePath, error: messageOf(error) || 'Operation failed' });
      return false;
    } finally {
      this.#progress.done++;
      this.#tellProgress();
    }
  }

  #tellProgress(): void {
    const now = performance.now();
    if (now - this.#lastProgress < progressInterval) return;
    this.#lastProgress = now;
    this.#options.onProgress({ ...this.#progress });
  }
}
