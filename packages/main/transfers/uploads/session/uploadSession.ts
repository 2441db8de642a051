import { once } from 'node:events';
import type { S3Client } from '@aws-sdk/client-s3';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { isSameOwner } from '../../../connections/index.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { getUploadKey } from '../../cancelledUploads.ts';
import {
  canceled,
  type FileUpload,
  type FileUploads,
  fileIsGone,
  paused,
  type ReadyUpload,
} from '../fileUploads.ts';
import type { UploadServices } from '../uploadServices.ts';
import { createFolderMarker } from './createFolderMarker.ts';
import { isWrittenAlready } from './isWrittenAlready.ts';
import { type PreparedSession, prepareSession } from './prepareSession.ts';
import type { SessionOrder, SessionRecord } from './sessionRecord.ts';
import { SessionReport } from './sessionReport.ts';
import type { ChosenItem } from './uploadPlan.ts';
import { type WaitingFile, WaitingFiles } from './waitingFiles.ts';

const uploadsAtOnce = 3;

const foreign = {
  success: false,
  preconditionFailed: true,
  error: 'Another object of this name has come meanwhile. It was not replaced; retry to replace it.',
} as const;

interface UploadSessionOptions {
  record: SessionRecord;
  /** Whether the session is new. Otherwise it goes on with what an earlier one has left. */
  isNew: boolean;
  /** Whether somebody else sends the same file to the same place, and tells what becomes of it. */
  isSentAlready(upload: FileUpload): boolean;
}

/**
 * Uploads the files and folders that were chosen together. It replaces nothing that the user wants to keep, and has a
 * record by which it goes on after a restart.
 */
export class UploadSession {
  readonly #services: UploadServices;
  readonly #files: FileUploads;
  readonly #record: SessionRecord;
  readonly #isNew: boolean;
  readonly #isSentAlready: UploadSessionOptions['isSentAlready'];
  readonly #sessionId: number;
  readonly #report: SessionReport;
  #prepared: PreparedSession | undefined;
  #waiting = new WaitingFiles(new Map(), () => {});
  readonly #planned = Promise.withResolvers<void>();
  #stopped: 'cancel' | 'suspend' | undefined;
  readonly #preparation = new AbortController();
  /** An upload has stopped by itself: its owner has to sign in anew. */
  #isHeld = false;
  /** Whether the window knows that the session waits for its owner. */
  #isAway = false;
  /** Settles at the next sign-in, and when the session is stopped. */
  #wake = Promise.withResolvers<void>();

  constructor(
    services: UploadServices,
    files: FileUploads,
    { record, isNew, isSentAlready }: UploadSessionOptions,
  ) {
    this.#services = services;
    this.#files = files;
    this.#isSentAlready = isSentAlready;
    this.#record = record;
    this.#isNew = isNew;
    this.#report = new SessionReport(services, record);
    this.#sessionId = services.manager.nextSessionId();
  }

  /** The session's id, which also names its record. */
  get id(): string {
    return this.#record.id;
  }

  /** How many objects are still to be sent. */
  get left(): number {
    return this.#record.left;
  }

  get order(): SessionOrder {
    return this.#record.order;
  }

  get owner(): Owner {
    return this.order.owner;
  }

  get isStopped(): boolean {
    return this.#stopped !== undefined;
  }

  /** Whether the session has something to do now. */
  get isActive(): boolean {
    return !this.isStopped && !this.#isResting;
  }

