/*
 * Takes a transfer job through its life: a request is checked, becomes a job with a saved row and
 * files of its own, and is launched as a `TransferJobRun`. Starting, resuming and retrying share
 * one path: read-only accounts and mirrored places are refused first, then `#startApart` gets the
 * launch as a callback together with the places that the job touches. What is known of a job is
 * spread over its row, its files in the journal folder and the live run in `running`. A live run
 * saves its own state, so other code has it stop and end before changing the row of a job.
 */
import { join } from 'node:path';
import { isActiveJobState, isDoneJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfilePreflightResult } from '@corvane/bridge/cross-profile/preflight.ts';
import type {
  CrossProfileTransferFailure,
  CrossProfileTransferJob,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import type { Shell } from '@corvane/shell';
import type { AccountClients } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { Jobs } from '../../jobs/index.ts';
import type { HalfUpload } from '../../s3/copying/copiesUnderWay.ts';
import type { JobPlaces } from '../../s3/places/jobPlaces.ts';
import type { KnowsMirrors } from '../../s3/places/mirrors.ts';
import type { HearsOfMoves } from '../../s3/places/movedObject.ts';
import { findMeeting, type KnowsJobs, startApart, type Undertaking } from '../../s3/places/refuseMeeting.ts';
import type { MutationTarget, SavedProfileGuard } from '../../workbench/index.ts';
import { unfinishedUploads } from '../object/uploads.ts';
import { placesOf } from '../placesOf.ts';
import { reviewMirrors } from '../preflight/reviewMirrors.ts';
import { checkMirrors, refuseMirroredJob } from '../request/mirrored.ts';
import { refuseOverlap } from '../request/overlap.ts';
import { MAX_KEYS } from '../request/transferOptions.ts';
import { requireTransfer } from '../request/transferRules.ts';
import type { TransferItem } from '../transferItem.ts';
import { removesOriginals, replacesOthers } from '../transferRun.ts';
import { chosenItems, newJob, type TransferOrder } from './newJob.ts';
import { isFinished, openTransferRows } from './openTransferRows.ts';
import { removeHalfUploads } from './removeHalfUploads.ts';
import { TransferFiles } from './transferFiles.ts';
import { TransferJobRun } from './transferJobRun.ts';
import { type TransferWork, transferWork } from './transferWork.ts';

export interface CrossProfileTransferServices {
  shell: Pick<Shell, 'records' | 'settings' | 'userDataFolder'>;
  accountClients: AccountClients;
  mirrors: KnowsMirrors;
  jobsAtWork: KnowsJobs & HearsOfMoves;
  assertSavedProfileMutationsAllowed: SavedProfileGuard;
  /** Hears of each change of a job, of its progress now and then. */
  emit(job: CrossProfileTransferJob): void;
  /** What tests put in the place of parts of a job. */
  work?: Partial<TransferWork>;
}

/**
 * Transfers between saved accounts. A job outlasts a pause and the end of the program, and then goes on where it was; it never
 * goes on by itself.
 */
export class CrossProfileTransferService extends Jobs<CrossProfileTransferJob> {
  readonly #services: CrossProfileTransferServices;
  readonly #work: TransferWork;
  readonly #folder: string;
  /**
   * Cancellations under way, by the id of the job. `shutdown` waits for these too.
   */
  readonly #cancelling: Answers = new Map();
  readonly #retrying: Answers = new Map();

  constructor(services: CrossProfileTransferServices) {
    // The callback may only be called once `super` has returned: before that there is no `this`,
    // and `#folder` is set later still.
    super(
      openTransferRows(services.shell, (job) => this.#filesOf(job)),
      'Transfer job not found.',
    );
    this.#services = services;
    // A part given in `services.work` wins over the usual one, because it is spread last.
    this.#work = { ...transferWork, ...services.work };
    this.#folder = join(services.shell.userDataFolder, 'transfer-journals');
  }

  /** Finds out whether a transfer can begin. Never fails. */
  async preflight(request: CrossProfileTransferRequest): Promise<CrossProfilePreflightResult> {
    const { accountClients, mirrors, jobsAtWork } = this.#services;
    const preflighted = await this.#work.preflight(accountClients, request);
    const found = await reviewMirrors(accountClients, mirrors, request, preflighted);
    if (!found.success) return found;
    const { keys, ...transfer } = requireTransfer(request);
    // Builds the same undertaking as `#startApart` does for a real start, but makes no job, writes
    // no files and launches nothing.
    const detail = await findMeeting(jobsAtWork, this.#undertakingOf({ ...transfer, id: '' }, keys));
    if (!detail) return found;
    const check = { id: 'unfinished-move', label: 'Objects on their way', status: 'fail', detail } as const;
    // The obstacle shows up twice: as the error of the whole answer, and as a failed check after
    // those that went before.
    return { ...found, success: false, error: detail, checks: [...found.checks, check] };
  }

  /** Makes a job, and starts it. */
  async start(request: CrossProfileTransferRequest): Promise<CrossProfileTransferJob> {
    const transfer = requireTransfer(request);
    const { accountClients, mirrors } = this.#services;
    await refuseOverlap(accountClients, transfer);
    const warning = await checkMirrors(accountClients, mirrors, transfer);
    // The chosen keys do not become part of the job: they go into its files. `reviewedDestination`
    // leaves the options in the same way and is used only for the chosen items.
    const { strategy, keys, ...wanted } = transfer;
    const { reviewedDestination, ...options } = wanted.options;
    const job = newJob({ ...wanted, requestedStrategy: strategy, options });
    if (warning) job.warnings.push(warning);
    this.#refuseReadOnly(job);
    return await this.#startApart(job, keys, async () => {
      // A mirror may have been saved meanwhile.
      refuseMirroredJob(accountClients, mirrors, job);
      // Files and row have to exist before the launch, since the run works with both. Without
      // `keys` nothing is chosen, and the job stands for all below its prefix.
      return this.#launch(await this.#add(job, keys && [chosenItems(job, keys, reviewedDestination)]));
    });
  }

  /** How a job stands, and the first objects that have failed. */
  async getJob(
    id: string,
  ): Promise<{ job: CrossProfileTransferJob; failures: CrossProfileTransferFailure[] }> {
    const job = this.require(id);
    const files = this.#filesOf(job);
    files.read();
    return { job, failures: await files.firstFailures() };
  }

  /** Has a job stop soon. What is half sent is kept, and goes on later. */
  pause(id: string): CrossProfileTransferJob {
    // Does nothing for a job without a live run, or for one that is already pausing or being
    // cancelled. It does not wait for the run to end, so the job returned may still be on its way
    // to a stop.
    const live = this.running.get(id)?.live;
    if (live && ['queued', 'preflighting', 'running'].includes(live.job.status)) {
      live.enter({ status: 'pausing' });
      live.stop('pause');
    }
    return this.require(id);
  }

  /**
   * Goes on with a job that rests, and returns any other as it stands, so asking twice does no
   * harm.
   */
  async resume(id: string): Promise<CrossProfileTransferJob> {
    const job = this.require(id);
    if (!this.#isResting(job)) return job;
    this.#refuseReadOnly(job);
    refuseMirroredJob(this.#services.accountClients, this.#services.mirrors, job);
    const keys = await this.#waitingKeys(job);
    // Looks at the job afresh, since time has passed while its keys were read. If two calls both
    // got past the first check and one has launched the job, the other finds its id in `running`
    // and only returns the job.
    const goOn = () => {
      const now = this.require(id);
      return this.#isResting(now) ? this.#launch(now) : now;
    };
    return await this.#startApart(job, keys, goOn, id);
  }

  /**
   * The status alone is not enough: as long as a run is still in `running`, a second one must not
   * begin on the same files.
   */
  #isResting({ id, status }: CrossProfileTransferJob): boolean {
    return !this.running.has(id) && ['paused', 'interrupted', 'failed'].includes(status);
  }

  /** Gives a job up. What has arrived stays, what is half sent is removed. */
  async cancel(id: string): Promise<CrossProfileTransferJob> {
    return await once(this.#cancelling, id, () => this.#cancel(id));
  }

  /** Makes a new job of all that has failed. It takes over what is half sent. */
  async retryFailures(id: string): Promise<CrossProfileTransferJob> {
    return await once(this.#retrying, id, () => this.#retry(id));
  }

  async #retry(id: string): Promise<CrossProfileTransferJob> {
    const job = this.require(id);
    if (this.running.has(id)) throw new Error('This transfer is still running. Pause it first.');
    if (job.failedObjects === 0) throw new Error('This transfer has no retained failures to retry.');
    this.#refuseReadOnly(job);
    refuseMirroredJob(this.#services.accountClients, this.#services.mirrors, job);
    const files = this.#filesOf(job);
    files.read();
    // A retry of a retry keeps pointing to the first job: when A is retried as B and B as C, both
    // B and C have A as their `firstJobId`.
    const { firstJobId = id, begunAt, hasUnfinishedUploads } = job;
    const retry = { ...newJob(job), firstJobId, begunAt, hasUnfinishedUploads };
    const begin = async () => {
      // The order matters: the failed items are in the files of the new job before the old one
      // hands over. If adding fails, the old job has given nothing away and can be retried again.
      const added = await this.#add(retry, files.failedItems());
      files.handOver();
      // Turns false into undefined, so the mark is either true or absent.
      const isLeft = (await files.hasUploads()) || undefined;
      this.#change(this.require(id), { hasUnfinishedUploads: isLeft });
      return this.#launch(added);
    };
    return await this.#startApart(retry, await gatherKeys(files.failedItems()), begin, id);
  }

  /** For a sign-out or the end of the program: all that runs stops, and can be resumed. What is being cancelled ends so. */
  override async shutdown(): Promise<void> {
    // A cancellation still has to clean up after its run has ended, so waiting for the runs is not
    // enough. `allSettled` keeps one that fails from failing the shutdown.
    await Promise.all([super.shutdown(), Promise.allSettled(this.#cancelling.values())]);
  }

  /** The copies in parts that its jobs go on with or remove. */
  async listHalfUploads(): Promise<HalfUpload[]> {
    const found: HalfUpload[] = [];
    for (const job of this.listJobs()) {
      if (isFinished(job)) continue;
      const files = this.#filesOf(job);
      // An error here fails the whole list, unlike in `#waitingKeys`, so nobody takes a part of
      // the uploads for all of them.
      files.read();
      for await (const { prior } of files.unfinishedUploads()) {
        for (const { upload } of unfinishedUploads(prior))
          found.push({ bucket: job.destination.bucket, key: upload.key, uploadId: upload.id });
      }
    }
    return found;
  }

  /** Where its transfers have objects on their way. Of copies, only those of whole folders would not notice what is gone. */
  async listJobPlaces(): Promise<JobPlaces[]> {
    const found: JobPlaces[] = [];
    for (const job of this.listJobs()) {
      const isMove = removesOriginals(job);
      const standing = standingOf(job);
      // A copy of three chosen objects has a number in `totalObjects` and is left out; a move of
      // the same three is listed, and so is a copy with no number.
      if (!standing || !(isMove || job.totalObjects === undefined)) continue;
      const places = placesOf(this.#services.accountClients, job, await this.#waitingKeys(job));
      found.push({ ...places, jobId: job.id, isMove, replaces: replacesOthers(job), ...standing });
    }
    return found;
  }

  async #add(
    job: CrossProfileTransferJob,
    chosen: AsyncIterable<TransferItem[]> | TransferItem[][] | undefined,
  ): Promise<CrossProfileTransferJob> {
    const files = this.#filesOf(job);
    // Zero for chosen objects, to be counted up below: batches of 500 and 20 make 520. Without a
    // choice it stays undefined, which marks a job for all below the prefix.
    const added = { ...job, totalObjects: chosen && 0 };
    try {
      files.create();
      for await (const items of chosen ?? []) {
        files.choose(items);
        added.totalObjects! += items.length;
      }
      // The row comes last, so no job is listed whose files are incomplete. If anything fails
      // before, the files are removed again.
      this.rows.add(added);
      return added;
    } catch (error) {
      files.remove();
      throw error;
    }
  }

  /** `keys` are the chosen objects, and `resumedJob` is one that has begun before. */
  async #startApart(
    job: CrossProfileTransferJob,
    keys: readonly string[] | undefined,
    start: () => CrossProfileTransferJob | Promise<CrossProfileTransferJob>,
    resumedJob?: string,
  ): Promise<CrossProfileTransferJob> {
    const undertaking = { ...this.#undertakingOf(job, keys), resumedJob };
    return await startApart(this.#services.jobsAtWork, undertaking, start);
  }

  #undertakingOf(
    job: Parameters<typeof placesOf>[1] & Parameters<typeof removesOriginals>[0],
    keys: readonly string[] | undefined,
  ): Undertaking {
    const { from, to } = placesOf(this.#services.accountClients, job, keys);
    // Both kinds of transfer take from the source and bring to the destination; only one that
    // removes its originals also empties the source.
    return { takes: [from], empties: removesOriginals(job), brings: [to] };
  }

  /** The chosen objects that are still to be transferred; nothing for all below the prefix, or when nobody knows. */
  async #waitingKeys(job: CrossProfileTransferJob): Promise<string[] | undefined> {
    if (job.totalObjects === undefined) return undefined;
    const files = this.#filesOf(job);
    try {
      files.read();
      return await gatherKeys(files.waiting());
    } catch {
      // Files that cannot be read give the same answer as a whole folder, rather than an empty
      // list, which would claim that nothing is waiting.
      return undefined;
    }
  }

  #launch(job: CrossProfileTransferJob): CrossProfileTransferJob {
    const { accountClients, jobsAtWork, emit } = this.#services;
    return this.keep(
      new TransferJobRun(job, {
        accountClients,
        jobsAtWork,
        work: this.#work,
        files: this.#filesOf(job),
        emit,
        // The run writes its row through this, which is why `#cancel` awaits its end before
        // changing the job.
        save: (state) => this.rows.update(state),
      }),
    );
  }

  async #cancel(id: string): Promise<CrossProfileTransferJob> {
    const asked = this.require(id);
    if (isFinished(asked)) return asked;
    const run = this.running.get(id);
    if (run) {
      run.live.enter({ status: 'canceling' });
      // Stops it as a pause would, which keeps what is half sent: removing that is done below,
      // once nothing is being sent any more.
      run.live.stop('pause');
      await run.ended;
    } else this.#change(asked, { status: 'canceling' });
    // Read again, because the run may have saved a later state while it was stopping.
    const job = this.require(id);
    // The job has come to its end first.
    if (isFinished(job)) return job;
    try {
      const { accountClients } = this.#services;
      const warning = await removeHalfUploads(job, this.#filesOf(job), accountClients, this.#work);
      return this.#change(job, {
        status: 'canceled',
        error: undefined,
        completedAt: new Date().toISOString(),
        hasUnfinishedUploads: undefined,
        warnings: warning ? [...job.warnings, warning] : job.warnings,
      });
    } catch (error) {
      const reason = run
        ? 'Cancellation was requested, but multipart cleanup is still pending. Retry Cancel when connectivity is restored.'
        : `Cancellation cleanup is still pending: ${messageOf(error)}`;
      // A failed cleanup does not reject. The job goes back to 'paused' with its uploads still
      // marked, so it can be cancelled again or resumed.
      return this.#change(job, {
        status: 'paused',
        error: reason,
        completedAt: undefined,
        hasUnfinishedUploads: true,
      });
    }
  }

  /**
   * Saves and announces a whole job, not just the changes. `job` should therefore be the latest
   * state, or older values would come back with it.
   */
  #change(job: CrossProfileTransferJob, changes: Partial<CrossProfileTransferJob>): CrossProfileTransferJob {
    const changed = { ...job, ...changes, updatedAt: new Date().toISOString() };
    this.rows.update(changed);
    this.#services.emit(changed);
    return changed;
  }

  #refuseReadOnly(job: TransferOrder): void {
    this.#services.assertSavedProfileMutationsAllowed(
      crossProfileTransferMutationTargets(job),
      `Cross-profile ${job.operation}`,
    );
  }

  /**
   * Makes a new object each time, so callers that want to know what the files hold call `read()`
   * on it first.
   */
  #filesOf(job: CrossProfileTransferJob): TransferFiles {
    return new TransferFiles(this.#folder, job);
  }
}

