/*
 * Carries out one run of a sync: compares the sides, copies what is new or changed, and only then
 * deletes what the source no longer has. The first comparison makes the plan, and a second one
 * feeds the copies, so that nothing is replaced that the plan has not seen. Copies go out as
 * transfers, one batch after another, and a batch that left something behind keeps the run from
 * deleting. Progress and warnings collect in a live job, whose signal ends the run between its
 * steps. The work begins with the constructor, and errors end up as a status.
 */
import type {
  CrossProfileSyncPlan,
  CrossProfileSyncRelationship,
  CrossProfileSyncRun,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { Shell } from '@corvane/shell';
import { inLanes } from '../../async/inLanes.ts';
import type { AccountClients } from '../../connections/index.ts';
import { isAccessDenied } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type JobListeners, type JobRun, LiveJob } from '../../jobs/index.ts';
import { oncePerBucket } from '../../s3/access-rights/accessRights.ts';
import type { KnowsJobs } from '../../s3/places/refuseMeeting.ts';
import { isSuspended } from '../../s3/versioning.ts';
import type { CrossProfileTransferService } from '../jobs/crossProfileTransferService.ts';
import { compareSides } from './compareSides.ts';
import { CopyBatch } from './copyBatch.ts';
import { look } from './isAlike.ts';
import type { KnownCopies } from './knownCopies.ts';
import { LastInStep } from './lastInStep.ts';
import { PlannedChanges, type PlannedDeletion } from './plannedChanges.ts';
import { refuseHalfMoved } from './refuseHalfMoved.ts';
import { removePlanned } from './removePlanned.ts';
import type { Sides } from './sides.ts';
import { withSides } from './withSides.ts';

export interface SyncRunServices extends JobListeners<CrossProfileSyncRun> {
  accountClients: AccountClients;
  jobsAtWork: KnowsJobs;
  transfers: Pick<CrossProfileTransferService, 'start' | 'waitFor' | 'cancel' | 'listJobs'>;
  known: KnownCopies;
  lastRunAt: string | undefined;
  shell: Pick<Shell, 'userDataFolder'>;
  /** Hears of each transfer that has ended, which knows whose the buckets are. */
  keepOwners(transfer: CrossProfileTransferJob): void;
  /** Fails where the user does not allow any more what a plan deletes. */
  refuseWithdrawn(plan: CrossProfileSyncPlan): void;
}

/** How a run ends. */
type Outcome = Pick<CrossProfileSyncRun, 'status'> & { error: string | undefined };

/**
 * The list can get one entry longer than this, by the note that others were left out.
 */
const mostWarnings = 500;
/** How many objects are deleted side by side. */
const deletionLanes = 6;

/** One run of a relationship, from its start until it has ended. */
export class SyncRun implements JobRun<CrossProfileSyncRun> {
  readonly ended: Promise<void>;
  readonly live: LiveJob<CrossProfileSyncRun>;
  readonly #relationship: CrossProfileSyncRelationship;
  readonly #services: SyncRunServices;
  readonly #isSuspended = oncePerBucket(isSuspended);
  /** The first transfer that left something behind: nothing is deleted then. */
  #incomplete: Error | undefined;

  constructor(
    run: CrossProfileSyncRun,
    relationship: CrossProfileSyncRelationship,
    services: SyncRunServices,
  ) {
    this.#relationship = relationship;
    this.#services = services;
    this.live = new LiveJob(run, services);
    // Errors become an outcome before the last step, so a failed run gets its time of completion
    // as well. That step goes to the live job directly, because #enter would throw for a run that
    // was cancelled.
    this.ended = this.#run()
      .catch((error) => this.#explain(error))
      .then((outcome) => this.live.enter({ ...outcome, completedAt: new Date().toISOString() }));
  }

  async #run(): Promise<Outcome> {
    // Whoever started it gets the run as it was queued.
    await Promise.resolve();
    this.#enter({ status: 'comparing', startedAt: new Date().toISOString() });
    const work = {
      signal: this.live.signal,
      // The error is a mere notice here, such as that the run waits for the network. A call
      // without one takes it back.
      onWaiting: (error?: string) => this.live.enter({ error }),
    };
    return await withSides(this.#services.accountClients, this.#relationship, work, (sides) =>
      this.#sync(sides),
    );
  }

