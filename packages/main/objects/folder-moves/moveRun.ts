/*
 * Carries a folder move from start or resume to a final status, beginning as soon as it is
 * constructed. Objects interrupted earlier go first, then the pages of the listing, then batches
 * of earlier failures. The objects of a page are moved side by side, and only then does a
 * checkpoint record the new place, the counters and the failures gathered meanwhile. Steps go to
 * the journal before they are counted, so a later run can rebuild the same state. An abort
 * surfaces as an error, which is turned into the status the job is left with.
 */
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { FolderMoveFailure, FolderMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { mostMoveFailures } from '@corvane/bridge/objects/folderMoveJob.ts';
import { areKeysRefused, extractAwsErrorCode, hasCode } from '../../awsErrors.ts';
import { isSameOwner, lastingClient, type S3ClientManager, type SignedIn } from '../../connections/index.ts';
import { inLanes } from '../../inLanes.ts';
import { inThousands } from '../../inThousands.ts';
import { type JobListeners, type JobRun, LiveJob, type StopReason } from '../../jobs/index.ts';
import { messageOf } from '../../messageOf.ts';
import { countStep } from './countStep.ts';
import { listKeys } from './listKeys.ts';
import type { Checkpoint, KeptFailure, MoveJournal } from './moveJournal.ts';
import type { createObjectMover, ObjectMover } from './moveObject.ts';
import type { MoveStep } from './moveStep.ts';

export interface MoveRunServices extends JobListeners<FolderMoveJob> {
  clients: SignedIn['clients'] & Pick<S3ClientManager, 'renewExpired'>;
  identity: SignedIn['identity'];
  createMover: typeof createObjectMover;
  openJournal(): MoveJournal;
}

/** An object that is to be moved, with its last step in an earlier run. */
interface Waiting {
  key: string;
  prior?: MoveStep | undefined;
}

/** How many objects are moved side by side. */
const lanes = 6;

/** One run of a move, from its start or resume until it has stopped. */
export class MoveRun implements JobRun<FolderMoveJob> {
  readonly ended: Promise<void>;
  readonly #live: LiveJob<FolderMoveJob>;
  readonly #services: MoveRunServices;
  readonly #owner: Owner;
  /** Since the last checkpoint. */
  #failed: KeptFailure[] = [];

  /** `owner` is who is signed in: it ends with them. */
  constructor(job: FolderMoveJob, owner: Owner, services: MoveRunServices) {
    this.#owner = owner;
    this.#services = services;
    this.#live = new LiveJob(job, services);
    this.#live.enter({ status: 'running', error: undefined });
    // A failure that `#live` holds goes before the error caught here, which may be no more than
    // the abort that followed it.
    this.ended = this.#run().catch((error) => this.#end(this.#live.failure ?? error));
  }

  get job(): FolderMoveJob {
    return this.#live.job;
  }

  stop(reason: StopReason): Promise<void> {
    // The caller waits for `ended`, and so until the run has entered its last status.
    this.#live.stop(reason);
    return this.ended;
  }

  async #run(): Promise<void> {
    const { signal } = this.#live;
    const journal = this.#services.openJournal();
    // Has to come before `checkpoint` is read below: a commit puts a new object in its place, and
    // the old one would still count the failures that are now to be retried.
    await journal.beginRetry();
    const client = lastingClient(this.#services, {
      signal,
      onWaiting: (reason) => this.#live.enter({ error: reason }),
    });
    const mover = this.#services.createMover({ client, ...this.job });
    const move = (objects: Iterable<Waiting>) =>
      inLanes(lanes, objects, (object) => this.#move(object, mover, journal));

    const { steps, checkpoint } = journal;
    // The checkpoint's counters know nothing of the steps noted after it, so these are counted on
    // top.
    this.#live.enter({
      counters: [...steps.values()].reduce(countStep, checkpoint.counters),
      failures: await journal.newestFailures(),
    });
    // These go on from their last step, not from the start.
    const unfinished = [...steps.values()].filter(({ s }) => s !== 'deleted' && s !== 'done');
    await move(unfinished.map((prior) => ({ key: prior.k, prior })));
    for await (const { objects, place } of this.#remaining(client, journal)) {
      // Of what was interrupted, some is listed again.
      await move(objects.filter(({ key }) => !steps.has(key)));
      // After an abort the lanes return without an error. Without this check the checkpoint would
      // pass over objects that were never moved.
      signal.throwIfAborted();
      // `splice(0)` hands over the failures and empties the list, so the next checkpoint does not
      // write them again.
      await journal.commit({ counters: this.job.counters, ...place }, this.#failed.splice(0));
      this.#live.enter({});
    }
    // The loop may have had no page at all, and an abort during the unfinished objects would then
    // end as a completed move.
    signal.throwIfAborted();
    this.#complete(journal);
  }

  /** What is still to be taken up, and how far the move has come with it. */
  async *#remaining(
    client: Parameters<typeof listKeys>[0],
    journal: MoveJournal,
  ): AsyncGenerator<{ objects: Waiting[]; place: Partial<Checkpoint> }> {
    const { isListed, lastKey } = journal.checkpoint;
    if (!isListed) {
      for await (const keys of listKeys(client, this.job, lastKey)) {
        // An empty page keeps the key reached so far; an undefined `lastKey` would overwrite it in
        // the checkpoint, and a resume would list from the beginning.
        yield {
          objects: keys.map((key) => ({ key })),
          place: { lastKey: keys.at(-1) ?? journal.checkpoint.lastKey },
        };
      }
      // Committed without objects, so that a resume skips the listing and `beginRetry` may take up
      // the failures.
      yield { objects: [], place: { isListed: true } };
    }
    // The journal gives up to 500 failures at a time: 1200 come as 500, 500 and 200, with a
    // checkpoint after each batch.
    for await (const { failures, settledTo } of journal.toRetry()) {
      yield { objects: failures.map(({ key, step }) => ({ key, prior: step })), place: { settledTo } };
    }
  }

  async #move({ key, prior }: Waiting, mover: ObjectMover, journal: MoveJournal): Promise<void> {
    const { signal } = this.#live;
    if (signal.aborted) return;
    this.#live.progress({ currentKey: key });
    // Follows the steps as they are noted, so that a failure is kept with the latest one and a
    // retry can go on from there.
    let step = prior;
    try {
      await mover(key, prior, (next) => {
        this.#note(next, journal);
        step = next;
      });
    } catch (error) {
      // What was interrupted has not failed.
      if (signal.aborted) return;
      // An error that would meet the other objects too ends the run and is not counted as this
      // object's failure.
      if (this.#endsAll(error)) this.#live.endAll(error);
      else
        this.#fail({ key, error: messageOf(error) || 'Move failed', code: extractAwsErrorCode(error) }, step);
    }
  }

  /** A step that cannot be written down is not taken, and no other either. */
  #note(step: MoveStep, journal: MoveJournal): void {
    try {
      journal.note(step);
    } catch (error) {
      this.#live.endAll(error);
      throw error;
    }
    // Counted only once it is written, so the counters agree with what a resume works out from the
    // journal.
    this.#live.progress({ counters: countStep(this.job.counters, step) });
  }

  #fail(failure: FolderMoveFailure, step: MoveStep | undefined): void {
    this.#failed.push({ ...failure, step });
    const { counters, failures } = this.job;
    // With 10 processed and 2 failed this gives 11 and 3. When a retry begins, `beginRetry` takes
    // the 3 off both, leaving 8 and 0.
    this.#live.progress({
      counters: { ...counters, processed: counters.processed + 1, failed: counters.failed + 1 },
      failures: [failure, ...failures].slice(0, mostMoveFailures),
    });
  }

  /** Whether no other object would fare better. */
  #endsAll(error: unknown): boolean {
    return !this.#isSignedIn() || areKeysRefused(error) || hasCode(error, 'NoSuchBucket');
  }

  #isSignedIn(): boolean {
    return isSameOwner(this.#owner, this.#services.identity.currentOwner());
  }

  #complete(journal: MoveJournal): void {
    const { failed } = this.job.counters;
    const ending = { currentKey: undefined, error: undefined, completedAt: new Date().toISOString() };
    // The journal stays when something failed, since a resume finds the failures to retry there.
    if (failed > 0) {
      const error = `${inThousands(failed)} object(s) were not moved and remain in the source folder.`;
      this.#live.enter({ ...ending, status: 'completed-with-errors', error });
    } else {
      this.#live.enter({ ...ending, status: 'completed' });
      journal.remove();
    }
  }

  #end(error: unknown): void {
    const stopped = { currentKey: undefined, error: undefined };
    // A pause is asked for first, so it stays `paused` even if the user has signed out meanwhile.
    // Only an error with no stop reason and the same owner still signed in counts as `failed`.
    if (this.#live.stopReason === 'pause') this.#live.enter({ ...stopped, status: 'paused' });
    else if (this.#live.stopReason || !this.#isSignedIn()) {
      const message = 'Stopped before finishing. Resume continues from the journal.';
      this.#live.enter({ ...stopped, status: 'interrupted', error: message });
    } else this.#live.enter({ ...stopped, status: 'failed', error: messageOf(error) || 'Move failed' });
  }
}