type Answers = Map<string, Promise<CrossProfileTransferJob>>;

/** Who asks again before the answer gets the same one. */
function once(
  answers: Answers,
  id: string,
  work: () => Promise<CrossProfileTransferJob>,
): Promise<CrossProfileTransferJob> {
  // The entry goes away on success and on failure alike, so a later call tries anew. `finally`
  // runs its callback only after the current code, so the entry is set before it can be deleted.
  const answer = answers.get(id) ?? work().finally(() => answers.delete(id));
  answers.set(id, answer);
  return answer;
}

/** All keys, unless a set of so many would be too large. */
async function gatherKeys(batches: AsyncIterable<TransferItem[]>): Promise<string[] | undefined> {
  const keys: string[] = [];
  for await (const items of batches) {
    keys.push(...items.map(({ key }) => key));
    // Checked after each batch, so reading stops early. Exactly `MAX_KEYS` keys are still
    // returned; one more gives undefined, which callers treat like a whole folder.
    if (keys.length > MAX_KEYS) return undefined;
  }
  return keys;
}

/** Nothing for a job that has nothing on its way any more. */
function standingOf(job: CrossProfileTransferJob): Pick<JobPlaces, 'state' | 'remedy'> | undefined {
  const { status, processedObjects } = job;
  const remedy = 'Resume or cancel it in Transfers first.';
  if (isActiveJobState(status)) return { state: 'running', remedy };
  if (!isDoneJobState(status)) return { state: 'resting', remedy };
  // Of the jobs that are done, only a failed move that has dealt with something still counts,
  // since `resume` accepts it: with 0 processed objects it gives nothing, with 1 it is resting.
  // Objects that failed are among the processed ones.
  if (status !== 'failed' || !removesOriginals(job) || processedObjects === 0) return undefined;
  return {
    state: 'resting',
    remedy: 'Resume it in Transfers first, or clear the finished jobs in the Transfer Center.',
  };
}

/** The saved accounts that a job changes something in. */
function crossProfileTransferMutationTargets(job: TransferOrder): MutationTarget[] {
  const targets: MutationTarget[] = [{ accountId: job.destination.accountId, role: 'destination' }];
  // A copy only reads its source, so a source account that must not be changed does not stand in
  // its way; for a move both accounts are checked.
  if (removesOriginals(job)) targets.push({ accountId: job.source.accountId, role: 'source' });
  return targets;
}
