/*
 * Takes one transfer from queued to a status in which it rests. The run reads the job's files,
 * checks the route, opens both sides and then sends batches of objects in parallel lanes. Each
 * step and outcome goes to the journal through one writer that ends the run when writing fails,
 * and a checkpoint follows each finished batch that has a place. An error of one object is kept as
 * a failure while the others go on; an error that concerns them all, or a stop, ends in the choice
 * of a final status.
 */
import type { CrossProfileTransferJob, TransferRoute } from '@corvane/bridge/cross-profile/transferJob.ts';
import { inLanes } from '../../async/inLanes.ts';
import { type AccountClients, type LastingWork, uninterrupted } from '../../connections/index.ts';
import { areKeysRefused, hasCode } from '../../errors/awsErrors.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type JobListeners, type JobRun, LiveJob } from '../../jobs/index.ts';
import { findBucket } from '../../s3/findBucket.ts';
import type { HearsOfMoves } from '../../s3/places/movedObject.ts';
import { prepareDestinationBucket, removeEmptiedBucket } from '../buckets/migrateBucket.ts';
import { startManagedJob } from '../buckets/startManagedJob.ts';
import { readHistory } from '../histories/listHistories.ts';
import { transferHistory } from '../histories/transferHistory.ts';
import { openSide } from '../openSide.ts';
import type { TransferItem, TransferStep } from '../transferItem.ts';
import { replacesOthers, type Side, type TransferRun } from '../transferRun.ts';
import { stoppedByEnd } from './openTransferRows.ts';
import { timeAtStorage } from './timeAtStorage.ts';
import type { TransferFiles } from './transferFiles.ts';
import type { TransferWork } from './transferWork.ts';
import { waitingItems } from './waitingItems.ts';

interface TransferJobRunServices extends JobListeners<CrossProfileTransferJob> {
  accountClients: AccountClients;
  jobsAtWork: HearsOfMoves;
  files: TransferFiles;
  work: TransferWork;
}

/** One run of a transfer, from its start or resume until it has stopped. */
export class TransferJobRun implements JobRun<CrossProfileTransferJob> {
  /**
   * Settles after the last status has been entered, for a failed run as well, because errors are
   * led to #end.
   */
  readonly ended: Promise<void>;
  readonly live: LiveJob<CrossProfileTransferJob>;
  readonly #services: TransferJobRunServices;
  /** Why each side waits. */
  readonly #waiting: Partial<Record<'source' | 'destination', string | undefined>> = {};

