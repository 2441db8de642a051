/*
 * Starts the real upload worker in a thread and plays the main process's part, so that tests can
 * await an upload as a promise. upload() files a resolver under the upload key and sends the task;
 * the worker's "complete" message for that key settles it. In between, the worker's journal writes
 * land in an in-memory table and are acknowledged, and the next upload of the same key is handed
 * its row from there to resume with.
 */
import { Worker } from 'node:worker_threads';
import { determineUploadConcurrency } from '@corvane/bridge/transfers/uploadConcurrency.ts';
import type { WorkerCredentials } from '../../connections/index.ts';
import type { UploadStateEntry } from '../resume-journal/uploadStateEntry.ts';
import type { CompleteMessage, FromUploadWorker, ToUploadWorker, UploadTask } from './messages.ts';

type Place = Pick<UploadTask, 'bucketName' | 's3Key' | 'filePath'>;

/** For tests: the real worker, with the main process's side of the conversation. */
export class TestWorker implements AsyncDisposable {
  /** All that the worker has said. */
  readonly heard: FromUploadWorker[] = [];
  /** The journal, by upload key. */
  readonly rows: Record<string, UploadStateEntry> = {};
  /** What the journal says instead of writing. */
  journalError: string | undefined;
  readonly #worker: Worker;
  readonly #waiting = new Map<string, (message: CompleteMessage) => void>();
  #sessions = 0;

  constructor(env: NodeJS.ProcessEnv = {}) {
    this.#worker = new Worker(new URL('./uploadWorker.ts', import.meta.url), {
      env: { ...process.env, ...env },
    });
    this.#worker.on('message', (message: FromUploadWorker) => this.#hear(message));
  }

  tell(message: ToUploadWorker): void {
    this.#worker.postMessage(message);
  }

  signIn(credentials: Partial<WorkerCredentials>): void {
    this.tell({
      type: 'updateCredentials',
      credentials: null,
      authMode: 'accessKey',
      editIdentity: 'me',
      ...credentials,
    });
  }

  /** Returns when the upload has ended. */
  upload(place: Place, task: Partial<UploadTask> = {}): Promise<CompleteMessage> {
    // Session numbers count up from 1, and the task spread at the end may replace this one.
    const sessionId = ++this.#sessions;
    const uploadKey = keyOf(place);
    const resumeState = this.rows[uploadKey];
    const { promise, resolve } = Promise.withResolvers<CompleteMessage>();
    // There is one resolver per key, so await an upload before starting another of the same key,
    // or the first promise stays open.
    this.#waiting.set(uploadKey, resolve);
    this.tell({
      type: 'startUpload',
      task: {
        ...place,
        ...determineUploadConcurrency(0),
        uploadKey,
        region: 'us-east-1',
        identity: 'me',
        endpoint: 'aws',
        hasWebsiteHosting: false,
        resumeState,
        uploadId: resumeState?.uploadId,
        sessionId,
        ...task,
      },
    });
    return promise;
  }

  pause(place: Place): void {
    this.tell({ type: 'pauseUpload', uploadKey: keyOf(place) });
  }

  /**
   * Without a number this aims at the upload started last. After two starts the default is 2,
   * which does not fit the first one.
   */
  cancel(place: Place, sessionId = this.#sessions): void {
    this.tell({ type: 'cancelUpload', uploadKey: keyOf(place), sessionId });
  }

  row(place: Place): UploadStateEntry | undefined {
    return this.rows[keyOf(place)];
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.#worker.terminate();
  }

  #hear(message: FromUploadWorker): void {
    this.heard.push(message);
    if (message.type === 'complete') this.#waiting.get(message.uploadKey)?.(message);
    if (message.type !== 'stateUpdate') return;
    const { uploadKey, entry, requestId = '' } = message;
    const error = this.journalError;
    if (error === undefined) {
      if (entry) this.rows[uploadKey] = entry;
      else delete this.rows[uploadKey];
    }
    // The answer goes out after the table has changed, and also after a refused write, so the
    // worker learns of either.
    this.tell({ type: 'stateUpdateAck', requestId, success: error === undefined, ...(error && { error }) });
  }
}

const keyOf = ({ bucketName, s3Key }: Place) => `${bucketName}::${s3Key}`;