  async #sync(sides: Sides): Promise<Outcome> {
    await refuseHalfMoved(this.#services, this.#relationship);
    const planned = new PlannedChanges();
    const plan = await this.#compare(sides, (action) => planned.add(action), true);
    this.#enter({ plan, warnings: plan.warnings });
    // Done here so that a run without copies names them, too. When #copy comes upon the same keys,
    // #warn drops the repeated text.
    for (const key of planned.kept) this.#warnOfKept(key);
    // Ends the run before anything was written.
    if (!plan.canApply) return { status: 'blocked', error: plan.blockers.join(' ') };
    this.#enter({ status: 'syncing' });
    // This must come before the deletions and must throw when something was not copied, as that is
    // what keeps the run from reaching them.
    if (plan.copyObjects + plan.updateObjects > 0) await this.#copy(sides, planned);
    if (planned.deletions.length > 0) {
      // The copies may have taken long, and the user may have changed the mode or the places
      // meanwhile. For the same reason the next line asks again whether objects are being moved.
      this.#services.refuseWithdrawn(plan);
      await refuseHalfMoved(this.#services, this.#relationship);
      this.#enter({ status: 'deleting' });
      await this.#deleteAll(sides, planned.deletions);
    }
    // Deletions that were skipped or went wrong count as failed. Objects that were left alone with
    // a warning only do not.
    return {
      status: this.live.job.failedObjects > 0 ? 'completed-with-errors' : 'completed',
      error: undefined,
    };
  }

  async #compare(
    sides: Sides,
    onAction: Parameters<typeof compareSides>[4],
    isNoted = false,
  ): Promise<CrossProfileSyncPlan> {
    const { known, lastRunAt, shell } = this.#services;
    // Both records are closed when the comparison ends, also by an error, and in reverse order:
    // the writer goes before what it belongs to.
    await using lastInStep = new LastInStep(shell.userDataFolder, this.#relationship, { orReview: true });
    // Only the comparison that makes the plan writes down what it finds; the one in #copy just
    // reads.
    using writer = isNoted ? lastInStep.write() : undefined;
    const memory = { known, lastInStep, lastRunAt, writer };
    return await compareSides(sides, this.#relationship, this.live.signal, memory, onAction);
  }

  /** Compares again, so that what has changed since the plan is copied as it is now, and copies on the way. */
  async #copy(sides: Sides, planned: PlannedChanges): Promise<void> {
    let batch = new CopyBatch(this.#relationship);
    const plan = await this.#compare(sides, async (action) => {
      // What is to be deleted was settled by the first plan. This pass adds nothing to it.
      if (action.action === 'delete') return;
      if (action.action === 'keep') {
        this.#warnOfKept(action.source!.key);
        return;
      }
      // A key with nothing at the destination passes. One with an object there passes only if the
      // plan was to replace it and its ETag is still the same.
      if (!planned.covers(action)) {
        this.#warn(`Left ${visibleName(action.source!.key)} as it is, because it changed after planning.`);
        return;
      }
      batch.add(action);
      // Full batches go out while the comparison is still going on. 12,500 new objects leave as
      // 10,000 from here and 2,500 after it.
      if (!batch.isFull) return;
      await this.#transfer(batch);
      batch = new CopyBatch(this.#relationship);
    });
    // Known only at the end, when full batches may have gone out already. The rest is not sent,
    // and nothing is deleted.
    if (!plan.canApply) throw new Error(`The relationship changed while syncing: ${plan.blockers.join(' ')}`);
    if (!batch.isEmpty) await this.#transfer(batch);
    // Kept back until the last batch is through, so that one object that failed does not hold up
    // the copies after it.
    if (this.#incomplete) throw this.#incomplete;
  }

  async #transfer(batch: CopyBatch): Promise<void> {
    const { transfers } = this.#services;
    const { signal } = this.live;
    signal.throwIfAborted();
    const { id } = await transfers.start(batch.request);
    this.live.enter({ childTransferJobIds: [...this.live.job.childTransferJobIds, id] });
    let cancelled: Promise<unknown> | undefined;
    const cancel = () => {
      cancelled = transfers
        .cancel(id)
        .catch((error) => console.warn(`[syncs] ${id} could not be cancelled`, error));
    };
    // The run may have been cancelled while the transfer was being started. A listener that is
    // added after the abort is not called any more, so this has to be asked separately.
    if (signal.aborted) cancel();
    signal.addEventListener('abort', cancel);
    await transfers.waitFor(id);
    signal.removeEventListener('abort', cancel);
    // The transfer may end before the call that cancels it has returned. The run waits for both,
    // and a failed cancel is only logged.
    await cancelled;
    signal.throwIfAborted();
    this.#count(
      id,
      transfers.listJobs().find((job) => job.id === id),
    );
  }

