import { messageOf } from '../../errors/messageOf.ts';
import { BoundedSet } from './boundedSet.ts';
import { JournalRequests } from './journalRequests.ts';
import type { FromUploadWorker, ToUploadWorker, UploadTask } from './messages.ts';
import { type Ending, type Pause, UploadRun } from './run/uploadRun.ts';
import { CurrentSession } from './session/currentSession.ts';
import type { UploadSignIn } from './session/uploadSession.ts';

/** How many canceled uploads are remembered that had not started yet. */
export const MAX_ABORTED_SESSIONS = 1000;

/** All uploads of the worker: does what the main process says, and tells it what becomes of each. */
export class UploadRuns {
  readonly #post: (message: FromUploadWorker) => void;
  readonly #journal: JournalRequests;
  readonly #signIn: CurrentSession;
  readonly #regions = new Map<string, string>();
  /** By upload key. */
  readonly #runs = new Map<string, UploadRun>();
  /** A cancel or a pause can come before its upload does. */
  readonly #canceledBefore = new BoundedSet<string>(MAX_ABORTED_SESSIONS);
  readonly #pausedBefore = new Map<string, Pause>();
  #hasStarted = false;

  constructor(post: (message: FromUploadWorker) => void) {
    this.#post = post;
    this.#journal = new JournalRequests(post);
    this.#signIn = new CurrentSession(async (change, session) => {
      post({ type: 'cliIdentityChanged', ...change });
      this.pauseAllUploads(change.reason, session);
    });
  }

  hear(message: ToUploadWorker): void {
    switch (message.type) {
      case 'updateCredentials':
        this.#signIn.updateCredentials(message);
        break;
      case 'editIdentity':
        this.#signIn.updateEditIdentity(message.identity);
        break;
      case 'startUpload':
        void this.handleUpload(message.task);
        break;
      case 'cancelUpload':
        this.handleCancel(message.uploadKey, message.sessionId);
        break;
      case 'pauseUpload':
        this.handlePause(message.uploadKey, { resumes: message.resumes });
        break;
      case 'limitUpload':
        this.#runs.get(message.uploadKey)?.limit(message.bandwidthLimitBps);
        break;
      case 'stateUpdateAck':
        this.#journal.acknowledge(message);
        break;
    }
  }

  async handleUpload(task: UploadTask): Promise<void> {
    const { uploadKey, s3Key, filePath, sessionId } = task;
    let ending: Ending;
    try {
      const run = new UploadRun({
        task,
        signIn: this.#signIn,
        journal: this.#journal,
        regions: this.#regions,
        post: this.#post,
      });
      this.#runs.set(uploadKey, run);
      this.#hasStarted = true;
      const pause = this.#pausedBefore.get(uploadKey);
      if (pause) run.pause(pause);
      if (this.#canceledBefore.has(fenceOf(uploadKey, sessionId))) run.cancel();
      ending = await run.run();
    } catch (error) {
      ending = { success: false, error: messageOf(error) || 'Unexpected worker error' };
    }
    this.#runs.delete(uploadKey);
    this.#pausedBefore.delete(uploadKey);
    this.#post({ type: 'complete', uploadKey, s3Key, filePath, sessionId, ...ending });
  }

  /** A cancel is final, also for an upload that is being paused. Others of the same session go on. */
  handleCancel(uploadKey: string, sessionId: number): void {
    const run = this.#runs.get(uploadKey);
    if (run?.task.sessionId === sessionId) run.cancel();
    else this.#canceledBefore.add(fenceOf(uploadKey, sessionId));
  }

  handlePause(uploadKey: string, pause: Pause): void {
    const run = this.#runs.get(uploadKey);
    if (run) run.pause(pause);
    // Later on, a pause can only mean an upload that has just ended, and must not stop the next one of that key.
    else if (!this.#hasStarted) this.#pausedBefore.set(uploadKey, pause);
  }

  /** Breaks off all requests, which are then repeated. */
  reconnect(): void {
    for (const session of new Set(this.#runs.values().map((run) => run.session))) session?.hangUp();
  }

  /** Pauses what uses the keys of a sign-in; it goes on after the next one. */
  pauseAllUploads(reason: string, session: UploadSignIn): void {
    for (const run of this.#runs.values()) {
      if (run.session === session) run.pause({ reason, resumes: true });
    }
  }
}

const fenceOf = (uploadKey: string, sessionId: number) => `${sessionId}::${uploadKey}`;
