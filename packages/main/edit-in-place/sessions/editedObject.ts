import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { type EditEvent, type EditReply, editInPlaceEvents } from '@corvane/bridge/edit-in-place/requests.ts';
import { refuse } from '../../requests/answer.ts';
import { push } from '../../requests/bridge.ts';
import { takeAway } from './editFolder.ts';
import type { EditRecord, EditRecords } from './editRecords.ts';
import type { EditServices } from './editServices.ts';
import { readContent } from './fileContent.ts';
import { type FileLook, FileWatch, isSameLook, lookOf, lookPatiently } from './fileWatch.ts';

/** One object that is open for editing: how it stands, and what is done to it one after another. */
export class EditedObject {
  readonly services: EditServices;
  readonly #records: EditRecords;
  readonly #onSaved: (edit: EditedObject) => Promise<void>;
  #record: EditRecord;
  #watch: FileWatch | undefined;
  /** Ends with the last task. */
  #tasks: Promise<unknown> = Promise.resolve();
  /** Ends what is sent or fetched now. */
  #running = new AbortController();

  /** `onSaved` brings a save to the bucket. */
  constructor(
    services: EditServices,
    records: EditRecords,
    record: EditRecord,
    onSaved: (edit: EditedObject) => Promise<void>,
  ) {
    this.services = services;
    this.#records = records;
    this.#record = record;
    this.#onSaved = onSaved;
  }

  get record(): Readonly<EditRecord> {
    return this.#record;
  }

  get address(): string {
    return `s3://${this.#record.bucket}/${this.#record.key}`;
  }

  /** Whether it has anything that is not in the bucket, as far as it was told. */
  get isPending(): boolean {
    const { status, conflict, pendingChange } = this.#record;
    return pendingChange || conflict !== undefined || status === 'uploading' || status === 'conflict';
  }

  get isWatched(): boolean {
    return this.#watch !== undefined;
  }

  /** The sign-in that has opened it; nothing while that is not there. */
  get owner(): Owner | undefined {
    const owner = this.services.identity.currentOwner();
    return owner?.identity === this.#record.identity ? owner : undefined;
  }

  /** Ends the requests and the upload that begin now. */
  get signal(): AbortSignal {
    return this.#running.signal;
  }

  /** Keeps how it stands now, and tells the window. */
  note(
    changes: { [Field in keyof EditRecord]?: EditRecord[Field] | undefined },
    type: EditEvent['type'],
    message?: string,
  ): void {
    const record = { ...this.#record, ...changes, updatedAt: new Date().toISOString() };
    // A field without a value is none.
    this.#record = Object.fromEntries(
      Object.entries(record).filter(([, value]) => value !== undefined),
    ) as unknown as EditRecord;
    // What still ends after a stop must not bring the session back.
    if (!this.signal.aborted) this.#records.save(this.#record);
    this.tell(type, message);
  }

  tell(type: EditEvent['type'], message?: string): void {
    const event = { type, session: sessionOf(this.#record), ...(message && { message }) };
    push(this.services.getMainWindow()?.page, editInPlaceEvents.onEditInPlaceEvent, event);
  }

  fail(lastError: string): void {
    console.warn(`[editInPlace] ${this.address}: ${lastError}`);
    this.note({ status: 'error', lastError, waiting: undefined }, 'error', lastError);
  }

  /** Looks after nothing any more until the user goes on with it, under the sign-in that has opened it. */
  pause(): void {
    const { status, pendingChange } = this.#record;
    if (status !== 'paused') {
      const pausedReason = foreignSignIn(this.#record);
      this.unwatch();
      this.note(
        {
          ...{ status: 'paused', pausedReason, pausedBy: 'identity', waiting: undefined },
          pendingChange: pendingChange || status === 'uploading',
        },
        'paused',
        pausedReason,
      );
    }
    this.#running.abort();
    this.#running = new AbortController();
  }

  /** Ends all that runs, and lets nothing begin any more. */
  end(): void {
    this.unwatch();
    this.#running.abort();
  }

  /** Tells how much of the object has arrived. */
  progress(downloadedBytes: number): void {
    this.#record = { ...this.#record, downloadedBytes };
    this.tell('downloading');
  }

  /** Runs a task when all before it have ended, however they did. */
  enqueue<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = this.#tasks.then(task);
    this.#tasks = result.catch(() => {});
    return result;
  }

  /** Returns when no task is left. */
  async settled(): Promise<void> {
    await this.#tasks;
  }

  /** Whether the local file may hold something else than the object. One that is gone does not: nothing is lost with it. */
  async hasChanged(): Promise<boolean> {
    const { localPath, synced } = this.#record;
    const now = await lookPatiently(localPath, this.services.watchPace);
    if (!now || isSameLook(now, synced)) return false;
    if (!synced?.sha256 || synced.size !== now.size) return true;
    const content = await readContent(localPath).catch(() => undefined);
    if (content?.sha256 !== synced.sha256) return true;
    if (this.#record.synced === synced) this.#record = { ...this.#record, synced: content };
    return false;
  }

  /** Reads the local file before anybody changes it. Then only another content counts: programs also touch what they show. */
  async learnContent(): Promise<void> {
    const { localPath, synced } = this.#record;
    const content = await readContent(localPath).catch(() => undefined);
    const isUntouched = content?.size === synced?.size && content?.mtimeMs === synced?.mtimeMs;
    if (content && isUntouched && isSameLook(await lookOf(localPath), content)) {
      this.note({ synced: content }, 'changed');
    }
  }

  async isThere(): Promise<boolean> {
    return (await lookPatiently(this.#record.localPath, this.services.watchPace)) !== undefined;
  }

  /** Whether the local file is not there, and no program can bring it back. */
  async isGone(): Promise<boolean> {
    return !(await this.isThere()) && takeAway(this.#record.localPath, undefined);
  }

  /** Lets no program save in the local file any more. Answers false when it holds something that is not in the bucket. */
  async takeAway(): Promise<boolean> {
    const { localPath } = this.#record;
    const look = await lookOf(localPath);
    return !(await this.hasChanged()) && takeAway(localPath, look);
  }

  /** Notices every save of the local file from now on, and since it was in step. */
  watch(): void {
    const listener = {
      onSaved: (cutOff: FileLook, wasDiskFull: boolean) => {
        if (wasDiskFull) this.#record = { ...this.#record, cutOff };
        void this.enqueue(() => this.#onSaved(this));
      },
      onGone: () => this.fail(fileIsGone),
    };
    const { localPath, synced } = this.#record;
    this.#watch ??= new FileWatch(localPath, synced, listener, this.services.watchPace);
  }

  unwatch(): void {
    this.#watch?.close();
    this.#watch = undefined;
  }

  refuse(code: string, error: string): Extract<EditReply, { success: false }> {
    return { ...refuse(error, code), session: sessionOf(this.#record) };
  }
}

export const fileIsGone = 'The local file was deleted. Stop the session or start it again.';

/** Why only the sign-in that has opened an object may save it. */
export function foreignSignIn({ profile }: Pick<EditSession, 'profile'>): string {
  const who = profile ? `profile "${profile}"` : 'the sign-in that opened it';
  return `Paused: you signed out or switched profiles. This session only uploads with ${who}; sign back in with it, then resume.`;
}

/** What the window may know of it. */
export function sessionOf(record: EditRecord): EditSession {
  const { endpoint, preserve, isUnpacked, endedAt, cutOff, replacedEtag, ...session } = record;
  return session;
}
