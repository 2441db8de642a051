/*
 * Carries a folder move from the journal's last checkpoint to an end status. Batches of waiting
 * objects go through a mover in parallel lanes; each step is written to the journal before it is
 * counted, and a finished batch is sealed with a checkpoint that also takes the failures gathered
 * since the last one. An error either fails its one object or ends the whole run, and the way the
 * run ended decides the status that the job is left in.
 */
import { nameOfOwner } from '@corvane/bridge/connections/leftWork.ts';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import {
  MAX_FAILURES_SHOWN,
  type PrefixMoveFailure,
  type PrefixMoveJob,
} from '@corvane/bridge/objects/folderMoveJob.ts';
import { inLanes } from '../../../async/inLanes.ts';
import { isSameOwner, type LastingSignIn, lastingClient } from '../../../connections/index.ts';
import { areKeysRefused, extractAwsErrorCode, hasCode, httpStatusOf } from '../../../errors/awsErrors.ts';
import { isDiskFull } from '../../../errors/diskErrors.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { type JobListeners, type JobRun, LiveJob } from '../../../jobs/index.ts';
import type { HearsOfMoves } from '../../../s3/places/movedObject.ts';
import { inThousands } from '../../../text/inThousands.ts';
import type { createObjectMover, ObjectMover } from '../object/moveObject.ts';
import type { MoveStep } from '../object/moveStep.ts';
import { destinationKeyFor } from '../prefixes.ts';
import { countStep } from './countStep.ts';
import type { KeptFailure, MoveJournal } from './moveJournal.ts';
import { type WaitingObject, waitingObjects } from './waitingObjects.ts';

interface MoveRunServices extends JobListeners<PrefixMoveJob>, LastingSignIn {
  work: HearsOfMoves;
  createMover: typeof createObjectMover;
  pageSize: number;
  journal: MoveJournal;
}

/** How many objects are moved side by side. */
const lanes = 6;

/** One run of a move, from its start or resume until it has stopped. */
export class MoveRun implements JobRun<PrefixMoveJob> {
  /**
   * Settles after the closing status was entered, also when the run broke off. The service waits
   * for it before it goes on with a job whose last run is still ending.
   */
  readonly ended: Promise<void>;
  readonly live: LiveJob<PrefixMoveJob>;
  readonly #services: MoveRunServices;
  readonly #owner: Owner;
  /** Since the last checkpoint. */
  #failed: KeptFailure[] = [];

