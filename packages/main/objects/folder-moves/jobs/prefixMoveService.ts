import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { PrefixMovePlan, PrefixMovePlanRequest } from '@corvane/bridge/objects/folderMovePlan.ts';
import type { StartPrefixMoveRequest } from '@corvane/bridge/objects/folderMoves.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { Shell } from '@corvane/shell';
import {
  holdClient,
  isSameOwner,
  requireOwner,
  type S3ClientManager,
  type SignedIn,
  uninterrupted,
} from '../../../connections/index.ts';
import { requireConfirmation } from '../../../inputs.ts';
import { JobRows, Jobs } from '../../../jobs/index.ts';
import { RUN_PAGE_SIZE } from '../limits.ts';
import { createObjectMover } from '../object/moveObject.ts';
import { planFolderMove } from '../plan/planFolderMove.ts';
import { PrefixMovePlans } from '../plan/prefixMovePlans.ts';
import { nothingCounted } from './countStep.ts';
import { MoveJournal } from './moveJournal.ts';
import { MoveRun } from './moveRun.ts';

export interface PrefixMoveServices {
  shell: Pick<Shell, 'records' | 'userDataFolder'>;
  clients: SignedIn['clients'] & Pick<S3ClientManager, 'renewExpired'>;
  identity: SignedIn['identity'];
  /** Hears of each change of a job, of its progress now and then. */
  emit(job: PrefixMoveJob): void;
  createMover?: typeof createObjectMover;
  /** `RUN_PAGE_SIZE` unless given. */
  pageSize?: number;
}

type Folders = Pick<PrefixMoveJob, 'bucketName' | 'endpoint' | 'sourcePrefix' | 'destinationPrefix'>;

/**
 * Moves of whole folders within a bucket. A job outlasts a pause and the end of the program, and then goes on where it was; it
 * never goes on by itself.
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
    return this.#plans.add(await planFolderMove(client, request, onPage), owner);
  }

  /** Makes a job of a plan that the user has looked over, and starts it. A plan that was refused can be started later. */
  startFromPlan({ planId, confirm }: StartPrefixMoveRequest): PrefixMoveJob {
    const { plan, owner } = this.#plans.require(planId);
    requireConfirmation(confirm, 'Review and confirm the move first.');
    const blocking = plan.warnings.find(({ severity }) => severity === 'blocking');
    if (blocking) throw new Error(blocking.message);
    if (!isSameOwner(owner, this.#services.identity.currentOwner()))
      throw new Error('The active profile changed after the review. Review the move again.');
    const { bucketName, sourcePrefix, destinationPrefix } = plan;
    const folders = { ...owner, bucketName, sourcePrefix, destinationPrefix };
    const unfinished = this.listJobs().find(
      (job) =>
        job.status !== 'completed' && isSameBucket(job, folders) && touch(job.sourcePrefix, sourcePrefix),
    );
    if (unfinished) {
      throw new Error(
        `An unfinished move of ${uriOf(unfinished, unfinished.sourcePrefix)} overlaps this folder. Resume or discard it in Transfers first.`,
      );
    }
    this.#refuseMeeting(folders);

    const now = new Date();
    const job: PrefixMoveJob = {
      id: `mv_${now.getTime().toString(36)}_${randomBytes(4).toString('hex')}`,
      ...folders,
      estimatedObjects: plan.objectCount,
      estimatedBytes: plan.totalBytes,
      estimateExact: plan.exact,
      status: 'paused',
      counters: nothingCounted,
      failures: [],
      createdAt: now.toISOString(),
      updatedAt: now.toISOString(),
    };
    const journal = this.#journalOf(job);
    try {
      journal.create();
      this.rows.add(job);
    } catch (error) {
      journal.remove();
      throw error;
    }
    this.#plans.remove(planId);
    return this.start(job.id);
  }

  /** Begins a job or goes on with it, in the background. Once it has taken up all objects, it tries again what has failed. */
  start(id: string): PrefixMoveJob {
    const running = this.running.get(id);
    if (running) return running.live.job;
    const job = this.require(id);
    if (job.status === 'completed') throw new Error('This move already finished.');
    const owner = this.#services.identity.currentOwner();
    requireOwner(job, owner);
    this.#refuseMeeting(job);
    const services = {
      createMover: createObjectMover,
      pageSize: RUN_PAGE_SIZE,
      ...this.#services,
      save: (state: PrefixMoveJob) => this.rows.update(state),
      journal: this.#journalOf(job),
    };
    // The request that has started it ends at once.
    return this.keep(uninterrupted(() => new MoveRun(job, owner, services)));
  }

  retryFailures(id: string): PrefixMoveJob {
    if (this.running.has(id)) throw new Error('The move is still running.');
    if (!['completed-with-errors', 'failed'].includes(this.require(id).status))
      throw new Error('Only a finished move with failures can be retried.');
    return this.start(id);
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

  /** One of two moves that meet could take the other's object for its own copy, and both would be deleted. */
  #refuseMeeting(folders: Folders): void {
    const foldersOf = ({ sourcePrefix, destinationPrefix }: Folders) => [sourcePrefix, destinationPrefix];
    for (const { live } of this.running.values()) {
      const { job } = live;
      const meets = foldersOf(job).some((one) => foldersOf(folders).some((other) => touch(one, other)));
      if (!meets || !isSameBucket(job, folders)) continue;
      throw new Error(
        `The move of ${uriOf(job, job.sourcePrefix)} to ${uriOf(job, job.destinationPrefix)} is still running and works in the same folders. Wait until it has finished, or pause it first.`,
      );
    }
  }

  #journalOf({ id }: PrefixMoveJob): MoveJournal {
    return new MoveJournal(this.#folder, id);
  }
}

/** Whether two folders are the same, or one lies in the other. */
function touch(one: string, other: string): boolean {
  return one.startsWith(other) || other.startsWith(one);
}

function isSameBucket(one: Folders, other: Folders): boolean {
  return one.bucketName === other.bucketName && one.endpoint === other.endpoint;
}

function uriOf({ bucketName }: Folders, prefix: string): string {
  return visibleName(`s3://${bucketName}/${prefix}`);
}
