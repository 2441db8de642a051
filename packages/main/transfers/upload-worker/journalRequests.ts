/*
 * Turns a message to the main process and its later answer into one awaitable call. write posts a
 * row under a fresh request id and waits; acknowledge, called with the answer, finds the waiting
 * call by that id and settles it. A refusal or 30 seconds of silence makes write throw.
 */
import { withinTime } from '../../async/withinTime.ts';
import type { UploadStateEntry } from '../resume-journal/uploadStateEntry.ts';
import type { FromUploadWorker, ToUploadWorker } from './messages.ts';

type Acknowledgement = Omit<Extract<ToUploadWorker, { type: 'stateUpdateAck' }>, 'type'>;

/** In milliseconds. */
const longestWait = 30_000;

/** Has the main process write the rows of the resume journal. */
export class JournalRequests {
  readonly #post: (message: FromUploadWorker) => void;
  readonly #waiting = new Map<string, (acknowledgement: Omit<Acknowledgement, 'requestId'>) => void>();
  #count = 0;

  constructor(post: (message: FromUploadWorker) => void) {
    this.#post = post;
  }

  /** Returns when the upload's row is durable, or with null, when it is gone. */
  async write(uploadKey: string, entry: UploadStateEntry | null): Promise<void> {
    // The counter keeps ids apart when two writes fall into the same millisecond.
    const requestId = [process.pid, Date.now(), ++this.#count].join('-');
    const { promise, resolve } = Promise.withResolvers<Omit<Acknowledgement, 'requestId'>>();
    this.#waiting.set(requestId, resolve);
    try {
      this.#post({ type: 'stateUpdate', uploadKey, entry, requestId });
      const late = 'Timed out waiting for durable upload-state persistence';
      const { success, error } = await withinTime(promise, longestWait, late);
      if (!success) throw new Error(error || 'Failed to persist upload recovery state');
    } finally {
      // Runs after failures too, so an acknowledgement that comes too late finds no entry and is
      // ignored.
      this.#waiting.delete(requestId);
    }
  }

  acknowledge({ requestId, ...outcome }: Acknowledgement): void {
    this.#waiting.get(requestId)?.(outcome);
  }
}
