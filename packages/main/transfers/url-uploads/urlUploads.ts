import { randomUUID } from 'node:crypto';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import { shownAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import {
  LINK_NEEDED,
  OBJECT_KEPT,
  type RetryUploadRequest,
  type StartUrlUploadReply,
  type StartUrlUploadRequest,
  type UploadResult,
} from '@corvane/bridge/transfers/uploads.ts';
import { isSameOwner, requireOwner } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuse } from '../../requests/answer.ts';
import { getUploadKey } from '../cancelledUploads.ts';
import type { FetchedUploads, FileUploads } from '../uploads/fileUploads.ts';
import { askAboutTaken } from '../uploads/session/askAboutTaken.ts';
import { lookAtBucket } from '../uploads/session/prepareSession.ts';
import type { UploadSessions } from '../uploads/session/uploadSessions.ts';
import type { UploadServices } from '../uploads/uploadServices.ts';
import { faultOfUrlRequest } from './checkUrlRequest.ts';
import { forgetUrlUpload } from './forgetUrlUpload.ts';
import { correctUrlTransfers } from './listedUrlUploads.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';
import { lockedKeyring } from './urlSpoolVault.ts';
import { type AskedUpload, UrlUpload } from './urlUpload.ts';

/** An object's place in a bucket. */
type Place = Pick<UrlSpoolRecord, 'bucketName' | 's3Key'>;

/** How the object is to be written. */
type Target = Pick<UrlSpoolRecord, 'region' | 'onlyIfFree'>;

const linkIsGone = 'The whole link is not kept any more. Paste it again to go on.';

/**
 * The uploads from addresses of the web. Each source is fetched into a file of the program's own, which then goes up like
 * any other; a record lets both go on after a restart.
 */
export class UrlUploads implements FetchedUploads {
  readonly #services: UploadServices;
  readonly #files: FileUploads;
  readonly #sessions: Pick<UploadSessions, 'has'>;
  /** By upload key. */
  readonly #running = new Map<string, UrlUpload>();
  /** The records that have been tried since the last sign-in. */
  readonly #hadTurn = new Set<string>();
  /** Whether interrupted uploads are being taken up. */
  #isResuming: () => boolean = () => false;

  constructor(services: UploadServices, files: FileUploads, sessions: Pick<UploadSessions, 'has'>) {
    this.#services = services;
    this.#files = files;
    this.#sessions = sessions;
  }

