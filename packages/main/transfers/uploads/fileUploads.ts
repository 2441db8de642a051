import { stat } from 'node:fs/promises';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { determineUploadConcurrency } from '@corvane/bridge/transfers/uploadConcurrency.ts';
import { type UploadAddress, type UploadResult, uploadEvents } from '@corvane/bridge/transfers/uploads.ts';
import { isSameOwner } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { push } from '../../requests/bridge.ts';
import { getUploadKey } from '../cancelledUploads.ts';
import {
  claimUploadState,
  findUploadState,
  setObsoleteAside,
  type UploadPlace,
} from '../resume-journal/uploadOwnership.ts';
import { isEditInPlaceUploadState, type UploadStateEntry } from '../resume-journal/uploadStateEntry.ts';
import { isOfFile } from '../transfer-journal/transferHistory.ts';
import { largestWhole, type OverseenDetails, type UploadTask } from '../upload-worker/messages.ts';
import type { Overseer } from '../uploadWorkerManager.ts';
import type { UploadServices } from './uploadServices.ts';

/** One local file on its way to one key. */
export interface FileUpload {
  bucketName: string;
  s3Key: string;
  filePath: string;
  region: string;
  owner: Owner;
  /** For all uploads that were asked for together; a new one unless given. */
  sessionId?: number | undefined;
  /** The user has just asked for it, whatever earlier uploads to the object have come to. */
  isWanted?: boolean | undefined;
  /** In bytes, if somebody looks already; not a number when that fails. */
  knownSize?: Promise<number> | undefined;
  /** The edit session that saves the file. */
  editInPlace?: UploadTask['editInPlace'];
  /** The address of the web that the file comes from: the window hears of that, never of the file. */
  shownAs?: string | undefined;
  /** Shows the upload in the window's place, and alone decides whether it is tried again. */
  overseer?: Overseer | undefined;
}

/** How the object is written. */
export type WriteOptions = Pick<
  UploadTask,
  'hasWebsiteHosting' | 'contentType' | 'contentEncoding' | 'preserve' | 'ifMatch' | 'ifNoneMatch'
>;

/** The same for an upload that a feature oversees, which may have a limit and parts of its own. */
export type OverseenOptions = WriteOptions &
  OverseenDetails &
  Pick<UploadTask, 'bandwidthLimitBps'> &
  Partial<Pick<UploadTask, 'partSize' | 'queueSize'>>;

/** An upload that may start. */
export interface ReadyUpload {
  /** In bytes. */
  size: number;
  /** What an earlier run has left, with which this one goes on. */
  earlier: UploadStateEntry | undefined;
  /** What was asked for since: the upload then does not start, or ends. */
  readonly stopAsked: StopReason | undefined;
  start(options: OverseenOptions): Promise<UploadResult>;
}

/** The user pauses or cancels an upload, or the program ends, after which the upload goes on by itself. */
export type StopReason = 'pause' | 'cancel' | 'suspend';

/** The uploads whose files are fetched from the web first. */
export interface FetchedUploads {
  /** Whether an upload holds the key, also while its file is not there yet. */
  isRunning(uploadKey: string): boolean;
  /** Forgets the owner's upload that was to go on by itself, as something else goes to its place. */
  makeWay(place: UploadAddress, owner: Owner): void;
}

interface RunningUpload {
  upload: FileUpload;
  stopAsked?: StopReason;
  end: PromiseWithResolvers<void>;
}

export const canceled = { success: false, error: 'Upload canceled by user', manuallyCanceled: true } as const;
export const paused = { success: false, error: 'Upload paused by user', paused: true } as const;
const suspended = { ...paused, error: 'Upload goes on at the next start' };
export const fileIsGone = 'The file is not there any more.';
export const outcomes = { pause: paused, cancel: canceled, suspend: suspended };