  get #isResting(): boolean {
    return this.#isHeld || this.#isLeft;
  }

  get #isLeft(): boolean {
    return !isSameOwner(this.owner, this.#services.identity.currentOwner());
  }

  /** Settles when the session knows its files, has ended, or leaves the program to somebody else. */
  get planned(): Promise<void> {
    return this.#planned.promise;
  }

  /** The file for this key, if it waits for its turn. */
  pathOf(bucketName: string, s3Key: string): string | undefined {
    return bucketName === this.order.bucketName ? this.#waiting.pathOf(s3Key) : undefined;
  }

  /** Runs until every file has had its turn, or the session is stopped. It never fails. */
  async run(): Promise<void> {
    const { s3BasePrefix, items } = this.order;
    try {
      if (this.#isNew) await this.#record.store();
      const prepared = await this.#prepare();
      if (prepared) await this.#sendAll(prepared);
      else this.#halt('cancel');
    } catch (error) {
      if (!this.#stopped) {
        console.error('[uploads] An upload session could not go on:', error);
        for (const { name, path } of items) this.#fail(s3BasePrefix + name, path, error);
      }
      // The user knows that a new one has failed; one that was interrupted is tried again at the next sign-in.
      this.#halt(this.#isNew ? 'cancel' : 'suspend');
    }
    this.#planned.resolve();
    const leave = this.#stopped === 'suspend' ? this.#record.close() : this.#record.remove();
    await leave.catch((error) => console.warn('[uploads] A record could not be put away:', error));
    // Of an interrupted session that had nothing left to do nobody needs to hear.
    if (this.#isNew || !this.#report.isEmpty) this.#report.ended(this.#stopped !== undefined);
  }

  /** Starts nothing more. What is cancelled leaves no record; what is suspended goes on at the next start. */
  async stop(how: 'cancel' | 'suspend'): Promise<void> {
    this.#halt(how);
    if (how === 'cancel') await this.#record.remove();
  }

  #halt(how: 'cancel' | 'suspend'): void {
    this.#stopped ??= how;
    if (how === 'cancel') {
      const files = [...this.#waiting];
      this.#report.canceled(files);
      for (const { s3Key, filePath } of files) this.#note(filePath, { s3Key, ...canceled });
    }
    this.#waiting.clear();
    this.#preparation.abort();
    this.#planned.resolve();
    this.#wake.resolve();
  }

  /** Somebody has signed in, perhaps the session's owner. */
  onSignIn(): void {
    const isBack = this.#isAway && !this.#isLeft;
    this.#isHeld = false;
    this.#isAway = this.#isLeft;
    if (this.#isAway) {
      // The session's owner may never come back: nobody else's uploads or sign-out wait for that.
      this.#planned.resolve();
      this.#report.rests(this.#waiting.near);
    } else if (isBack) this.#waiting.tellAgain();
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
    if (this.#takeOut(bucketName, s3Key) !== undefined) this.#record.settle(s3Key);
  }

  /** Ends early, with nothing, when the session is stopped. */
  async #prepare(): Promise<PreparedSession | undefined> {
    const { signal } = this.#preparation;
    if (signal.aborted) return undefined;
    const prepared = await Promise.race([
      prepareSession(this.#services, this.#record, {
        onFailure: (...failure) => this.#fail(...failure),
        ownersTurn: () => this.#ownersTurn(),
        signal,
      }),
      once(signal, 'abort').then(() => undefined),
    ]);
    // What the user chooses anew is not cancelled any more.
    if (prepared && this.#isNew) this.#forgetCancelled(prepared);
    return prepared;
  }

  #forgetCancelled({ files }: PreparedSession): void {
    const { cancelledUploads } = this.#services;
    if (cancelledUploads.size === 0) return;
    for (const s3Key of files.keys()) cancelledUploads.delete(this.#keyOf(s3Key));
  }

  #takeOut(bucketName: string, s3Key: string): string | undefined {
    return bucketName === this.order.bucketName ? this.#waiting.remove(s3Key) : undefined;
  }

  async #sendAll(prepared: PreparedSession): Promise<void> {
    this.#prepared = prepared;
    this.#report.region = prepared.region;
    for (const s3Key of prepared.kept.keys()) this.#report.add({ s3Key, success: true, skipped: true });
    if (this.#stopped) return;
    this.#record.plan(prepared.files.size + prepared.emptyFolders.length);
    this.#waiting = new WaitingFiles(prepared.files, ({ s3Key, filePath }, size) => {
      if (!this.#stopped) this.#report.queued(s3Key, filePath, { size, fileCount: this.#waiting.farCount });
    });
    this.#planned.resolve();
    for (const folder of prepared.emptyFolders) await this.#sendMarker(prepared, folder);
    await Promise.all(Array.from({ length: uploadsAtOnce }, () => this.#sendInTurn(prepared)));
  }

  /** Waits until the session's owner is signed in: nobody else's keys act for them. False when it is stopped. */
  async #ownersTurn(): Promise<boolean> {
    while (!this.#stopped && this.#isResting) await this.#wake.promise;
    return !this.#stopped;
  }

  async #sendInTurn(prepared: PreparedSession): Promise<void> {
    while (await this.#ownersTurn()) {
      const file = this.#waiting.take();
      if (!file) return;
      await this.#send(file, prepared);
    }
  }

  async #send(file: WaitingFile, prepared: PreparedSession): Promise<void> {
    const { s3Key, filePath, size } = file;
    const upload = { ...this.#uploadOf(s3Key, filePath), knownSize: size };
    if (this.#isSentAlready(upload)) return this.#record.settle(s3Key);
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
        if (this.#isAway) this.#report.rests([file]);
      } else this.#note(filePath, result);
    } catch (error) {
      this.#fail(s3Key, filePath, error);
    }
  }

  async #write(upload: FileUpload, ready: ReadyUpload, prepared: PreparedSession): Promise<UploadResult> {
    const { s3Key } = upload;
    const { hasWebsiteHosting, unexplained } = prepared;
    // A large file's own upload finds it out.
    if (unexplained.has(s3Key) && !ready.earlier) {
      if (this.#isResting) return { s3Key, ...paused };
      const isOwn = await isWrittenAlready(this.#client, upload);
      return this.#files.tell(upload, isOwn ? this.#success(s3Key) : { s3Key, ...foreign });
    }
    return await ready.start({
      hasWebsiteHosting,
      ifMatch: prepared.replaced.get(s3Key),
      ifNoneMatch: this.#isToBeFree(s3Key) ? '*' : undefined,
    });
  }

  /** Whether the upload must not replace an object, which also holds when the user tries again later. */
  #isToBeFree(s3Key: string): boolean {
    return this.#prepared?.replaced.has(s3Key) === false;
  }

  async #sendMarker({ hasWebsiteHosting }: PreparedSession, folder: ChosenItem): Promise<void> {
    if (!(await this.#ownersTurn())) return;
    const { bucketName } = this.order;
    const s3Key = `${folder.s3Key}/`;
    try {
      await createFolderMarker(this.#client, { bucketName, s3Key, hasWebsiteHosting });
      this.#end(folder.path, this.#success(s3Key));
    } catch (error) {
      this.#fail(s3Key, folder.path, messageOf(error) || 'Failed to create empty folder marker');
    }
  }

  get #client(): S3Client {
    return this.#services.clients.getClient(this.#report.region);
  }

  #success(s3Key: string): UploadResult {
    return { s3Key, success: true, location: `s3://${this.order.bucketName}/${s3Key}` };
  }

  #fail(s3Key: string, filePath: string, error: unknown): void {
    const isGone = (error as { code?: unknown } | null)?.code === 'ENOENT';
    const reason = isGone ? fileIsGone : messageOf(error);
    this.#end(filePath, { s3Key, success: false, error: reason });
  }

  /** Ends a file of which the worker has not heard. */
  #end(filePath: string, result: UploadResult): void {
    this.#note(filePath, this.#files.tell(this.#uploadOf(result.s3Key, filePath), result));
  }

  #note(filePath: string, result: UploadResult): void {
    const { s3Key, success, manuallyCanceled, preconditionFailed } = result;
    const uploadKey = this.#keyOf(s3Key);
    this.#report.add(result);
    if (!success && !preconditionFailed && this.#isToBeFree(s3Key)) this.#files.onlyIfFree.add(uploadKey);
    else this.#files.onlyIfFree.delete(uploadKey);
    if (result.paused) this.#report.paused(result, filePath, this.#isToBeFree(s3Key));
    if (success || manuallyCanceled || result.paused) this.#record.settle(s3Key);
  }

  #keyOf(s3Key: string): string {
    return getUploadKey(this.owner.endpoint, this.order.bucketName, s3Key);
  }

  #uploadOf(s3Key: string, filePath: string): FileUpload {
    return {
      bucketName: this.order.bucketName,
      s3Key,
      filePath,
      region: this.#report.region,
      owner: this.owner,
      sessionId: this.#sessionId,
      isWanted: this.#isNew,
    };
  }
}
