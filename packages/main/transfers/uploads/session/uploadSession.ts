import { randomUUID } from 'node:crypto';
import type { S3Client } from '@aws-sdk/client-s3';
import { type UploadResult, uploadEvents } from '@corvane/bridge/transfers/uploads.ts';
import { push } from '../../../bridge.ts';
import { messageOf } from '../../../messageOf.ts';
import { getUploadKey } from '../../cancelledUploads.ts';
import type { UploadOwner } from '../../resume-journal/uploadStateEntry.ts';
import { createTransferId } from '../../transfer-journal/transferId.ts';
import { canceled, type FileUpload, type FileUploads, paused, type ReadyUpload } from '../fileUploads.ts';
import { currentOwner, isSameOwner, type UploadServices } from '../uploadServices.ts';
import { createFolderMarker } from './createFolderMarker.ts';
import { isWrittenAlready } from './isWrittenAlready.ts';
import { type PreparedSession, prepareSession } from './prepareSession.ts';
import { type SessionOrder, SessionRecord } from './sessionRecord.ts';
import { SessionResults } from './sessionResults.ts';
import type { ChosenItem } from './uploadPlan.ts';
import { type WaitingFile, WaitingFiles } from './waitingFiles.ts';

const uploadsAtOnce = 3;

const foreign = {
  success: false,
  preconditionFailed: true,
  error: 'Another object of this name has come meanwhile. It was not replaced; retry to replace it.',
} as const;

/**
 * Uploads the files and folders that were chosen together. It replaces nothing that the user wants to keep, and has a
 * record by which it goes on after a restart.
 */
export class UploadSession {
  /** Also names its record. */
  readonly id: string;
  readonly #services: UploadServices;
  readonly #files: FileUploads;
  readonly #order: SessionOrder;
  readonly #sessionId: number;
  readonly #results = new SessionResults();
  #region: string;
  #record: SessionRecord | undefined;
  #prepared: PreparedSession | undefined;
  #waiting = new WaitingFiles(new Map(), () => {});
  readonly #planned = Promise.withResolvers<void>();
  #stopped: 'cancel' | 'suspend' | undefined;
  readonly #preparation = new AbortController();
  /** An upload has stopped by itself: its owner has to sign in anew. */
  #isHeld = false;
  /** Settles at the next sign-in, and when the session is stopped. */
  #wake = Promise.withResolvers<void>();

  /** With a record the session goes on with what an earlier one has left. */
  constructor(services: UploadServices, files: FileUploads, work: SessionOrder | SessionRecord) {
    this.#services = services;
    this.#files = files;
    this.#record = work instanceof SessionRecord ? work : undefined;
    this.id = this.#record?.id ?? randomUUID();
    this.#order = work instanceof SessionRecord ? work.order : work;
    this.#region = this.#order.region;
    this.#sessionId = services.manager.nextSessionId();
  }

  get owner(): UploadOwner {
    return this.#order.owner;
  }

  /** Whether the session has something to do now. */
  get isActive(): boolean {
    return !this.#stopped && !this.#isResting;
  }