  /** Takes over what a transfer has done. Fails when it did not come to its end; single objects hold up no others. */
  #count(id: string, job: CrossProfileTransferJob | undefined): void {
    if (!job) throw new Error(`Transfer batch ${id} disappeared.`);
    // Comes before the status is looked at, so a transfer that failed hands over what it knows,
    // too.
    this.#services.keepOwners(job);
    for (const warning of job.warnings) this.#warn(warning);
    const { copiedObjects, failedObjects } = this.live.job;
    this.live.enter({
      copiedObjects: copiedObjects + job.copiedObjects,
      failedObjects: failedObjects + job.failedObjects,
    });
    if (job.status === 'completed') return;
    const fault = new Error(
      `Transfer batch ${id} ended with ${job.status}${job.error ? `: ${job.error}` : '.'}`,
    );
    if (job.status !== 'completed-with-errors') throw fault;
    // The next batches still go out. The first fault is kept, and it is the one that the run ends
    // with.
    this.#incomplete ??= fault;
  }

  async #deleteAll(sides: Sides, deletions: readonly PlannedDeletion[]): Promise<void> {
    let failure: unknown;
    // After the first error the remaining deletions are passed over. Such an error is an abort or
    // a source that could not be asked; what goes wrong with a single deletion is counted in
    // #delete.
    await inLanes(deletionLanes, deletions, async (deletion) => {
      // Deletions under way come to their end before the run does.
      if (!failure) await this.#delete(sides, deletion).catch((error) => (failure ??= error));
    });
    if (failure) throw failure;
  }

  async #delete({ source, destination }: Sides, planned: PlannedDeletion): Promise<void> {
    this.live.signal.throwIfAborted();
    const name = visibleName(planned.key);
    // Stands outside the try: if the source does not answer, nothing shows that the object is
    // missing there, and the run fails instead of going on to the next one.
    if (await look(source, planned.key)) {
      this.#fail(`Skipped deleting ${name} because it appeared in the source after planning.`);
      return;
    }
    try {
      // What is already gone counts neither as deleted nor as failed.
      const outcome = await removePlanned(destination, planned, this.#isSuspended);
      if (outcome === 'deleted') this.live.progress({ deletedObjects: this.live.job.deletedObjects + 1 });
      if (outcome === 'changed')
        this.#fail(`Skipped deleting ${name} because the destination changed after planning.`);
    } catch (error) {
      // What was interrupted has not failed, but nobody can say any more whether it was done.
      if (this.live.signal.aborted) this.#warn(`${name} may have been deleted right before the end.`);
      // Leaves before the object is counted as failed.
      this.live.signal.throwIfAborted();
      this.#fail(`Did not delete ${name}: ${messageOf(error)}`);
    }
  }

  #warnOfKept(key: string): void {
    this.#warn(`Left ${visibleName(key)} as it is: somebody has changed or added it at the destination.`);
  }

  #fail(warning: string): void {
    this.live.progress({ failedObjects: this.live.job.failedObjects + 1 });
    this.#warn(warning);
  }

  #warn(text: string): void {
    const { warnings } = this.live.job;
    // The 501st different warning is replaced by the note that others were omitted. From then on
    // there are more than 500, and nothing is added.
    if (warnings.length > mostWarnings || warnings.includes(text)) return;
    const isLast = warnings.length === mostWarnings;
    const warning = isLast ? 'Additional per-object warnings were omitted from local history.' : text;
    this.live.progress({ warnings: [...warnings, warning] });
  }

  /** A run that is being cancelled goes into no other state. */
  #enter(changes: Partial<CrossProfileSyncRun>): void {
    this.live.signal.throwIfAborted();
    this.live.enter(changes);
  }

  #explain(error: unknown): Outcome {
    // Asked first, because a cancelled run can fail with many an error that only follows from the
    // cancelling.
    if (this.live.stopReason) return { status: 'canceled', error: undefined };
    const { source, destination } = this.#relationship;
    // S3 also denies access when a bucket does not belong to the owner that the request expects,
    // so the hint is given only where such an owner is stored.
    const hint =
      isAccessDenied(error) && (source.expectedBucketOwner || destination.expectedBucketOwner)
        ? ' If a bucket was made anew in another AWS account, save this relationship again.'
        : '';
    return { status: 'failed', error: (messageOf(error) || 'The sync run failed.') + hint };
  }
}