  /** Starts an upload. Asks before it replaces an object, and answers as soon as a restart would not end the upload. */
  async start(request: StartUrlUploadRequest): Promise<StartUrlUploadReply> {
    const { session, identity, manager, cancelledUploads, getMainWindow } = this.#services;
    const fault = faultOfUrlRequest(request);
    if (fault) return refuse(fault);
    if (!getMainWindow()) return refuse('Application window not available.');
    const owner = identity.currentOwner();
    if (!session.s3 || !owner) return refuse('S3 client not initialized. Please login first.');
    const { promise, resolve: answer } = Promise.withResolvers<StartUrlUploadReply>();
    this.#alone(request, owner, async (upload) => {
      const target = await this.#prepare(request, upload);
      if (!target) return answer(refuse('The object of this name was kept.', OBJECT_KEPT));
      requireOwner(owner, identity.currentOwner());
      const record = this.#record(request, owner, target);
      cancelledUploads.delete(getUploadKey(owner.endpoint, request.bucketName, request.s3Key));
      const sessionId = manager.nextSessionId();
      answer({ success: true, sessionId: String(sessionId) });
      await this.#run(upload, record, { sessionId, isWanted: true });
    }).catch((error) => answer(refuse(messageOf(error))));
    return await promise;
  }

  /** Goes on with an upload that the owner, or earlier keys of theirs, have begun; returns when it has ended. */
  async retry(
    request: RetryUploadRequest,
    beginner: Owner,
    owner: Owner,
  ): Promise<UploadResult | CodedFailure> {
    const { urlRecords, cancelledUploads } = this.#services;
    try {
      return await this.#alone(request, owner, async (upload) => {
        await upload.unlessStopped(this.#unlock());
        const record = urlRecords.find(request, beginner);
        if (!record || isOver(record) || shownAddress(record.url) !== request.filePath) {
          return refuse(linkIsGone, LINK_NEEDED);
        }
        if (record.needsLink) return refuse(record.sourceError ?? linkIsGone, LINK_NEEDED);
        const taken = { ...record, ...owner };
        if (!isSameOwner(beginner, owner)) {
          const spool = { ...request, filePath: urlRecords.spoolPathOf(record.id) };
          await this.#files.takeOver(spool, beginner, owner);
          urlRecords.save(taken);
        }
        cancelledUploads.delete(getUploadKey(owner.endpoint, record.bucketName, record.s3Key));
        return await this.#run(upload, taken, { isWanted: true });
      });
    } catch (error) {
      return refuse(messageOf(error));
    }
  }

  /**
   * Goes on with what the owner has left, one after another, as long as they are there. It never fails. `isAllowed` is
   * asked only when there is something to go on with, which may turn out late, as the user has to open the keyring.
   */
  async resume(owner: Owner, isGoing: () => boolean, isAllowed: () => boolean): Promise<void> {
    const { shell, urlRecords, transferJournal, cancelledUploads } = this.#services;
    this.#hadTurn.clear();
    if (this.#isResuming()) return;
    this.#isResuming = isGoing;
    if (!urlRecords.listIfUnlocked()) await shell.secureStorage.unlock();
    correctUrlTransfers(transferJournal, urlRecords);
    for (const record of this.listLeft(owner)) {
      // The upload may have been cancelled while the keyring was locked.
      const uploadKey = getUploadKey(owner.endpoint, record.bucketName, record.s3Key);
      if (isOver(record) || cancelledUploads.has(uploadKey)) forgetUrlUpload(urlRecords, record.id);
    }
    while (isGoing()) {
      const record = this.listLeft(owner).find((left) => goesOnByItself(left) && !this.#hadTurn.has(left.id));
      if (!record || !isAllowed()) break;
      this.#hadTurn.add(record.id);
      await this.#alone(record, owner, (upload) => upload.run(record)).catch((error) =>
        console.warn('[urlUploads] An interrupted upload does not go on:', messageOf(error)),
      );
    }
    if (this.#isResuming === isGoing) this.#isResuming = () => false;
  }

  /** What the owner has left to go on with, as far as that can be read now. */
  listLeft(owner: Owner): UrlSpoolRecord[] {
    return this.#services.urlRecords.list().filter((record) => isSameOwner(record, owner));
  }

  isRunning(uploadKey: string): boolean {
    return this.#running.has(uploadKey);
  }

  /** Whether any is under way; with an owner, whether one of theirs is. */
  isActive(owner?: Owner): boolean {
    return this.#of(owner).some((upload) => upload.isActive);
  }

  /** How many sources are being read. */
  countFetches(): number {
    return this.#of().filter((upload) => upload.isFetching).length;
  }

  /** Lets the fetch of a source rest until the user goes on with it. */
  async pause(place: Place, owner: Owner): Promise<void> {
    await this.#find(place, owner)?.stop('pause');
  }

  /** Ends an upload for good, also one that was to go on later. */
  async cancel(place: Place, owner: Owner): Promise<void> {
    await this.#find(place, owner)?.stop('cancel');
    const { urlRecords } = this.#services;
    const record = urlRecords.find(place, owner);
    if (!record) return;
    try {
      urlRecords.markTerminal(record.id, 'canceled');
    } finally {
      // An upload that is being sent needs its file for a moment, and removes it then. Without the file there may be room again
      // on a full disk, where nothing could be noted.
      if (!this.#find(place, owner)) urlRecords.remove(record.id);
    }
  }

  /** Cancels all that the owner has begun. */
  async cancelAll(owner: Owner): Promise<void> {
    await Promise.all(this.#of(owner).map((upload) => upload.stop('cancel')));
    const cancelled = await Promise.allSettled(this.listLeft(owner).map((left) => this.cancel(left, owner)));
    const failures = cancelled.flatMap((end) => (end.status === 'rejected' ? messageOf(end.reason) : []));
    if (failures.length > 0) throw new Error(failures.join('; '));
  }

  /** Stops everything because the program ends. */
  async suspendAll(): Promise<void> {
    await Promise.all(this.#of().map((upload) => upload.stop('suspend')));
  }

  makeWay(place: Place, owner: Owner): void {
    const { urlRecords } = this.#services;
    const record = urlRecords.find(place, owner);
    if (record && goesOnByItself(record)) forgetUrlUpload(urlRecords, record.id);
  }

  #of(owner?: Owner): UrlUpload[] {
    return [...this.#running.values()].filter((upload) => !owner || isSameOwner(upload.owner, owner));
  }

  #find({ bucketName, s3Key }: Place, owner: Owner): UrlUpload | undefined {
    const upload = this.#running.get(getUploadKey(owner.endpoint, bucketName, s3Key));
    return upload && isSameOwner(upload.owner, owner) ? upload : undefined;
  }

  /** Holds an object's key meanwhile. Fails when another upload to it runs, or waits for its turn. */
  async #alone<Result>(
    { bucketName, s3Key }: Place,
    owner: Owner,
    work: (upload: UrlUpload) => Promise<Result>,
  ): Promise<Result> {
    const uploadKey = getUploadKey(owner.endpoint, bucketName, s3Key);
    if (this.#files.isRunning(uploadKey) || this.#sessions.has(bucketName, s3Key, owner)) {
      throw new Error(`An upload is already in progress for ${s3Key}.`);
    }
    const upload = new UrlUpload(this.#services, this.#files, owner);
    this.#running.set(uploadKey, upload);
    try {
      return await work(upload);
    } finally {
      this.#running.delete(uploadKey);
    }
  }

  async #run(upload: UrlUpload, record: UrlSpoolRecord, asked: AskedUpload): Promise<UploadResult> {
    this.#hadTurn.add(record.id);
    return await upload.run(record, asked);
  }

  async #unlock(): Promise<void> {
    if (!(await this.#services.shell.secureStorage.unlock())) throw new Error(lockedKeyring);
  }

  /** Finds out how the object is to be written; nothing when the user keeps the one that is there. */
  async #prepare({ bucketName, s3Key }: Place, upload: UrlUpload): Promise<Target | undefined> {
    await upload.unlessStopped(this.#unlock());
    const { shell, getMainWindow } = this.#services;
    const folder = { bucketName, s3BasePrefix: s3Key.slice(0, s3Key.lastIndexOf('/') + 1) };
    const { region, taken } = await upload.unlessStopped(lookAtBucket(this.#services, folder, [s3Key]));
    if (!taken?.size) return { region, onlyIfFree: true };
    const question = { ...folder, taken, total: 1 };
    const choice = await upload.unlessStopped(
      askAboutTaken(shell.dialogs, getMainWindow(), question, ['replace', 'cancel']),
    );
    return choice === 'replace' ? { region, onlyIfFree: false } : undefined;
  }

  /** Records what was asked for. It goes on with what has come from the same address, whatever its query. */
  #record(request: StartUrlUploadRequest, owner: Owner, target: Target): UrlSpoolRecord {
    const { urlRecords } = this.#services;
    const { bucketName, s3Key, url, headers } = request;
    const now = new Date().toISOString();
    const earlier = urlRecords.find(request, owner);
    const isSameSource = earlier && !isOver(earlier) && withoutQuery(earlier.url) === withoutQuery(url);
    const record: UrlSpoolRecord = {
      ...(isSameSource ? earlier : { id: randomUUID(), flushedBytes: 0, createdAt: now }),
      // The query may name the file, and two files can be equally old. Then only an ETag tells them apart.
      ...(earlier?.url !== url && { lastModified: undefined }),
      ...owner,
      ...target,
      bucketName,
      s3Key,
      url,
      headers,
      status: 'downloading',
      sourceError: undefined,
      needsLink: undefined,
      // Also when all seems to be there, the source is to say whether it is still the same.
      expectedBytes: undefined,
      updatedAt: now,
    };
    urlRecords.save(record);
    return record;
  }
}

const isOver = ({ status }: UrlSpoolRecord) => status === 'completed' || status === 'canceled';

/** Whether an interrupted upload needs nobody to go on with it. */
export const goesOnByItself = ({ status }: UrlSpoolRecord) => status === 'downloading' || status === 'staged';

function withoutQuery(address: string): string {
  const { origin, pathname } = new URL(address);
  return origin + pathname;
}