  get #isResting(): boolean {
    return this.#isHeld || !isSameOwner(this.owner, currentOwner(this.#services));
  }

  /** Settles when the session knows its files, or has ended. */
  get planned(): Promise<void> {
    return this.#planned.promise;
  }

  /** Whether a file for this key waits for its turn. */
  has(bucketName: string, s3Key: string): boolean {
    return bucketName === this.#order.bucketName && this.#waiting.has(s3Key);
  }

  /** Runs until every file has had its turn, or the session is stopped. */
  async run(): Promise<void> {
    const { bucketName, s3BasePrefix, items, owner } = this.#order;
    const isRecovered = this.#record !== undefined;
    try {
      const prepared = await prepareSession(this.#services, this.#order, {
        id: this.id,
        record: this.#record,
        onFailure: (...failure) => this.#fail(...failure),
        signal: this.#preparation.signal,
      });
      // What the user chooses anew is not cancelled any more.
      if (prepared && !isRecovered) this.#forgetCancelled(prepared);
      if (prepared) await this.#sendAll(prepared);
      else if (!this.#stopped) await this.stop('cancel');
    } catch (error) {
      if (!this.#stopped) {
        console.error('[uploads] An upload session could not go on:', error);
        for (const { name, path } of items) this.#fail(s3BasePrefix + name, path, error);
      }
      await this.stop('suspend');
    }
    this.#planned.resolve();
    await (this.#stopped === 'suspend' ? this.#record?.close() : this.#record?.remove());
    // Of an interrupted session that had nothing left to do nobody needs to hear.
    if (isRecovered && this.#results.list.length === 0) return;
    push(this.#services.getMainWindow()?.page, uploadEvents.onUploadSessionComplete, {
      bucketName,
      profileName: owner.profileName,
      region: this.#region,
      requestId: this.id,
      overallSuccess: this.#results.isSuccess && !this.#stopped,
      results: this.#results.list,
    });
  }

  /** Starts nothing more. What is cancelled leaves no record; what is suspended goes on at the next start. */
  async stop(how: 'cancel' | 'suspend'): Promise<void> {
    this.#stopped ??= how;
    if (how === 'cancel') {
      for (const { s3Key, filePath } of this.#waiting.near) this.#end(filePath, { s3Key, ...canceled });
    }
    this.#waiting.clear();
    this.#preparation.abort();
    this.#planned.resolve();
    this.#wake.resolve();
    if (how === 'cancel') await this.#record?.remove();
  }

  /** Somebody has signed in, perhaps the session's owner. */
  onSignIn(): void {
    this.#isHeld = false;
    this.#wake.resolve();
    this.#wake = Promise.withResolvers();
  }

  /** Ends a file that waits for its turn; false when it does not. */
  end(bucketName: string, s3Key: string, how: 'pause' | 'cancel'): boolean {
    const filePath = this.#takeOut(bucketName, s3Key);
    if (filePath === undefined) return false;
    this.#end(filePath, { s3Key, ...(how === 'pause' ? paused : canceled) });
    return true;
  }

  /** Leaves a file that waits for its turn to somebody else. */
  release(bucketName: string, s3Key: string): void {
    if (this.#takeOut(bucketName, s3Key) !== undefined) this.#record?.settle(s3Key);
  }

  #forgetCancelled({ files }: PreparedSession): void {
    const { cancelledUploads } = this.#services;
    if (cancelledUploads.size === 0) return;
    for (const s3Key of files.keys()) cancelledUploads.delete(getUploadKey(this.#order.bucketName, s3Key));
  }

  #takeOut(bucketName: string, s3Key: string): string | undefined {
    return bucketName === this.#order.bucketName ? this.#waiting.remove(s3Key) : undefined;
  }

  async #sendAll(prepared: PreparedSession): Promise<void> {
    this.#prepared = prepared;
    this.#region = prepared.region;
    this.#record = prepared.record;
    for (const s3Key of prepared.skipped) this.#results.add({ s3Key, success: true, skipped: true });
    if (this.#stopped) return;
    this.#waiting = new WaitingFiles(prepared.files, (file, size) => this.#announce(file, size));
    this.#planned.resolve();
    for (const folder of prepared.emptyFolders) await this.#sendMarker(prepared, folder);
    await Promise.all(Array.from({ length: uploadsAtOnce }, () => this.#sendInTurn(prepared)));
  }

  #announce({ s3Key, filePath }: WaitingFile, size: number): void {
    if (this.#stopped) return;
    push(this.#services.getMainWindow()?.page, uploadEvents.onUploadProgress, {
      s3Key,
      filePath,
      transferredBytes: 0,
      totalBytes: size || 0,
      statusMessage: 'Queued for upload...',
      ahead: { requestId: this.id, fileCount: this.#waiting.farCount },
      bucketName: this.#order.bucketName,
      profileName: this.owner.profileName,
      region: this.#region,
    });
  }

  async #sendInTurn(prepared: PreparedSession): Promise<void> {
    for (;;) {
      while (!this.#stopped && this.#isResting) {
        await this.#wake.promise;
      }
      const file = this.#stopped ? undefined : this.#waiting.take();
      if (!file) return;
      await this.#send(file, prepared);
    }
  }

  async #send(file: WaitingFile, prepared: PreparedSession): Promise<void> {
    const { s3Key, filePath, size } = file;
    const upload = { ...this.#uploadOf(s3Key, filePath), knownSize: size };
    let hasStoppedItself = false;
    try {
      const result = await this.#files.upload(upload, async (ready) => {
        const ended = await this.#write(upload, ready, prepared);
        hasStoppedItself = ended.paused === true && ready.stopAsked !== 'pause';
        return ended;
      });
      if (hasStoppedItself) {
        this.#isHeld = true;
        this.#waiting.putBack(file);
      } else this.#note(filePath, result);
    } catch (error) {
      this.#fail(s3Key, filePath, error);
    }
  }

  async #write(upload: FileUpload, ready: ReadyUpload, prepared: PreparedSession): Promise<UploadResult> {
    const { s3Key } = upload;
    const { hasWebsiteHosting, unexplained } = prepared;
    if (unexplained.has(s3Key) && !ready.earlier) {
      const isOwn = await isWrittenAlready(this.#client, upload);
      return this.#files.tell(upload, isOwn ? this.#success(s3Key) : { s3Key, ...foreign });
    }
    return await ready.start({
      hasWebsiteHosting,
      ifNoneMatch: this.#isToBeFree(s3Key) ? '*' : undefined,
    });
  }

  /** Whether the upload must not replace an object, which also holds when the user tries again later. */
  #isToBeFree(s3Key: string): boolean {
    return this.#prepared?.isConditional === true && !this.#prepared.replaced.has(s3Key);
  }

  async #sendMarker({ hasWebsiteHosting }: PreparedSession, folder: ChosenItem): Promise<void> {
    if (this.#stopped) return;
    const { bucketName } = this.#order;
    const s3Key = `${folder.s3Key}/`;
    try {
      await createFolderMarker(this.#client, { bucketName, s3Key, hasWebsiteHosting });
      this.#end(folder.path, this.#success(s3Key));
    } catch (error) {
      this.#fail(s3Key, folder.path, messageOf(error) || 'Failed to create empty folder marker');
    }
  }

  get #client(): S3Client {
    return this.#services.clients.getClient(this.#region);
  }

  #success(s3Key: string): UploadResult {
    return { s3Key, success: true, location: `s3://${this.#order.bucketName}/${s3Key}` };
  }

  #fail(s3Key: string, filePath: string, error: unknown): void {
    const isGone = (error as { code?: unknown } | null)?.code === 'ENOENT';
    const reason = isGone ? 'The file is not there any more.' : messageOf(error);
    this.#end(filePath, { s3Key, success: false, error: reason });
  }

  /** Ends a file of which the worker has not heard. */
  #end(filePath: string, result: UploadResult): void {
    this.#note(filePath, this.#files.tell(this.#uploadOf(result.s3Key, filePath), result));
  }

  #note(filePath: string, result: UploadResult): void {
    const { s3Key, success, manuallyCanceled, preconditionFailed } = result;
    const uploadKey = getUploadKey(this.#order.bucketName, s3Key);
    this.#results.add(result);
    if (!success && !preconditionFailed && this.#isToBeFree(s3Key)) this.#files.onlyIfFree.add(uploadKey);
    else this.#files.onlyIfFree.delete(uploadKey);
    if (result.paused) this.#keepForLater(s3Key, filePath, result.error);
    if (success || manuallyCanceled || result.paused) this.#record?.settle(s3Key);
  }

  /** Lists a paused file among the transfers, where the user finds it after a restart. */
  #keepForLater(key: string, localPath: string, error: string | undefined): void {
    const { bucketName } = this.#order;
    this.#services.transferJournal.recordTransfer({
      id: createTransferId('upload', bucketName, key),
      direction: 'upload',
      status: 'failed',
      bucket: bucketName,
      key,
      region: this.#region,
      profileName: this.owner.profileName ?? undefined,
      localPath,
      transferredBytes: 0,
      totalBytes: 0,
      resumable: true,
      error,
    });
  }

  #uploadOf(s3Key: string, filePath: string): FileUpload {
    return {
      bucketName: this.#order.bucketName,
      s3Key,
      filePath,
      region: this.#region,
      owner: this.owner,
      sessionId: this.#sessionId,
    };
  }
}