/** The one way by which local files go up, one at a time for each key. */
export class FileUploads {
  readonly #services: UploadServices;
  readonly #getFetched: () => FetchedUploads;
  /** By upload key, from the first look at the file to the end. */
  readonly #running = new Map<string, RunningUpload>();
  /** Uploads that have not succeeded yet and are to replace nothing, by upload key. */
  readonly onlyIfFree = new Set<string>();

  constructor(services: UploadServices, getFetched: () => FetchedUploads) {
    this.#services = services;
    this.#getFetched = getFetched;
  }

  /** Whether an upload holds the key. One that ends with the program does not: it can be taken up again at once. */
  isRunning(uploadKey: string): boolean {
    const running = this.#running.get(uploadKey);
    return (!!running && running.stopAsked !== 'suspend') || this.#getFetched().isRunning(uploadKey);
  }

  /** Whether the same file is on its way to the same place. */
  isSending(upload: FileUpload): boolean {
    return this.#running.get(keyOf(upload))?.upload.filePath === upload.filePath;
  }

  /** Whether anything is under way that nobody oversees; with an owner, whether something of theirs is. */
  isActive(owner?: Owner): boolean {
    return this.#running.entries().some(([uploadKey, { upload, stopAsked }]) => {
      // Until an upload has noticed that it is to stop it may still look at something, but sends nothing.
      const isGoing = !stopAsked || this.#services.manager.isUploadActive(uploadKey);
      return isGoing && !upload.overseer && (!owner || isSameOwner(upload.owner, owner));
    });
  }

  /** Uploads a file by way of `run`, unless the user has cancelled it. Fails when it cannot start. */
  async upload(
    upload: FileUpload,
    run: (ready: ReadyUpload) => Promise<UploadResult>,
  ): Promise<UploadResult> {
    const { s3Key, filePath, owner } = upload;
    const uploadKey = keyOf(upload);
    const before = this.#running.get(uploadKey);
    // The upload before may still look at something, and has yet to notice.
    if (before?.stopAsked === 'suspend') await before.end.promise;
    if (this.#services.cancelledUploads.has(uploadKey)) return this.tell(upload, { s3Key, ...canceled });
    if (upload.shownAs ? this.#running.has(uploadKey) : this.isRunning(uploadKey)) {
      throw new Error(`An upload is already in progress for ${s3Key}`);
    }
    const running: RunningUpload = { upload, end: Promise.withResolvers() };
    this.#running.set(uploadKey, running);
    try {
      if (upload.isWanted) await this.#makeWay(upload);
      const ownJournal = upload.overseer?.journal;
      const entry = ownJournal ? ownJournal.row : await this.loadResumeState(upload, owner);
      if (entry?.canceled) return this.tell(upload, await this.#cleanUp(upload));
      if (entry && isEditInPlaceUploadState(entry) && !upload.editInPlace) {
        throw new Error('This file belongs to an edit session, which saves it itself.');
      }
      const knownSize = (await upload.knownSize) ?? Number.NaN;
      // How a small file is sent does not depend on its size.
      const size = knownSize <= largestWhole ? knownSize : (await stat(filePath)).size;
      const result = await run({
        size,
        earlier: entry,
        get stopAsked() {
          return running.stopAsked;
        },
        start: (options) =>
          this.#start(running, {
            ...determineUploadConcurrency(size),
            ...options,
            uploadId: entry?.uploadId,
            resumeState: entry,
          }),
      });
      if (result.success) this.#endPaused(upload);
      return result;
    } finally {
      this.#running.delete(uploadKey);
      running.end.resolve();
      this.tellIfLeft(owner);
    }
  }

  /** Hands an upload over to the worker, unless it was stopped meanwhile; returns when it has ended. */
  async #start(
    { upload, stopAsked }: RunningUpload,
    details: OverseenOptions & Pick<UploadTask, 'partSize' | 'queueSize' | 'uploadId' | 'resumeState'>,
  ): Promise<UploadResult> {
    const { bucketName, s3Key, filePath, region, owner, editInPlace, shownAs, overseer } = upload;
    if (stopAsked) return this.tell(upload, { s3Key, ...outcomes[stopAsked] });
    const { manager, transferJournal } = this.#services;
    const { identity, endpoint, profileName } = owner;
    return await manager.startUploadAndWait(
      {
        ...details,
        uploadKey: keyOf(upload),
        bucketName,
        s3Key,
        filePath,
        region,
        identity,
        endpoint,
        profileName: profileName || undefined,
        editInPlace,
        isNeverResumed: overseer !== undefined && !overseer.journal,
        bandwidthLimitBps: transferJournal.effectiveBandwidthLimit(details.bandwidthLimitBps),
      },
      { profileName, region, shownAs, overseer, sessionId: upload.sessionId ?? manager.nextSessionId() },
    );
  }

  /** The file is there now: if it was paused when it was asked for before, nothing is left to go on with. */
  #endPaused(upload: FileUpload): void {
    this.#services.transferJournal.endInterruptedUploads((transfer) =>
      isOfFile(transfer, { ...upload, filePath: shownPathOf(upload) }, upload.owner),
    );
  }

  /** The journal's row of a file that the owner has begun to upload to this key. */
  async loadResumeState(place: UploadPlace, owner: Owner): Promise<UploadStateEntry | undefined> {
    const claim = Promise.withResolvers<UploadStateEntry | undefined>();
    await this.#services.resumeJournal.editUploadState((rows) => {
      const { entry, changed } = claimUploadState(rows, place, owner);
      claim.resolve(entry);
      return changed;
    });
    return claim.promise;
  }

  /** Makes the owner's what earlier keys of the same profile have begun, unless the owner has begun it as well. */
  async takeOver(place: UploadPlace, beginner: Owner, owner: Owner): Promise<void> {
    const { resumeJournal, transferJournal } = this.#services;
    const { identity } = owner;
    for (const row of transferJournal.listTransfers()) {
      if (row.resumable && isOfFile(row, place, beginner))
        transferJournal.updateTransfer(row.id, { identity });
    }
    await resumeJournal.editUploadState((rows) => {
      const stateKey = findUploadState(rows, place, beginner);
      const row = stateKey !== undefined && rows[stateKey];
      if (!row || findUploadState(rows, place, owner) !== undefined) return false;
      rows[stateKey] = { ...row, identity };
      return true;
    });
  }

  /** Throws away what interrupted uploads have sent. Parts that cannot be reached are thrown away later. */
  async discard(
    rows: readonly UploadStateEntry[],
    owner: Owner,
    reason: string = canceled.error,
  ): Promise<void> {
    if (rows.length === 0) return;
    const { manager, transferJournal } = this.#services;
    transferJournal.endInterruptedUploads(
      (transfer) => rows.some((row) => isOfFile(transfer, row, owner)),
      reason,
    );
    await manager
      .abortPersistedUploads((row) => rows.some((other) => isSameUpload(row, other)), owner)
      .catch((error) => console.warn('[uploads] Some parts are still there:', messageOf(error)));
  }

  /** Has what waits for the owner counted anew, if somebody else is signed in. */
  tellIfLeft(owner: Owner): void {
    const { identity, work } = this.#services;
    if (!isSameOwner(owner, identity.currentOwner())) work.tellOwnedChanged();
  }

  /** Pauses an upload if it runs. */
  async pause(uploadKey: string): Promise<void> {
    const running = this.#running.get(uploadKey);
    if (!running) return;
    running.stopAsked ??= 'pause';
    await this.#services.manager.pauseUpload(uploadKey);
  }

  /** Ends an upload if it runs, and throws away what it has sent. */
  async stop(uploadKey: string): Promise<void> {
    const running = this.#running.get(uploadKey);
    if (!running) return;
    running.stopAsked = 'cancel';
    await this.#services.manager.cancelUpload(uploadKey, running.upload.s3Key, running.upload.owner);
  }

  /** Cancels the owner's upload, and throws away what their earlier ones to the same key have left. */
  async cancel(bucketName: string, s3Key: string, owner: Owner): Promise<void> {
    const uploadKey = getUploadKey(owner.endpoint, bucketName, s3Key);
    const running = this.#running.get(uploadKey);
    if (running) running.stopAsked = 'cancel';
    this.#services.transferJournal.endInterruptedUploads(
      (row) => row.key === s3Key && row.bucket === bucketName && isSameOwner(row, owner),
      canceled.error,
    );
    await this.#services.manager.cancelUpload(uploadKey, s3Key, owner);
  }

  /** Cancels all that the owner has under way, and throws away what earlier uploads have left. */
  async cancelAll(owner: Owner): Promise<void> {
    for (const running of this.#running.values()) {
      const { owner: beginner, overseer } = running.upload;
      if (isSameOwner(beginner, owner) && !overseer?.journal) running.stopAsked = 'cancel';
    }
    const { manager, transferJournal } = this.#services;
    transferJournal.endInterruptedUploads((row) => isSameOwner(row, owner), canceled.error);
    await manager.cancelAll(owner);
  }

  /** Stops everything because the program ends. */
  async suspendAll(): Promise<void> {
    for (const running of this.#running.values()) running.stopAsked ??= 'suspend';
    await this.#services.manager.pauseAll();
  }

  /** Tells the window what has become of an upload that the worker has not heard of. */
  tell(upload: FileUpload, result: UploadResult): UploadResult {
    const { bucketName, region, owner, overseer, editInPlace } = upload;
    // An edit session tells of its saves itself.
    if (overseer || editInPlace) return result;
    push(this.#services.getMainWindow()?.page, uploadEvents.onUploadFileComplete, {
      ...result,
      filePath: shownPathOf(upload),
      bucketName,
      profileName: owner.profileName,
      region,
      owner,
    });
    return result;
  }

  /** What earlier uploads have left for the object goes, while the new one begins. */
  async #makeWay(upload: FileUpload): Promise<void> {
    if (!upload.shownAs) this.#getFetched().makeWay(upload, upload.owner);
    let obsolete: readonly UploadStateEntry[] = [];
    await this.#services.resumeJournal.editUploadState((rows) => {
      obsolete = setObsoleteAside(rows, upload, upload.owner, upload.overseer !== undefined);
      return obsolete.length > 0;
    });
    const discarded = this.discard(obsolete, upload.owner);
    // One whose name is not known could be taken for the new one.
    if (obsolete.some(({ uploadId }) => !uploadId)) await discarded;
  }

  /** An upload that was cancelled before only has its parts thrown away, as long as any are left. */
  async #cleanUp(upload: FileUpload): Promise<UploadResult> {
    const { cancelledUploads, manager } = this.#services;
    const { s3Key, owner } = upload;
    const uploadKey = keyOf(upload);
    cancelledUploads.add(uploadKey);
    try {
      await manager.cancelUpload(uploadKey, s3Key, owner);
      return { s3Key, ...canceled };
    } catch (error) {
      const reason = messageOf(error) || 'Remote multipart cleanup is still pending';
      return { s3Key, ...canceled, error: `Upload remains canceled; ${reason}` };
    }
  }
}

/** The names of some may not be known. */
const isSameUpload = (one: UploadStateEntry, other: UploadStateEntry) =>
  one.uploadId === other.uploadId && one.s3Key === other.s3Key && one.bucketName === other.bucketName;

const shownPathOf = ({ shownAs, filePath }: FileUpload) => shownAs ?? filePath;

function keyOf({ bucketName, s3Key, owner }: FileUpload): string {
  return getUploadKey(owner.endpoint, bucketName, s3Key);
}
