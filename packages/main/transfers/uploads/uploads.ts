import { resolve } from 'node:path';
import type { Owner, RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import type { CodedFailure, Done } from '@corvane/bridge/failure.ts';
import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import {
  type RetryUploadRequest,
  type StartUploadsRequest,
  type StartUrlUploadReply,
  type StartUrlUploadRequest,
  type UploadAddress,
  type UploadResult,
  uploadEvents,
  uploadRequests,
} from '@corvane/bridge/transfers/uploads.ts';
import {
  type BackgroundOwner,
  isSameOwner,
  type OwnedWork,
  type RunningWork,
  refuseOtherOwner,
  requireOwner,
  type WorkerCredentials,
} from '../../connections/index.ts';
import { editInPlaceTempRoot } from '../../disk/editInPlaceTempRoot.ts';
import { isInside } from '../../disk/isInside.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { push } from '../../requests/bridge.ts';
import type { HalfUpload } from '../../s3/copying/copiesUnderWay.ts';
import { activeProfile } from '../../workbench/index.ts';
import { getUploadKey } from '../cancelledUploads.ts';
import { isEditInPlaceUploadState } from '../resume-journal/uploadStateEntry.ts';
import { isOfFile } from '../transfer-journal/transferHistory.ts';
import type { Overseer } from '../uploadWorkerManager.ts';
import { goesOnByItself, UrlUploads } from '../url-uploads/urlUploads.ts';
import { type FileUpload, FileUploads, fileIsGone, type OverseenOptions } from './fileUploads.ts';
import { validateFilePath } from './localPathPolicy.ts';
import { isThere, resumePendingUploads } from './resumePendingUploads.ts';
import { isOfSession } from './session/sessionRecord.ts';
import { UploadSessions } from './session/uploadSessions.ts';
import type { UploadServices } from './uploadServices.ts';
import { type TransferOverride, uploadSingleFile } from './uploadSingleFile.ts';

/**
 * All uploads: starts them, stops them, and takes them up again after a restart. It also stands for them
 * where sign-ins and logouts reach background work.
 */
export class Uploads implements BackgroundOwner {
  readonly name = 'uploads';
  readonly requests = uploadRequests;
  readonly notResumed = 'resumeAllPendingUploads failed';
  readonly #services: UploadServices;
  readonly #files: FileUploads;
  readonly #sessions: UploadSessions;
  readonly #fromWeb: UrlUploads;
  /** Ends with the last pass over what was interrupted: two never do it side by side. */
  #lastPass: Promise<unknown> = Promise.resolve();
  /** Whether interrupted single uploads are being taken up, one after another. */
  #isResuming: () => boolean = () => false;
  /** Raised whenever everything is stopped, so that nothing is taken up after that. */
  #stops = 0;
  /** Whose logout has failed because of parts that could not be thrown away. */
  #toldOfParts: string | undefined;

  constructor(services: UploadServices) {
    this.#services = services;
    this.#files = new FileUploads(services, () => this.#fromWeb);
    this.#sessions = new UploadSessions(services, this.#files);
    this.#fromWeb = new UrlUploads(services, this.#files, this.#sessions);
  }

  /** Uploads files and folders. Answers at once; the window hears of the rest. */
  startFileUploads(request: StartUploadsRequest): Done {
    const { session, clients } = this.#services;
    const owner = this.#signedIn;
    if (!session.s3 || !owner) {
      return { success: false, error: 'S3 client not initialized. Please login first.' };
    }
    const window = this.#services.getMainWindow();
    if (!window) return { success: false, error: 'Application window not available.' };
    const refusal = request.owner && refuseOtherOwner(request.owner, owner);
    if (refusal) return { success: false, error: refusal };
    const { bucketName, s3BasePrefix, items } = request;
    push(window.page, uploadEvents.onUploadProcessingStarted, {
      itemCount: items.length,
      message: 'Processing upload items...',
    });
    const region = clients.regionOf(bucketName);
    const startedAt = new Date().toISOString();
    this.#sessions.start({ bucketName, s3BasePrefix, items, region, owner, startedAt });
    return { success: true };
  }

  /** Uploads a file of the web; see `UrlUploads`. */
  startUrlUpload(request: StartUrlUploadRequest): Promise<StartUrlUploadReply> {
    return this.#fromWeb.start(request);
  }

  /** Uploads one file by itself; returns when it has ended, and fails when it cannot start. */
  async uploadSingleFile(
    upload: Omit<FileUpload, 'region'> & { region?: string | undefined },
    override?: TransferOverride,
  ): Promise<UploadResult> {
    requireOwner(upload.owner, this.#signedIn);
    const region = upload.region || this.#services.clients.regionOf(upload.bucketName);
    return await uploadSingleFile(this.#services, this.#files, { ...upload, region }, override);
  }

  /**
   * Uploads one file for a feature that shows its progress and its outcome itself, and tries it again if that is still
   * wanted: the list of transfers does not have it, and nothing else takes it up after a restart. The signal cancels it; with a
   * journal of its own, an upload is paused.
   */
  async uploadOverseen(
    upload: Omit<FileUpload, 'region' | 'overseer'> & { overseer: Overseer },
    options: OverseenOptions,
    signal: AbortSignal,
  ): Promise<UploadResult> {
    requireOwner(upload.owner, this.#signedIn);
    // In another Region nothing could be gone on with.
    const region = await this.#services.clients.findRegionOf(upload.bucketName);
    return await this.#untilStopped(upload, signal, async () => {
      return await this.#files.upload({ ...upload, region, isWanted: true }, ({ start }) => start(options));
    });
  }

  /** Saves a file that is edited in place. The list of transfers has it, but only its edit session tries it again. */
  async uploadEdit(
    upload: FileUpload & Required<Pick<FileUpload, 'editInPlace'>>,
    options: Omit<TransferOverride, 'id' | 'localPath' | 'resumable'>,
    signal: AbortSignal,
  ): Promise<UploadResult> {
    return await this.#untilStopped(upload, signal, () =>
      this.uploadSingleFile({ ...upload, isWanted: true }, { ...options, resumable: false }),
    );
  }

  /** Throws away what the signed-in user's saves have sent whose edit sessions are over. */
  async discardEdits(isOver: (editSessionId: string) => boolean): Promise<void> {
    const owner = this.#signedIn;
    if (!owner) return;
    const rows = Object.values(await this.#services.resumeJournal.getUploadState()).filter(
      (row) => isEditInPlaceUploadState(row) && isSameOwner(row, owner) && isOver(row.editSessionId ?? ''),
    );
    await this.#files.discard(rows, owner);
  }

  /** Lets an upload rest until the user goes on with it, also one that waits for its turn. */
  async pauseUpload({ bucketName, s3Key, owner: recorded }: UploadAddress): Promise<void> {
    const owner = this.#ownerOf(recorded);
    this.#files.tellIfLeft(owner);
    if (this.#sessions.end(bucketName, s3Key, owner, 'pause')) return;
    await this.#fromWeb.pause({ bucketName, s3Key }, owner);
    await this.#files.pause(getUploadKey(owner.endpoint, bucketName, s3Key));
  }

  /** Ends an upload for good and throws away what it has sent. Nothing takes it up again unasked. */
  async cancelUpload({ bucketName, s3Key, owner: recorded }: UploadAddress): Promise<void> {
    const owner = this.#ownerOf(recorded);
    // The signed-in user's uploads go on here.
    if (isSameOwner(owner, this.#signedIn))
      this.#services.cancelledUploads.add(getUploadKey(owner.endpoint, bucketName, s3Key));
    this.#sessions.end(bucketName, s3Key, owner, 'cancel');
    await this.#fromWeb.cancel({ bucketName, s3Key }, owner);
    try {
      await this.#files.cancel(bucketName, s3Key, owner);
    } finally {
      this.#files.tellIfLeft(owner);
    }
  }

  /** Goes on with an upload that was paused, or starts one anew that has failed or was cancelled. */
  async retryFileUpload(request: RetryUploadRequest): Promise<UploadResult | CodedFailure> {
    const { session, shell, transferJournal, cancelledUploads, getMainWindow } = this.#services;
    const { bucketName, s3Key, filePath } = request;
    const owner = this.#signedIn;
    if (!session.s3 || !owner) return { success: false, error: 'S3 client not initialized.' };
    if (!getMainWindow()) return { success: false, error: 'Application window not available.' };
    const refusal = refuseOtherOwner(request.owner, owner);
    if (refusal) return { success: false, error: refusal };
    const beginner = this.#ownerOf(request.owner);
    if (isWebAddress(filePath)) return await this.#fromWeb.retry(request, beginner, owner);
    const check = validateFilePath(filePath, shell.userDataFolder);
    if (!check.valid) return { success: false, error: check.error };

    cancelledUploads.delete(getUploadKey(owner.endpoint, bucketName, s3Key));
    this.#sessions.release(bucketName, s3Key, beginner);
    if (!isSameOwner(beginner, owner)) await this.#files.takeOver(request, beginner, owner);
    const entry = await this.#files.loadResumeState(request, owner);
    const isEdited = isInside(editInPlaceTempRoot(shell.userDataFolder), resolve(filePath));
    if (isEdited || (entry && isEditInPlaceUploadState(entry))) {
      return {
        success: false,
        code: 'EDIT_IN_PLACE',
        error:
          "This upload belongs to an Edit-in-place session. Use Retry or Resolve on the session in the Transfers panel so the save stays conditional and keeps the object's attributes.",
      };
    }
    if (!(await isThere(filePath))) {
      transferJournal.endInterruptedUploads((transfer) => isOfFile(transfer, request, owner), fileIsGone);
      if (entry) await this.#files.discard([entry], owner, fileIsGone);
      return { success: false, error: fileIsGone };
    }
    return await this.uploadSingleFile({
      bucketName,
      s3Key,
      filePath,
      region: entry?.region,
      owner,
      isWanted: true,
    });
  }

  /** Cancels all uploads of the signed-in user, also those that were to go on later. */
  async cancelAllUploadsForSession(): Promise<Done> {
    const owner = this.#signedIn;
    if (!owner) return { success: true };
    this.#stops++;
    const steps = await Promise.allSettled([
      this.#sessions.cancelAll(owner),
      this.#fromWeb.cancelAll(owner),
      this.#files.cancelAll(owner),
    ]);
    const failures = steps.flatMap((step) => (step.status === 'rejected' ? messageOf(step.reason) : []));
    if (failures.length === 0) return { success: true };
    console.error('[cancelAllUploads] Cleanup remains pending:', failures);
    return { success: false, error: failures.join('; ') };
  }

  /** For the end of the program: stops everything. It goes on by itself after the next sign-in. */
  async suspend(): Promise<void> {
    this.#stops++;
    const recorded = this.#sessions.suspendAll();
    await Promise.all([this.#fromWeb.suspendAll(), this.#files.suspendAll()]);
    await recorded();
  }

  /** Whether anything is being uploaded, or waits for its turn; with an owner, whether something of theirs is. */
  hasActiveUploads(owner?: Owner): boolean {
    return [this.#files, this.#sessions, this.#fromWeb].some((uploads) => uploads.isActive(owner));
  }

  /** How many uploads from the web have their source read now. */
  countUrlFetches(): number {
    return this.#fromWeb.countFetches();
  }

  /** For the question before the end of the program. */
  describeWork(): RunningWork | undefined {
    return this.hasActiveUploads() ? { phrase: 'file uploads', rank: 1 } : undefined;
  }

  async listHalfUploads(): Promise<HalfUpload[]> {
    const rows = Object.values(await this.#services.resumeJournal.getUploadState());
    return rows.map(({ bucketName: bucket, s3Key: key, uploadId }) => ({ bucket, key, uploadId }));
  }

  /** Interrupted uploads that nobody has paused or cancelled. */
  async listOwned(): Promise<OwnedWork[]> {
    const { resumeJournal, urlRecords } = this.#services;
    const sessions = await this.#sessions.listUnfinished();
    const rows = Object.values(await resumeJournal.getUploadState()).filter(
      (row) =>
        !row.canceled &&
        row.status !== 'paused' &&
        !isEditInPlaceUploadState(row) &&
        !urlRecords.isSpoolPath(row.filePath) &&
        !sessions.some(({ order }) => isOfSession(row, order)),
    );
    const single = [...rows, ...urlRecords.list().filter(goesOnByItself)];
    return [
      ...sessions.map(({ order, left }) => ({ owner: order.owner, kind: 'uploads' as const, count: left })),
      ...single.map((owner) => ({ owner, kind: 'uploads' as const, count: 1 })),
    ];
  }

  /** Takes up what was interrupted, and returns when all of it is known. The uploads then go on by themselves. */
  resumeAllPendingUploads(): Promise<void> {
    const pass = this.#lastPass.then(() => this.#resumeAll());
    this.#lastPass = pass.catch(() => {});
    return pass;
  }

  /**
   * For a logout. Parts that stay behind hold it up once, so that the user knows of them; their rows stay. Who may not
   * throw them away, or has no network, could not sign out otherwise.
   */
  async stop(): Promise<Done> {
    const identity = this.#signedIn?.identity;
    const outcome = await this.cancelAllUploadsForSession();
    if (outcome.success) return outcome;
    const isKnown = this.#toldOfParts === identity && !this.isActive();
    this.#toldOfParts = identity;
    return isKnown ? { success: true } : outcome;
  }

  /** For a logout, which concerns the uploads of the signed-in user only. */
  isActive(): boolean {
    const owner = this.#signedIn;
    return owner !== undefined && this.hasActiveUploads(owner);
  }

  /** For a sign-in. */
  resume(): Promise<void> {
    this.#toldOfParts = undefined;
    return this.resumeAllPendingUploads();
  }

  updateCredentials(credentials: WorkerCredentials): void {
    this.#services.manager.updateCredentials(credentials);
  }

  onIdentityChanged(identity: string | null): void {
    this.#services.manager.setEditIdentity(identity);
    this.#sessions.onSignIn();
  }

  get #signedIn(): Owner | undefined {
    return this.#services.identity.currentOwner();
  }

  /** An earlier version has not recorded all of an owner, who must then be the signed-in one. */
  #ownerOf(record: RecordedOwner): Owner {
    const { identity, endpoint, profileName = null } = record;
    if (identity !== undefined && endpoint !== undefined) return { identity, endpoint, profileName };
    const current = this.#signedIn;
    requireOwner(record, current);
    return current;
  }

  /** Runs an upload that the user has just asked for, whatever became of earlier ones, and that the signal stops. */
  async #untilStopped(
    { bucketName, s3Key, owner, overseer }: Pick<FileUpload, 'bucketName' | 's3Key' | 'owner' | 'overseer'>,
    signal: AbortSignal,
    upload: () => Promise<UploadResult>,
  ): Promise<UploadResult> {
    requireOwner(owner, this.#signedIn);
    signal.throwIfAborted();
    const uploadKey = getUploadKey(owner.endpoint, bucketName, s3Key);
    this.#services.cancelledUploads.delete(uploadKey);
    const stop = () =>
      (overseer?.journal ? this.#files.pause(uploadKey) : this.#files.stop(uploadKey)).catch((error) => {
        console.warn('[uploads] An upload has left parts, which go later:', messageOf(error));
      });
    signal.addEventListener('abort', stop);
    try {
      return await upload();
    } finally {
      signal.removeEventListener('abort', stop);
    }
  }

  async #resumeAll(): Promise<void> {
    const { resumeJournal, transferJournal, urlRecords, workbench } = this.#services;
    const owner = this.#signedIn;
    if (!owner) return;
    const stops = this.#stops;
    const isGoing = () => stops === this.#stops && isSameOwner(owner, this.#signedIn);
    const rows = Object.values(await resumeJournal.getUploadState());
    const records = await this.#sessions.readLeft(owner);
    // The guard keeps a log of what it refuses, in which a sign-in alone has no place.
    const fromWeb = this.#fromWeb.listLeft(owner);
    const hasWork = records.length + fromWeb.length > 0 || rows.some((row) => isSameOwner(row, owner));
    const subject = 'persisted multipart and URL uploads';
    const isAllowed = () =>
      workbench.profiles.check(activeProfile(workbench), 'resumePendingUploads', subject).allowed;
    if (hasWork && !isAllowed()) return;

    transferJournal.reconcileInterruptedTransfers(
      new Set([...rows, ...fromWeb].map(({ bucketName, s3Key }) => `${bucketName}:${s3Key}`)),
    );
    if (!isGoing()) return;
    // The sessions know best what is to become of their files.
    await this.#sessions.resume(records);
    void this.#fromWeb.resume(owner, isGoing, isAllowed);
    if (this.#isResuming()) return;
    this.#isResuming = isGoing;
    void resumePendingUploads(this.#services, owner, {
      isGoing,
      isTaken: ({ bucketName, s3Key, filePath, canceled }) =>
        this.#files.isRunning(getUploadKey(owner.endpoint, bucketName, s3Key)) ||
        this.#sessions.has(bucketName, s3Key, owner) ||
        (!canceled && urlRecords.isSpoolPath(filePath)),
      resume: ({ bucketName, s3Key, filePath, region }) =>
        this.uploadSingleFile({ bucketName, s3Key, filePath, region, owner }),
      discard: (row, reason) => this.#files.discard([row], owner, reason),
    }).finally(() => {
      if (this.#isResuming === isGoing) this.#isResuming = () => false;
    });
  }
}
