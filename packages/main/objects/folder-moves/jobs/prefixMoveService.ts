import { join } from 'node:path';
import type { RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import { nothingCounted, type PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { PrefixMovePlan, PrefixMovePlanRequest } from '@corvane/bridge/objects/folderMovePlan.ts';
import type { StartPrefixMoveRequest } from '@corvane/bridge/objects/folderMoves.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { Shell } from '@corvane/shell';
import {
  holdClient,
  isSameOwner,
  type LastingSignIn,
  type OwnedWork,
  refuseOtherOwner,
  requireOwner,
} from '../../../connections/index.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { JobRows, Jobs } from '../../../jobs/index.ts';
import { requireConfirmation } from '../../../requests/inputs.ts';
import { newId } from '../../../requests/newId.ts';
import type { HalfUpload } from '../../../s3/copying/copiesUnderWay.ts';
import type { JobPlaces } from '../../../s3/places/jobPlaces.ts';
import { type Journey, type KnowsMirrors, refuseMirrored } from '../../../s3/places/mirrors.ts';
import type { HearsOfMoves } from '../../../s3/places/movedObject.ts';
import { type KnowsJobs, startApart } from '../../../s3/places/refuseMeeting.ts';
import { RUN_PAGE_SIZE } from '../limits.ts';
import { createObjectMover } from '../object/moveObject.ts';
import { journeyOf, mirrorWarnings } from '../plan/mirrorWarning.ts';
import { planFolderMove } from '../plan/planFolderMove.ts';
import { PrefixMovePlans } from '../plan/prefixMovePlans.ts';
import { destinationKeyFor } from '../prefixes.ts';
import { MoveJournal } from './moveJournal.ts';
import { MoveRun } from './moveRun.ts';
import { refuseUnfinished } from './refuseOverlap.ts';

export interface PrefixMoveServices extends LastingSignIn {
  shell: Pick<Shell, 'records' | 'userDataFolder'>;
  work: KnowsMirrors & KnowsJobs & HearsOfMoves;
  /** Hears of each change of a job, of its progress now and then. */
  emit(job: PrefixMoveJob): void;
  createMover?: typeof createObjectMover;
  /** `RUN_PAGE_SIZE` unless given. */
  pageSize?: number;
}

/**
 * Moves of whole folders within a bucket. A job outlasts a pause and the end of the program, and then goes on where it was. It only
 * goes on by itself after its owner has been in another account.
 */
export class PrefixMoveService extends Jobs<PrefixMoveJob> {
  readonly #services: PrefixMoveServices;
  readonly #plans = new PrefixMovePlans();
  readonly #folder: string;

  constructor(services: PrefixMoveServices) {
    const error =
      'Corvane closed before this move finished. Resume continues from the journal without repeating finished objects.';
    const open = () => services.shell.records<PrefixMoveJob>('folder-moves');
    super(new JobRows({ open, leftBehind: { statuses: ['running'], error } }), 'Move job not found.');
    this.#services = services;
    this.#folder = join(services.shell.userDataFolder, 'transfer-journals');
  }

  /** Finds out what a move would do, and keeps that for a while so that it can be started. */
  async plan(
    request: PrefixMovePlanRequest,
    onPage: Parameters<typeof planFolderMove>[2],
  ): Promise<PrefixMovePlan> {
    const client = holdClient(this.#services);
    const owner = this.#services.identity.currentOwner()!;
    const plan = await planFolderMove(client, request, onPage);
    const mirrors = this.#services.work.listMirrors();
    const warnings = await mirrorWarnings(client, mirrors, { ...owner, ...plan });
    return this.#plans.add({ ...plan, warnings: [...warnings, ...plan.warnings] }, owner);
  }

  /** Makes a job of a plan that the user has looked over, and starts it. A plan that was refused can be started later. */
  async startFromPlan({ planId, confirm }: StartPrefixMoveRequest): Promise<PrefixMoveJob> {
    const { plan, owner } = this.#plans.require(planId);
    requireConfirmation(confirm, 'Review and confirm the move first.');
    const blocking = plan.warnings.find(({ severity }) => severity === 'blocking');
    if (blocking) throw new Error(blocking.message);
    if (!isSameOwner(owner, this.#services.identity.currentOwner()))
      throw new Error('The active profile changed after the review. Review the move again.');
    const { bucketName, sourcePrefix, destinationPrefix } = plan;
    const folders = { ...owner, bucketName, sourcePrefix, destinationPrefix };
    const journey = journeyOf(folders);
    refuseUnfinished(journey, this.listJobs());
    refuseMirrored(this.#services.work, journey);
    return await this.#startApart(journey, () => {
      // Whoever presses twice gets one move.
      this.#plans.require(planId);
      const job = this.#add(plan, folders);
      this.#plans.remove(planId);
      return this.#run(job.id);
    });
  }

  /** Begins a job or goes on with it, in the background. Once it has taken up all objects, it tries again what has failed. */
  async start(id: string): Promise<PrefixMoveJob> {
    const job = this.require(id);
    if (this.running.has(id)) return job;
    if (job.status === 'completed') throw new Error('This move already finished.');
    requireOwner(job, this.#services.identity.currentOwner());
    return await this.#startApart(journeyOf(job), () => this.#run(id), id);
  }

  /** `resumedJob` is one that has begun before. */
  #startApart(
    { from, to }: Journey,
    start: () => PrefixMoveJob,
    resumedJob?: string,
  ): Promise<PrefixMoveJob> {
    const undertaking = { takes: [from], empties: true, brings: [to], resumedJob };
    return startApart(this.#services.work, undertaking, start);
  }

  #add(
    { objectCount, totalBytes, exact }: PrefixMovePlan,
    folders: RecordedOwner & Parameters<typeof journeyOf>[0],
  ): PrefixMoveJob {
    const now = new Date().toISOString();
    const job: PrefixMoveJob = {
      id: newId('mv'),
      ...folders,
      estimatedObjects: objectCount,
      estimatedBytes: totalBytes,
      estimateExact: exact,
      status: 'paused',
      counters: nothingCounted,
      failures: [],
      createdAt: now,
      updatedAt: now,
    };
    const journal = this.#journalOf(job);
    try {
      journal.create();
      this.rows.add(job);
    } catch (error) {
      journal.remove();
      throw error;
    }
    return job;
  }

  #run(id: string): PrefixMoveJob {
    const running = this.running.get(id);
    if (running) return running.live.job;
    const job = this.require(id);
    const owner = this.#services.identity.currentOwner();
    requireOwner(job, owner);
    refuseMirrored(this.#services.work, journeyOf(job));
    const services = {
      createMover: createObjectMover,
      pageSize: RUN_PAGE_SIZE,
      ...this.#services,
      save: (state: PrefixMoveJob) => this.rows.update(state),
      journal: this.#journalOf(job),
    };
    return this.keep(new MoveRun(job, owner, services));
  }

  /** Ends the moves of who is not signed in any more; they go on once their owner is back. */
  leave(): void {
    const owner = this.#services.identity.currentOwner();
    for (const { live } of this.running.values())
      if (!isSameOwner(live.job, owner)) live.endAll(new Error('Somebody else has signed in.'));
  }

  /** Goes on with the moves of the signed-in user that have waited for them. */
  async goOn(): Promise<void> {
    const owner = this.#services.identity.currentOwner();
    // Their last run may still be ending.
    const left = [...this.running.values()].filter(({ live }) => live.signal.aborted);
    await Promise.all(left.map(({ ended }) => ended));
    for (const job of this.listJobs().filter(({ goesOn }) => goesOn)) {
      if (refuseOtherOwner(job, owner)) continue;
      try {
        await this.start(job.id);
      } catch (error) {
        this.rows.update({ ...job, goesOn: undefined, error: messageOf(error) });
      }
    }
  }

  /** What `goOn` begins, of all owners. */
  listOwned(): OwnedWork[] {
    return this.listJobs()
      .filter(({ goesOn }) => goesOn)
      .map((owner) => ({ owner, kind: 'folderMoves', count: 1 }));
  }

  async retryFailures(id: string): Promise<PrefixMoveJob> {
    if (this.running.has(id)) throw new Error('The move is still running.');
    if (!['completed-with-errors', 'failed'].includes(this.require(id).status))
      throw new Error('Only a finished move with failures can be retried.');
    return await this.start(id);
  }

  /** Gives a job up. What it has moved stays so. Answers what it leaves behind that costs money. */
  async discard(id: string): Promise<string | undefined> {
    const job = this.require(id);
    const refuseRunning = () => {
      if (this.running.has(id)) throw new Error('Pause the move before discarding it.');
    };
    refuseRunning();
    const journal = this.#journalOf(job);
    // A damaged journal does not tell.
    const hasParts = await journal.hasParts().catch(() => true);
    refuseRunning();
    journal.remove();
    this.rows.remove([job]);
    if (!hasParts) return undefined;
    return `Parts of unfinished copies may still be in ${visibleName(job.bucketName)}, and cost money until they are removed. The lifecycle rule “Abort incomplete multipart uploads” in the bucket's settings does that.`;
  }

  /** The copies in parts that its jobs have begun: they throw these away when they go on. */
  async listHalfUploads(): Promise<HalfUpload[]> {
    const found: HalfUpload[] = [];
    for (const job of this.listJobs()) {
      if (job.status === 'completed') continue;
      const { bucketName: bucket, sourcePrefix, destinationPrefix } = job;
      for await (const { k, u: uploadId = '' } of this.#journalOf(job).halfCopies())
        found.push({ bucket, key: destinationKeyFor(k, sourcePrefix, destinationPrefix), uploadId });
    }
    return found;
  }

  /** The folders between which objects are still on their way. */
  listJobPlaces(): JobPlaces[] {
    return this.listJobs()
      .filter(({ status }) => status !== 'completed')
      .map((job) => ({ ...journeyOf(job), jobId: job.id, ...standingOf(job) }));
  }

  #journalOf({ id }: PrefixMoveJob): MoveJournal {
    return new MoveJournal(this.#folder, id);
  }
}

function standingOf({ status }: PrefixMoveJob): Pick<JobPlaces, 'state' | 'remedy'> {
  if (status === 'completed-with-errors')
    return { state: 'ended', remedy: 'Retry or discard it in Transfers first.' };
  const state = status === 'running' ? 'running' : 'resting';
  return { state, remedy: 'Resume or discard it in Transfers first.' };
}