  constructor(job: CrossProfileTransferJob, services: TransferJobRunServices) {
    this.#services = services;
    this.live = new LiveJob(job, services);
    // A resumed job still carries the error and end time of its last run, so both are cleared.
    this.live.enter({ status: 'queued', error: undefined, completedAt: undefined });
    // A request of the window may have begun it, but does not end it.
    this.ended = uninterrupted(() => this.#run()).catch((error) => {
      // Also for the next page, which may be on its way.
      this.live.endAll(error);
      return this.#end(this.live.failure);
    });
  }

  async #run(): Promise<void> {
    // Whoever has started it hears first that it is queued.
    await Promise.resolve();
    const { files } = this.#services;
    // Comes before the rest: it restores the counters, steps and settled keys that the row,
    // #firstKeys and the batches rely on.
    files.read();
    // A resumed job keeps the time of its first start.
    const { startedAt = new Date().toISOString() } = this.live.job;
    this.live.enter({ status: 'preflighting', startedAt, ...files.counters });
    const keys = await this.#firstKeys();
    // An empty list means that each chosen object is dealt with, so no check or connection is
    // needed; undefined, for a folder, goes on.
    if (keys?.length === 0 || (await this.#isSourceRemoved())) return await this.#complete();

    // Comes before the sides are opened, as it enters the bucket owners in the job from which
    // #open reads.
    const route = await this.#findRoute(keys);
    using source = await this.#open('source');
    using destination = await this.#open('destination');
    // Entered before #over, which takes the job from the live one when it is called.
    if (replacesOthers(this.live.job)) await this.#noteBeginning(destination);
    // A managed route becomes relay here; it needs the run only to prepare the bucket of a
    // migration.
    const run = this.#over(source, destination, route === 'direct' ? 'direct' : 'relay');
    if (run.job.operation === 'migrate-bucket') await prepareDestinationBucket(run);
    if (route === 'managed') return await this.#handToAws();
    await this.#transferAll(run);
    if (run.job.operation === 'migrate-bucket') {
      // Written before the bucket is deleted. Should the program end right after the deletion, the
      // next run finds this mark and completes, instead of failing on a missing source.
      files.commit({ isTransferred: true });
      await removeEmptiedBucket(run, files.counters.failedObjects);
    }
    // A stop during the last steps must lead to #end and not be entered as completed.
    this.live.signal.throwIfAborted();
    await this.#complete();
  }

  /** Some of the chosen objects that are still to be transferred; nothing when a whole folder was chosen. */
  async #firstKeys(): Promise<string[] | undefined> {
    if (this.live.job.totalObjects === undefined) return undefined;
    // Only the first batch is looked at: 3 waiting objects give 3 keys, 500 give 10. Empty batches
    // are not yielded, so the empty list below means that nothing waits.
    for await (const items of this.#services.files.waiting()) return items.slice(0, 10).map(({ key }) => key);
    return [];
  }

  /** Whether an earlier run was ended right after it had deleted the emptied bucket. */
  async #isSourceRemoved(): Promise<boolean> {
    if (!this.#services.files.checkpoint.isTransferred) return false;
    using source = await this.#open('source');
    return (await findBucket(source.client, source.location.bucket)) === 'free';
  }

  /** Looks again whether the transfer can go on, and which way. */
  async #findRoute(keys: string[] | undefined): Promise<TransferRoute> {
    const { signal } = this.live;
    const { operation, requestedStrategy: strategy, source, destination, options } = this.live.job;
    const { accountClients, work } = this.#services;
    const found = await work.preflight(
      accountClients,
      { operation, strategy, source, destination, keys, options },
      this.#waitFor('source'),
    );
    // A stop during the checks must not turn the job to running.
    signal.throwIfAborted();
    const { recommendedStrategy: route, sourceOwner, destinationOwner } = found;
    if (!found.success || !route) throw new Error(found.error || 'Transfer preflight failed.');
    // The checks run again at each resume, so the Set keeps a repeated warning from being listed
    // twice.
    this.live.enter({
      status: 'running',
      resolvedStrategy: route,
      source: { ...source, expectedBucketOwner: sourceOwner },
      destination: { ...destination, expectedBucketOwner: destinationOwner },
      warnings: [...new Set([...this.live.job.warnings, ...found.warnings])],
    });
    return route;
  }

  /**
   * The caller has to dispose of the side, as the run does with using.
   */
  #open(side: 'source' | 'destination'): Promise<Side & Disposable> {
    const { job } = this.live;
    const { accountClients } = this.#services;
    return openSide(accountClients, job[side], this.#waitFor(side), job.source.expectedBucketOwner);
  }

  async #noteBeginning(destination: Side): Promise<void> {
    const { createdAt, begunAt } = this.live.job;
    if (begunAt) return;
    // With createdAt at 12:00:00.000, a request at 12:00:00.400 and a storage clock telling
    // 12:00:05, this gives 12:00:05.600.
    const time = await timeAtStorage(destination, Date.parse(createdAt));
    // timeAtStorage swallows a failed request and falls back to this computer's time. After a stop
    // that must not be kept, since begunAt is not looked up again.
    this.live.signal.throwIfAborted();
    this.live.enter({ begunAt: new Date(time).toISOString() });
  }

  /** What tells the user why a side waits. */
  #waitFor(side: 'source' | 'destination'): LastingWork {
    const { signal } = this.live;
    return {
      signal,
      // Both sides share one error text. The source's reason comes first; once it is undefined,
      // the destination's shows, or none.
      onWaiting: (reason) => {
        this.#waiting[side] = reason;
        const error = this.#waiting.source ?? this.#waiting.destination;
        // After a stop, #end decides on the error, and a late reason must not replace it.
        if (!signal.aborted) this.live.enter({ error });
      },
    };
  }

  #over(source: Side, destination: Side, route: TransferRun['route']): TransferRun {
    const { job, signal } = this.live;
    const { accountClients, jobsAtWork } = this.#services;
    const { accountId } = job.source;
    const endpoint = accountClients.endpointOf(accountId);
    return {
      ...{ source, destination, job, route, signal },
      ...(accountId === job.destination.accountId && {
        // Present only when both sides use the same account, so that one endpoint holds for both;
        // otherwise spreading false adds nothing.
        onMoved: (move) => jobsAtWork.tellMoved({ endpoint, ...move }),
      }),
      warn: (text) => this.#warn(text),
    };
  }

  /**
   * The row is completed as soon as the job is submitted; this run does not wait for its result.
   */
  async #handToAws(): Promise<void> {
    const { accountClients } = this.#services;
    const managedJobId = await startManagedJob(accountClients, this.live.job, this.live.signal);
    this.#warn(
      'The S3 Batch Operations job was submitted. AWS continues processing it independently; source cleanup is not automatic.',
    );
    this.live.enter({ managedJobId });
    await this.#complete();
  }

  async #transferAll(run: TransferRun): Promise<void> {
    const { signal, job } = this.live;
    const { files } = this.#services;
    for await (const { items, place } of waitingItems(run.source, job, files)) {
      await inLanes(job.options.concurrency, items, (item) => this.#transfer(run, item));
      // Objects met after a stop return without a trace. Committing their batch would make a
      // resume skip them, so this check stands before the commit.
      signal.throwIfAborted();
      // A page ending at key m commits lastKey m, and a resume lists from behind it. The batch of
      // objects begun earlier has no place and commits nothing.
      if (place) files.commit(place);
    }
  }

  async #transfer(run: TransferRun, item: TransferItem): Promise<void> {
    const { signal } = this.live;
    if (signal.aborted) return;
    const { files, work } = this.#services;
    const { key, reviewedETag } = item;
    this.live.progress({ currentKey: key });
    // Starts with the steps of earlier runs, so that a failure hands all of them to a retry.
    const steps = [...(item.prior ?? [])];
    const note = (step: TransferStep) => {
      this.#write(() => files.note(step));
      steps.push(step);
      // The next start must know, too.
      if (step.s === 'upload' && !this.live.job.hasUnfinishedUploads)
        this.live.enter({ hasUnfinishedUploads: true });
    };
    try {
      if (run.job.options.versionMode === 'all') {
        // Objects taken up again from the journal carry only their key and steps, so their
        // versions are read here.
        const versions = item.versions ?? (await readHistory(run.source, key));
        await transferHistory(run, { ...item, versions }, note);
      } else await work.transferObject(run, item, note);
      // Comes only after the transfer has succeeded. If the program ends in between, the object is
      // taken up again with its noted steps.
      this.#write(() => files.settle(key));
      if (run.route !== this.live.job.resolvedStrategy) this.live.enter({ resolvedStrategy: run.route });
    } catch (error) {
      // What was interrupted has not failed.
      if (signal.aborted) return;
      // This object is not written down as failed, so a resume takes it up again.
      if (endsAll(error)) this.live.endAll(error);
      else {
        const failure = { key, error: sentenceFor(error), at: new Date().toISOString(), reviewedETag, steps };
        this.#write(() => files.fail(failure));
      }
    }
  }

  /** What cannot be written down is not done, and nothing else either. */
  #write(write: () => void): void {
    try {
      write();
    } catch (error) {
      // endAll is for the other lanes, the throw for the object at hand.
      this.live.endAll(error);
      throw error;
    }
    // Steps and failures change the counters, so the row takes them over after each write.
    this.live.progress(this.#services.files.counters);
  }

  #warn(text: string): void {
    const { warnings } = this.live.job;
    // Many objects may meet the same warning; it is listed once.
    if (!warnings.includes(text)) this.live.enter({ warnings: [...warnings, text] });
  }

  async #complete(): Promise<void> {
    // Reads the files anew and resets what they hold in memory, so no object may be under way.
    const hasUnfinishedUploads = await this.#hasUploads();
    this.live.enter({
      status: this.live.job.failedObjects > 0 ? 'completed-with-errors' : 'completed',
      completedAt: new Date().toISOString(),
      currentKey: undefined,
      error: undefined,
      hasUnfinishedUploads,
    });
  }

  async #end(error: unknown): Promise<void> {
    const hasUnfinishedUploads = await this.#hasUploads();
    // Read after the wait above, as a cancel or pause may have come meanwhile.
    const { job, stopReason } = this.live;
    // Whoever cancels it says how that ends.
    if (job.status === 'canceling') this.live.enter({ hasUnfinishedUploads });
    else if (stopReason === 'pause')
      this.live.enter({ status: 'paused', error: undefined, hasUnfinishedUploads });
    else if (stopReason)
      this.live.enter({ status: 'interrupted', error: stoppedByEnd, hasUnfinishedUploads });
    else {
      // Nobody has stopped the run, so the error itself ended it. Of these cases only this one
      // sets an end time.
      const completedAt = new Date().toISOString();
      this.live.enter({ status: 'failed', error: sentenceFor(error), completedAt, hasUnfinishedUploads });
    }
  }

  /** Whether parts of unfinished copies are left. Files that cannot be read do not tell. */
  async #hasUploads(): Promise<true | undefined> {
    // The mark is set at the first upload step; without it the files need not be read.
    if (!this.live.job.hasUnfinishedUploads) return undefined;
    // Unreadable files count as true, which keeps isFinished false for the row. A false becomes
    // undefined.
    return (await this.#services.files.hasUploads().catch(() => true)) || undefined;
  }
}

/** Whether no other object would fare better. */
function endsAll(error: unknown): boolean {
  // If the bucket is gone, a folder of 10,000 objects would otherwise leave 10,000 equal failures.
  return areKeysRefused(error) || hasCode(error, 'NoSuchBucket', 'UnusableAccount', 'ConnectionChanged');
}

function sentenceFor(error: unknown): string {
  // Serves single objects and the whole job alike.
  if (isDiskFull(error))
    return 'The disk of this computer is full. Free some space there, then resume the transfer: nothing is lost.';
  return messageOf(error) || 'Transfer failed';
}
