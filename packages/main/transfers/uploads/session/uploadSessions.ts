import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { isSameOwner } from '../../../connections/index.ts';
import type { FileUpload, FileUploads } from '../fileUploads.ts';
import type { UploadServices } from '../uploadServices.ts';
import { readSessionRecords, type SessionOrder, SessionRecord } from './sessionRecord.ts';
import { UploadSession } from './uploadSession.ts';

/** What was chosen together, and how many objects of it are still to be sent. */
type UnfinishedSession = Pick<SessionRecord, 'order' | 'left'>;

/** The upload sessions of this run of the program, and those that earlier runs have left. */
export class UploadSessions {
  readonly #services: UploadServices;
  readonly #files: FileUploads;
  /** The sessions that run, the oldest first, and when each has ended. */
  readonly #running = new Map<UploadSession, Promise<void>>();

  constructor(services: UploadServices, files: FileUploads) {
    this.#services = services;
    this.#files = files;
  }

  start(order: SessionOrder): void {
    this.#begin(new SessionRecord(this.#services.shell.userDataFolder, order), true);
  }

  /** What the owner's sessions of earlier runs have left. */
  async readLeft(owner: Owner): Promise<SessionRecord[]> {
    const records = await readSessionRecords(this.#services.shell.userDataFolder, this.#isRunning);
    return records.filter(({ order }) => isSameOwner(order.owner, owner));
  }

  /** All that is still to be sent, by session, whoever began it. */
  async listUnfinished(): Promise<UnfinishedSession[]> {
    const running = [...this.#running.keys()].filter((session) => !session.isStopped);
    const left = await readSessionRecords(this.#services.shell.userDataFolder, this.#isRunning);
    return [...running, ...left];
  }

  /** Goes on with what earlier sessions have left; returns when they know their files. */
  async resume(records: readonly SessionRecord[]): Promise<void> {
    await Promise.all(records.map((record) => this.#begin(record, false).planned));
  }

  /** Whether any session has something to do now; with an owner, whether one of theirs has. */
  isActive(owner?: Owner): boolean {
    return this.#of(owner).some((session) => session.isActive);
  }

  /** Whether a file of the owner's for this key waits for its turn. */
  has(bucketName: string, s3Key: string, owner: Owner): boolean {
    return this.#of(owner).some((session) => session.pathOf(bucketName, s3Key) !== undefined);
  }

  /** Ends the owner's files for this key that wait for their turn; false when there are none. */
  end(bucketName: string, s3Key: string, owner: Owner, how: 'pause' | 'cancel'): boolean {
    return this.#of(owner).filter((session) => session.end(bucketName, s3Key, how)).length > 0;
  }

  /** Leaves the owner's files for this key that wait for their turn to somebody else. */
  release(bucketName: string, s3Key: string, owner: Owner): void {
    for (const session of this.#of(owner)) session.release(bucketName, s3Key);
  }

  /** Cancels the owner's sessions, also those that were to go on later. */
  async cancelAll(owner: Owner): Promise<void> {
    await Promise.all([
      ...this.#of(owner).map((session) => session.stop('cancel')),
      this.readLeft(owner).then((left) => Promise.all(left.map((record) => record.remove()))),
    ]);
  }

  /** Starts nothing more, because the program ends. The returned function waits until all is recorded. */
  suspendAll(): () => Promise<unknown> {
    const ends = [...this.#running.values()];
    for (const session of this.#running.keys()) void session.stop('suspend');
    return () => Promise.all(ends);
  }

  /** Somebody has signed in. */
  onSignIn(): void {
    for (const session of this.#running.keys()) session.onSignIn();
  }

  readonly #isRunning = (id: string): boolean => this.#running.keys().some((session) => session.id === id);

  #of(owner?: Owner): UploadSession[] {
    const sessions = [...this.#running.keys()];
    return owner ? sessions.filter((session) => isSameOwner(session.owner, owner)) : sessions;
  }

  #begin(record: SessionRecord, isNew: boolean): UploadSession {
    const session: UploadSession = new UploadSession(this.#services, this.#files, {
      record,
      isNew,
      isSentAlready: (upload) => this.#files.isSending(upload) || this.#isLeftToEarlier(session, upload),
    });
    const end = session.run().finally(() => this.#running.delete(session));
    this.#running.set(session, end);
    return session;
  }

  /** Whether a session that began earlier has the same file to send, as when a folder was dropped twice. */
  #isLeftToEarlier(session: UploadSession, { bucketName, s3Key, filePath, owner }: FileUpload): boolean {
    const sessions = this.#of(owner);
    const earlier = sessions.slice(0, sessions.indexOf(session));
    return earlier.some((other) => other.pathOf(bucketName, s3Key) === filePath);
  }
}
