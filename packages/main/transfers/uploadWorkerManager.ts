import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { UploadOutcome, UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import type { Page } from '@corvane/shell';
import { withinTime } from '../async/withinTime.ts';
import {
  type BucketListener,
  isSameOwner,
  type ObjectWrite,
  requireOwner,
  type S3ClientManager,
  type SignIn,
  type WorkerCredentials,
} from '../connections/index.ts';
import { messageOf } from '../errors/messageOf.ts';
import { getUploadKey } from './cancelledUploads.ts';
import type { ResumeJournal } from './resume-journal/resumeJournal.ts';
import { replaceUploadState } from './resume-journal/uploadOwnership.ts';
import type { UploadStateEntry } from './resume-journal/uploadStateEntry.ts';
import type { TransferJournal } from './transfer-journal/transferJournal.ts';
import { abortPersistedUploads } from './upload-manager/abortPersistedUploads.ts';
import { UploadEvents } from './upload-manager/uploadEvents.ts';
import { UploadThread } from './upload-manager/uploadThread.ts';
import type {
  CliIdentityChange,
  CompleteMessage,
  FromUploadWorker,
  ProgressMessage,
  ToUploadWorker,
  UploadTask,
} from './upload-worker/messages.ts';

export interface UploadWorkerManagerOptions {
  resumeJournal: ResumeJournal;
  transferJournal: Pick<TransferJournal, 'updateActiveTransferProgress'>;
  clients: Pick<S3ClientManager, 'getClient' | 'noteRegion'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
  getMainWindow(): { page: Pick<Page, 'send'> } | null;
  /** The AWS CLI login of a profile belongs to somebody else by now; its uploads are paused. */
  onCliIdentityChanged(change: CliIdentityChange): void;
  onBucketChanged?: BucketListener | undefined;
  /** Hears of what the user himself has uploaded, but not of what a feature does so for him. */
  onUploaded?: ((write: Omit<ObjectWrite, 'isDeletion'>, owner: Owner) => void) | undefined;
  /** The worker's program. */
  script?: URL;
  /** In milliseconds. */
  timeouts?: Partial<typeof defaultTimeouts>;
}

const defaultTimeouts = {
  /** For a new worker to listen. */
  ready: 30_000,
  /** For an upload to end after it was told to. */
  stop: 15_000,
  /** For the parts of uploads that do not run to be thrown away. */
  abort: 10_000,
};

/** Hears of an upload in the place of the window and of the list of transfers. */
export interface Overseer {
  onProgress(transferredBytes: number): void;
  /** Now and then, while it waits for the network or for renewed keys. */
  onWaiting?(): void;
  /** Given by who goes on with an upload in parts, and throws away what it has sent: nobody else does either. */
  journal?: OwnJournal | undefined;
}

/** Stands for the resume journal with an upload. */
export interface OwnJournal {
  /** What an earlier upload has left, to go on with. */
  row: UploadStateEntry | undefined;
  /** Keeps the row, or with null removes it; returns once that survives a power cut. */
  keep(row: UploadStateEntry | null): Promise<void>;
  /** How many bytes per second a part may take that is sent from now on; 0 is no limit. */
  getLimit(): number;
}

/** What the window hears with the events of an upload, and which uploads were started together. */
export interface UploadContext extends Pick<UploadOutcome, 'profileName' | 'region'> {
  sessionId: number;
  /** What the window hears in place of the file's path. */
  shownAs?: string | undefined;
  overseer?: Overseer | undefined;
}

type StateUpdate = Extract<FromUploadWorker, { type: 'stateUpdate' }>;
type StopMessage = Extract<ToUploadWorker, { type: 'cancelUpload' | 'pauseUpload' }>;
type RegionRedirect = Extract<FromUploadWorker, { type: 'regionRedirect' }>;

/** An upload that runs, or waits for the worker. */
interface ActiveUpload {
  task: Omit<UploadTask, 'sessionId'>;
  owner: Owner;
  context: UploadContext;
  /** Fails when the worker dies. */
  end: PromiseWithResolvers<UploadResult>;
  /** Whether the worker knows of it. */
  isStarted?: true;
  /** How the upload is to stop. */
  stopping?: StopMessage;
}

/** Runs every upload of a local file, in a worker thread. */
export class UploadWorkerManager {
  readonly #options: UploadWorkerManagerOptions;
  readonly #timeouts: typeof defaultTimeouts;
  readonly #thread: UploadThread;
  readonly #events: UploadEvents;
  /** By upload key. */
  readonly #uploads = new Map<string, ActiveUpload>();
  #sessionId = 0;
  #credentials: WorkerCredentials | undefined;
  #identity: string | null = null;

  constructor(options: UploadWorkerManagerOptions) {
    this.#options = options;
    this.#timeouts = { ...defaultTimeouts, ...options.timeouts };
    this.#events = new UploadEvents(() => options.getMainWindow()?.page);
    this.#thread = new UploadThread({
      script: options.script ?? new URL('./upload-worker/uploadWorker.ts', import.meta.url),
      readyTimeout: this.#timeouts.ready,
      greeting: () => this.#credentialsMessage(),
      onMessage: (message) => this.#hear(message),
      onGone: (reason) => this.#failAll(reason),
    });
  }

  /** The number of uploads that are about to start together. Meanwhile the worker gets ready, which takes it a while. */
  nextSessionId(): number {
    // The first upload hears when that fails.
    this.#thread.ready().catch(() => {});
    return ++this.#sessionId;
  }

  /** Uploads go on with these credentials, and the first one starts with them. */
  updateCredentials(credentials: WorkerCredentials): void {
    this.#credentials = credentials;
    this.#identity = credentials.editIdentity;
    this.#thread.tell(this.#credentialsMessage()!);
  }

  /** Somebody else is signed in, with the same keys. */
  setEditIdentity(identity: string | null): void {
    if (identity === this.#identity) return;
    this.#identity = identity;
    this.#thread.tell({ type: 'editIdentity', identity });
  }

  /** Returns when the upload has ended, however it did. Fails when it could not be started. */
  async startUploadAndWait(task: ActiveUpload['task'], context: UploadContext): Promise<UploadResult> {
    const { uploadKey, s3Key, identity, endpoint, profileName = null } = task;
    if (this.#uploads.has(uploadKey)) throw new Error(`An upload is already in progress for ${s3Key}`);
    const upload: ActiveUpload = {
      task,
      owner: { identity, endpoint, profileName },
      context: { ...context },
      end: Promise.withResolvers(),
    };
    upload.end.promise.catch(() => {});
    this.#uploads.set(uploadKey, upload);
    this.#tellChanged(upload);
    try {
      await this.#thread.ready();
      this.#thread.send({ type: 'startUpload', task: { ...task, sessionId: context.sessionId } });
      upload.isStarted = true;
      if (upload.stopping) this.#thread.tell(upload.stopping);
    } catch (error) {
      // After the worker's death the key may be another upload's already.
      if (this.#uploads.get(uploadKey) === upload) this.#uploads.delete(uploadKey);
      upload.end.reject(error);
      throw error;
    }
    return upload.end.promise.catch((error) => ({ s3Key, success: false, error: messageOf(error) }));
  }

  getActiveUploadCount(): number {
    return this.#uploads.size;
  }

  /** Whether any upload runs; with an owner, whether one of theirs does. */
  hasActiveUploads(owner?: Owner): boolean {
    return this.#activeOf(owner).length > 0;
  }

  isUploadActive(uploadKey: string): boolean {
    return this.#uploads.has(uploadKey);
  }

  /**
   * Stops an upload and throws away what it has sent. For one that does not run these are the parts that the owner's
   * earlier uploads to the same object have left.
   */
  async cancelUpload(uploadKey: string, s3Key: string, owner: Owner): Promise<void> {
    const upload = this.#uploads.get(uploadKey);
    if (upload) {
      const { success, manuallyCanceled } = await this.#stop(
        upload,
        { type: 'cancelUpload', uploadKey, sessionId: upload.context.sessionId },
        `Timed out waiting for upload cancellation cleanup: ${s3Key}`,
      );
      // Had the upload just been paused or failed, its parts are still there.
      if (success || manuallyCanceled) return;
    }
    const isChosen = (row: UploadStateEntry) =>
      getUploadKey(owner.endpoint, row.bucketName, row.s3Key) === uploadKey;
    await this.abortPersistedUploads(isChosen, owner);
  }

  /** Stops an upload so that it can go on later; returns when it has ended. */
  async pauseUpload(uploadKey: string): Promise<void> {
    const upload = this.#uploads.get(uploadKey);
    if (upload) await this.#pause(upload, { type: 'pauseUpload', uploadKey });
  }

  /** Cancels all uploads of one sign-in, and throws away the parts that earlier ones have left. */
  async cancelAll(owner: Owner): Promise<void> {
    const uploads = this.#activeOf(owner).filter(({ context }) => !context.overseer?.journal);
    const cancelled = await Promise.allSettled(
      uploads.map(({ task }) => this.cancelUpload(task.uploadKey, task.s3Key, owner)),
    );
    const aborted = await Promise.allSettled([this.abortPersistedUploads(() => true, owner)]);
    throwFirst([...cancelled, ...aborted]);
  }

  /** Pauses all uploads because the program ends: they go on by themselves at the next start. */
  async pauseAll(): Promise<void> {
    throwFirst(
      await Promise.allSettled(
        this.#activeOf().map((upload) =>
          this.#pause(upload, { type: 'pauseUpload', uploadKey: upload.task.uploadKey, resumes: true }),
        ),
      ),
    );
  }

  /**
   * Throws away what the owner's uploads that do not run have left. Fails when something is still there, as it is while
   * somebody else is signed in; it then goes after the owner's next sign-in.
   */
  async abortPersistedUploads(choose: (row: UploadStateEntry) => boolean, owner: Owner): Promise<void> {
    const { resumeJournal: journal, clients, identity } = this.#options;
    await abortPersistedUploads((row) => isSameOwner(row, owner) && choose(row), {
      journal,
      getClient(region) {
        requireOwner(owner, identity.currentOwner());
        return clients.getClient(region);
      },
      timeout: this.#timeouts.abort,
    });
  }

  #activeOf(owner?: Owner): ActiveUpload[] {
    const uploads = [...this.#uploads.values()];
    return owner ? uploads.filter((upload) => isSameOwner(upload.owner, owner)) : uploads;
  }

  async #pause(upload: ActiveUpload, message: StopMessage): Promise<void> {
    await this.#stop(upload, message, `Timed out waiting for upload pause: ${upload.task.s3Key}`);
  }

  async #stop(upload: ActiveUpload, message: StopMessage, timeoutMessage: string): Promise<UploadResult> {
    const { stopping } = upload;
    // A cancel comes through also while the upload is being paused: its parts are to go.
    if (!stopping || (message.type === 'cancelUpload' && stopping.type !== 'cancelUpload')) {
      upload.stopping = message;
      if (upload.isStarted) this.#thread.tell(message);
    }
    return await withinTime(upload.end.promise, this.#timeouts.stop, timeoutMessage);
  }

  #credentialsMessage(): ToUploadWorker | undefined {
    return (
      this.#credentials && { type: 'updateCredentials', ...this.#credentials, editIdentity: this.#identity }
    );
  }

  #failAll(reason: string): void {
    const uploads = this.#activeOf();
    this.#uploads.clear();
    this.#events.forget();
    for (const { end } of uploads) end.reject(new Error(reason));
  }

  #hear(message: FromUploadWorker): void {
    switch (message.type) {
      case 'progress':
        this.#hearProgress(message);
        break;
      case 'complete':
        this.#hearEnd(message);
        break;
      case 'stateUpdate':
        void this.#keepRow(message);
        break;
      case 'cliIdentityChanged': {
        const { type: _, ...change } = message;
        console.warn(
          `[UploadWorkerManager] CLI identity changed during upload; uploads paused. ${change.reason}`,
        );
        this.#options.onCliIdentityChanged(change);
        break;
      }
      case 'regionRedirect':
        this.#followToRegion(message);
        break;
    }
  }

  #hearProgress({ type: _, uploadKey, isWaiting, ...progress }: ProgressMessage): void {
    const upload = this.#uploads.get(uploadKey);
    if (!upload) return;
    const { transferredBytes, totalBytes, isPseudoProgress } = progress;
    const { overseer } = upload.context;
    if (overseer) {
      if (isWaiting) overseer.onWaiting?.();
      else if (!isPseudoProgress) overseer.onProgress(transferredBytes);
      this.#updateLimit(upload);
      return;
    }
    const { bucketName, s3Key } = upload.task;
    this.#options.transferJournal.updateActiveTransferProgress(
      'upload',
      bucketName,
      s3Key,
      transferredBytes,
      totalBytes,
      upload.owner.endpoint,
    );
    if (!isToldElsewhere(upload)) this.#events.progress(uploadKey, { ...progress, ...contextOf(upload) });
  }

  #updateLimit({ task, context }: ActiveUpload): void {
    const bandwidthLimitBps = context.overseer?.journal?.getLimit();
    if (bandwidthLimitBps === undefined || bandwidthLimitBps === task.bandwidthLimitBps) return;
    task.bandwidthLimitBps = bandwidthLimitBps;
    this.#thread.tell({ type: 'limitUpload', uploadKey: task.uploadKey, bandwidthLimitBps });
  }

  #hearEnd({ type: _, uploadKey, sessionId: __, ...result }: CompleteMessage): void {
    const upload = this.#uploads.get(uploadKey);
    if (!upload) return;
    this.#uploads.delete(uploadKey);
    this.#tellChanged(upload);
    if (result.success && !upload.context.overseer) {
      const { bucketName, s3Key: key } = upload.task;
      this.#options.onUploaded?.({ bucketName, key, versionId: result.versionId }, upload.owner);
    }
    const checksumVerified = result.success || undefined;
    const context = contextOf(upload);
    if (!isToldElsewhere(upload))
      this.#events.complete(uploadKey, { ...result, checksumVerified, ...context });
    upload.end.resolve({ ...result, filePath: context.filePath });
  }

  /** The worker has clients of its own, which tell nobody. */
  #tellChanged({ task, owner }: ActiveUpload): void {
    if (owner.endpoint === 'aws') this.#options.onBucketChanged?.(task.bucketName);
  }

  /** The worker sends no part before it hears that the row will survive a power cut. */
  async #keepRow({ uploadKey, entry, requestId }: StateUpdate): Promise<void> {
    const upload = this.#uploads.get(uploadKey);
    const acknowledge = (outcome: { success: true } | { success: false; error: string }) => {
      if (requestId !== undefined) this.#thread.tell({ type: 'stateUpdateAck', requestId, ...outcome });
    };
    try {
      if (!upload) throw new Error('This upload does not run');
      const { task, owner, context } = upload;
      if (context.overseer?.journal) await context.overseer.journal.keep(entry);
      else
        await this.#options.resumeJournal.editUploadState((rows) =>
          replaceUploadState(rows, task, entry, owner),
        );
      acknowledge({ success: true });
    } catch (error) {
      console.error('[UploadWorkerManager] State update failed:', error);
      acknowledge({ success: false, error: messageOf(error) });
    }
  }

  #followToRegion({ uploadKey, bucketName, oldRegion, newRegion }: RegionRedirect): void {
    console.info(`[UploadWorkerManager] ${bucketName} is in ${newRegion}, not in ${oldRegion}`);
    const upload = this.#uploads.get(uploadKey);
    if (upload) upload.context.region = newRegion;
    if (upload?.owner.identity === this.#identity) this.#options.clients.noteRegion(bucketName, newRegion);
  }
}

/** Whether the window hears of an upload from the feature that has started it. */
const isToldElsewhere = ({ task, context }: ActiveUpload) =>
  context.overseer !== undefined || task.editInPlace !== undefined;

const contextOf = ({ task, context, owner }: ActiveUpload) => ({
  bucketName: task.bucketName,
  filePath: context.shownAs ?? task.filePath,
  profileName: context.profileName,
  region: context.region,
  owner,
});

function throwFirst(outcomes: readonly PromiseSettledResult<unknown>[]): void {
  const failed = outcomes.find((outcome) => outcome.status === 'rejected');
  if (failed) throw failed.reason;
}