  /** `owner` is who is signed in: it ends with them. */
  constructor(job: PrefixMoveJob, owner: Owner, services: MoveRunServices) {
    this.#owner = owner;
    this.#services = services;
    this.live = new LiveJob(job, services);
    this.live.enter({ status: 'running', error: undefined, completedAt: undefined, goesOn: undefined });
    // #run works up to its first await inside this constructor, so the owner, the services and
    // live have to be set before it.
    this.ended = this.#run().catch((error) => {
      // The next page may be on its way, and has to end, too.
      this.live.endAll(error);
      this.#end(this.live.failure);
    });
  }

  async #run(): Promise<void> {
    const { signal } = this.live;
    const { journal, createMover, pageSize } = this.#services;
    // beginRetry decides by the checkpoint that read loads, so read comes first.
    const steps = journal.read();
    journal.beginRetry();
    // The map holds one last step for each object, so none counts twice. With 10 processed at the
    // checkpoint, and one object 'deleted' and another 'copying' since, the run starts at 11.
    this.live.enter({
      counters: steps.values().reduce(countStep, journal.checkpoint.counters),
      failures: await journal.newestFailures(),
    });
    const client = lastingClient(this.#services, {
      signal,
      onWaiting: (error) => {
        // After an abort the message would overwrite the one that the run ends with.
        if (!signal.aborted) this.live.enter({ error });
      },
    });
    const mover = createMover({ client, ...this.live.job });
    const folder = { ...this.live.job, pageSize };
    for await (const { objects, place } of waitingObjects(client, folder, journal, steps)) {
      await inLanes(lanes, objects, (object) => this.#move(object, mover));
      // Once aborted, #move returns without touching the remaining objects. A checkpoint now would
      // put them behind the place where the next run starts, so this has to throw before the
      // commit.
      signal.throwIfAborted();
      // Without a place there is nothing to seal: the steps stay in the journal, and #failed is
      // kept for a later commit.
      if (!place) continue;
      journal.commit({ counters: this.live.job.counters, ...place }, this.#failed);
      // Emptied only after the commit, which writes these failures to disk together with the
      // counters that include them.
      this.#failed = [];
      this.live.enter({});
    }
    this.#complete();
  }

  async #move({ key, prior }: WaitingObject, mover: ObjectMover): Promise<void> {
    const { signal } = this.live;
    if (signal.aborted) return;
    this.live.progress({ currentKey: key });
    // Follows the last step that was written down, starting from that of an earlier run. If the
    // object fails, this is what the next try gets.
    let step = prior;
    try {
      await mover(key, prior, (next) => {
        this.#note(next);
        step = next;
      });
    } catch (error) {
      // What was interrupted has not failed.
      if (signal.aborted) return;
      // A failure of this object alone is noted and the other lanes carry on; one that would hit
      // them all ends the run, and the object is not counted as failed.
      if (this.#endsAll(error)) this.live.endAll(error);
      else this.#fail({ key, error: reasonFor(error, step), code: extractAwsErrorCode(error) }, step);
    }
  }

  /** A step that cannot be written down is not taken, and no other either. */
  #note(step: MoveStep): void {
    try {
      this.#services.journal.note(step);
    } catch (error) {
      this.live.endAll(error);
      // Thrown on so that the mover stops at this object, too.
      throw error;
    }
    // Counted only after the journal has the step, so a later run that reads the journal arrives
    // at the same number.
    this.live.progress({ counters: countStep(this.live.job.counters, step) });
    if (step.s === 'deleted') this.#tellMoved(step);
  }

  #tellMoved({ k: key, e, d }: MoveStep): void {
    const { endpoint = 'aws', bucketName, sourcePrefix, destinationPrefix } = this.live.job;
    const destinationKey = destinationKeyFor(key, sourcePrefix, destinationPrefix);
    this.#services.work.tellMoved({
      endpoint,
      from: { bucketName, key, eTag: e },
      to: { bucketName, key: destinationKey, eTag: d },
    });
  }

  #fail(failure: PrefixMoveFailure, step: MoveStep | undefined): void {
    // The step goes into the journal's list only, not into the failures that the job shows.
    this.#failed.push({ ...failure, step });
    const { counters, failures } = this.live.job;
    // countStep leaves the counters alone for a failed step, so failures are counted here. They
    // raise processed as well, which is why a retry takes them off both.
    this.live.progress({
      counters: { ...counters, processed: counters.processed + 1, failed: counters.failed + 1 },
      failures: [failure, ...failures].slice(0, MAX_FAILURES_SHOWN),
    });
  }

  /** Whether no other object would fare better. */
  #endsAll(error: unknown): boolean {
    return !this.#isSignedIn() || areKeysRefused(error) || hasCode(error, 'NoSuchBucket');
  }

  #isSignedIn(): boolean {
    return isSameOwner(this.#owner, this.#services.identity.currentOwner());
  }

  #complete(): void {
    const { failed } = this.live.job.counters;
    const ending = { currentKey: undefined, error: undefined, completedAt: new Date().toISOString() };
    // The journal stays in this case, since a retry reads the failures from it.
    if (failed > 0) {
      const error = `${inThousands(failed)} object(s) were not moved and remain in the source folder.`;
      this.live.enter({ ...ending, status: 'completed-with-errors', error });
      return;
    }
    this.live.enter({ ...ending, status: 'completed' });
    // By now every object is dealt with and the status is entered, so a journal that cannot be
    // deleted is worth only a warning.
    try {
      this.#services.journal.remove();
    } catch (error) {
      console.warn(`[folderMoves] The journal of ${this.live.job.id} could not be removed`, error);
    }
  }

  #end(error: unknown): void {
    const enter = (status: PrefixMoveJob['status'], reason?: string) =>
      this.live.enter({ status, error: reason, currentKey: undefined });
    // The order matters: a stop that was asked for wins over a changed sign-in, and only what
    // neither explains counts as failed.
    if (this.live.stopReason === 'pause') enter('paused');
    else if (this.live.stopReason)
      enter('interrupted', 'Stopped before finishing. Resume continues from the journal.');
    else if (!this.#isSignedIn()) {
      // Marks the job for the service's goOn, which starts it again once its owner is back. The
      // next run clears the mark.
      this.live.progress({ goesOn: true });
      enter('interrupted', `Waits until you are back in ${nameOfOwner(this.#owner)}.`);
    } else enter('failed', sentenceFor(error));
  }
}

/** Why an object was left in its folder after its last step. */
function reasonFor(error: unknown, step: MoveStep | undefined): string {
  // A refusal with status 403 after 'verified' gets the longer sentence below; an error without an
  // HTTP status, such as a lost connection, keeps this one.
  const reason = sentenceFor(error);
  // What S3 has refused by then is only the deletion.
  if (step?.s !== 'verified' || !httpStatusOf(error)) return reason;
  return `Copied and verified, but the original could not be deleted: ${reason}`;
}

function sentenceFor(error: unknown): string {
  if (isDiskFull(error))
    return 'The disk of this computer is full. Free some space there, then resume the move: nothing is lost.';
  if (areKeysRefused(error))
    return 'Your sign-in is no longer accepted. Sign in again, then resume the move.';
  return messageOf(error) || 'Move failed';
}
