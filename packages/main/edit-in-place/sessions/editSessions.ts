import { randomUUID } from 'node:crypto';
import { lstatSync } from 'node:fs';
import { join } from 'node:path';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import {
  describeFileType,
  executableEditRefusal,
  isEditableExtension,
} from '@corvane/bridge/edit-in-place/fileTypes.ts';
import type {
  EditConflictChoice,
  EditReply,
  EditStopMode,
  StopEditReply,
} from '@corvane/bridge/edit-in-place/requests.ts';
import { editInPlaceTempRoot } from '../../disk/editInPlaceTempRoot.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { findObject } from '../../s3/findObject.ts';
import type { MovedObject } from '../../s3/places/movedObject.ts';
import { EditedObject, fileIsGone, foreignSignIn, sessionOf } from './editedObject.ts';
import { findOtherWork, isInUse, removeEditFolder } from './editFolder.ts';
import { type EditRecord, EditRecords } from './editRecords.ts';
import type { EditServices } from './editServices.ts';
import { isSameLook, lookOf } from './fileWatch.ts';
import { followMove } from './followMove.ts';
import { sanitizeEditFileName } from './localNames.ts';
import { openObject } from './openObject.ts';
import { resolveConflict } from './resolveConflict.ts';
import { saveEdit } from './saveEdit.ts';
import { endWork } from './stopEdit.ts';

const restarted = 'Paused after the app restarted. Resume to watch the file and upload saves again.';
const unknown = () => refuse('Edit session not found.', 'NOT_FOUND');

/** The objects that are open in the user's own programs. Each save of such a program goes back to the bucket. */
export class EditSessions {
  readonly #services: EditServices;
  readonly #records: EditRecords;
  readonly #root: string;
  readonly #edits = new Map<string, EditedObject>();
  /** Only their folders are left. */
  readonly #ended: EditRecord[] = [];

  /** Takes over the sessions of the last run. They rest until the user goes on with them. */
  constructor(services: EditServices) {
    this.#services = services;
    this.#records = new EditRecords(services.shell);
    this.#root = editInPlaceTempRoot(services.shell.userDataFolder);
    for (const record of this.#records.list()) {
      // What has never been shown to a program holds no work of anybody.
      if (record.endedAt || record.status === 'downloading') this.#ended.push(record);
      else this.#add(asPaused(record));
    }
  }

  /** In the order in which they were opened. */
  list(): EditSession[] {
    return [...this.#edits.values()].map(({ record }) => sessionOf(record));
  }

  /** Opens an object in the program that the system has for it, and watches over that copy from then on. */
  async start({ bucket, key }: { bucket: string; key: string }): Promise<EditReply> {
    const { identity, clients } = this.#services;
    const owner = identity.currentOwner();
    if (!owner) return refuse('Sign in before editing objects in place.', 'NOT_SIGNED_IN');
    const fileName = sanitizeEditFileName(key);
    const refusal = executableEditRefusal(key) ?? executableEditRefusal(fileName);
    if (refusal) return refuse(refusal, 'UNSUPPORTED_TYPE');
    const known = this.#find(bucket, key, owner.endpoint);
    const reply = known && (await this.#showAgain(known));
    if (reply) return reply;

    const id = randomUUID();
    const now = new Date().toISOString();
    const edit = this.#add({
      ...{ id, bucket, key, region: clients.regionOf(bucket), fileName },
      ...{ identity: owner.identity, endpoint: owner.endpoint, profile: owner.profileName },
      localPath: join(this.#root, id, fileName),
      ...{ etag: '', size: 0, status: 'downloading', downloadedBytes: 0 },
      ...{ pendingChange: false, uploadCount: 0, createdAt: now, updatedAt: now },
    });
    edit.note({}, 'downloading');
    try {
      await edit.enqueue(() => openObject(edit));
      // A stop can come after the last byte.
      edit.signal.throwIfAborted();
    } catch (error) {
      const reply = edit.signal.aborted
        ? refuse(`Stopped before ${fileName} finished downloading.`, 'STOPPED')
        : failureOf(error, "Couldn't start the edit session.");
      await this.#remove(edit);
      return reply;
    }
    if (!edit.owner) {
      edit.pause();
      return edit.refuse('PAUSED', foreignSignIn(edit.record));
    }
    edit.note({ status: 'watching' }, 'changed');
    void edit.enqueue(() => edit.learnContent());
    return await this.#show(edit, edit.record.notes);
  }

  /** Goes on with a session that rests, or has failed. What is not in the bucket yet is sent. */
  async resume(id: string): Promise<EditReply> {
    const edit = this.#edits.get(id);
    return edit ? await edit.enqueue(() => this.#resume(edit)) : unknown();
  }

  async resolveConflict(id: string, choice: EditConflictChoice): Promise<EditReply> {
    const edit = this.#edits.get(id);
    if (!edit) return unknown();
    // Who clicks twice has not seen what comes up in between.
    const { conflict, localPath } = edit.record;
    const seen = { conflict, local: lstatSync(localPath, { throwIfNoEntry: false }) };
    return await edit.enqueue(() => resolveConflict(edit, choice, seen));
  }

  /** Ends a session and deletes its local file. Without a mode only when nothing is lost by that. */
  async stop(id: string, mode?: EditStopMode): Promise<StopEditReply> {
    const edit = this.#edits.get(id);
    if (!edit) return unknown();
    const uploads = edit.record.uploadCount;
    const refusal = await endWork(edit, mode);
    if (refusal) return refusal;
    const hasReachedS3 = mode === 'discard' && edit.record.uploadCount > uploads;
    const news = hasReachedS3
      ? `Your save had already reached S3 (${edit.address}) before its upload could be cancelled, so S3 keeps that version. Only the local copy was discarded.`
      : '';
    const leftoverPath = await this.#remove(edit, news, mode === 'discard');
    return {
      success: true,
      ...(leftoverPath && { leftoverPath }),
      ...(hasReachedS3 && { uploadedBeforeStop: true }),
    };
  }

  /** Lets a session know that its object is somewhere else now, and sends there what it has not sent yet. */
  follow(move: MovedObject): void {
    const { bucketName, key } = move.from;
    const edit = this.#find(bucketName, key, move.endpoint);
    void edit?.enqueue(async () => {
      followMove(edit, move);
      await takeSave(edit);
    });
  }

  /** Lets the sessions of other sign-ins rest. */
  pauseForeign(): void {
    for (const edit of this.#edits.values()) {
      if (edit.record.status !== 'downloading' && !edit.owner) edit.pause();
    }
  }

  /** For a logout. What is sent now is sent again later. */
  pauseAll(): void {
    for (const edit of this.#edits.values()) {
      if (edit.record.status === 'downloading') edit.end();
      else edit.pause();
    }
  }

  /** For a sign-in: finds what was saved while nobody watched, and throws away what nobody goes on with. */
  async restore(): Promise<void> {
    await Promise.all([...this.#edits.values()].map((edit) => this.#lookAfter(edit)));
    await this.#services.transfers.uploads.discardEdits((id) => !this.#edits.has(id));
  }

  /** The files that hold something which is not in the bucket. */
  unsyncedSessionNames(): string[] {
    return [...this.#edits.values()].filter(isUnsynced).map(({ record }) => record.fileName);
  }

  /** For the end of the program. Local files stay that hold something new, or are still open in a program. */
  async close(): Promise<void> {
    for (const edit of this.#edits.values()) edit.unwatch();
    await Promise.all(
      [...this.#edits.values()].map(async (edit) => {
        const { status, localPath } = edit.record;
        if (status === 'downloading') edit.end();
        else if (edit.isPending || (await isInUse(localPath)) || (await findOtherWork(localPath))) return;
        else if (!(await edit.takeAway())) return edit.note({ pendingChange: true }, 'changed');
        await this.#remove(edit);
      }),
    );
  }

  /** Deletes the folders of ended sessions that could not be deleted before. A session goes on whose file was saved since. */
  async sweep(): Promise<void> {
    for (const { endedAt: _, ...record } of this.#ended.splice(0)) {
      const { id, localPath } = record;
      const edit = this.#create(asPaused(record));
      if (await edit.hasChanged()) {
        this.#edits.set(id, edit);
        edit.note({ pendingChange: true }, 'changed');
      } else if (!(await isInUse(localPath)) && !(await removeEditFolder(localPath)))
        this.#records.remove(id);
    }
  }

  #add(record: EditRecord): EditedObject {
    const edit = this.#create(record);
    this.#edits.set(record.id, edit);
    return edit;
  }

  #create(record: EditRecord): EditedObject {
    return new EditedObject(this.#services, this.#records, record, takeSave);
  }

  #find(bucket: string, key: string, endpoint: string): EditedObject | undefined {
    return [...this.#edits.values()].find(
      ({ record }) => record.key === key && record.bucket === bucket && record.endpoint === endpoint,
    );
  }

  /** Answers the path of what stays of its local files, if anything. */
  async #remove(edit: EditedObject, news = '', isGivenUp = false): Promise<string | undefined> {
    const { record } = edit;
    if (!this.#edits.delete(record.id)) return undefined;
    edit.end();
    const left = await removeEditFolder(record.localPath, isGivenUp);
    const synced = left && (await lookOf(record.localPath));
    if (left) this.#records.save({ ...record, ...(synced && { synced }), endedAt: Date.now() });
    else this.#records.remove(record.id);
    edit.tell('stopped', [news, left && noteOn(left, record)].filter(Boolean).join(' '));
    void this.#services.transfers.uploads.discardEdits((id) => id === record.id).catch(() => {});
    return left;
  }

  /** Answers nothing when the object has to be opened anew. */
  async #showAgain(edit: EditedObject): Promise<EditReply | undefined> {
    const { status, fileName } = edit.record;
    if (status === 'downloading') {
      const text = `${fileName} is already being opened. Its download progress is shown in the Transfers panel.`;
      return edit.refuse('ALREADY_OPENING', text);
    }
    if (await edit.isGone()) {
      await this.#remove(edit);
      return undefined;
    }
    if (!edit.owner) {
      const text =
        'This object is already open in an edit session from another sign-in. Stop that session first.';
      return edit.refuse('OTHER_IDENTITY', text);
    }
    if (status === 'paused') {
      const reply = await this.resume(edit.record.id);
      if (!reply.success) return reply;
    }
    return await this.#show(edit, [await this.#newerVersionOf(edit)]);
  }

  /** The local file stays as it is: a program may show it, and would save its old text over a newer one. */
  async #newerVersionOf({ record }: EditedObject): Promise<string | undefined> {
    if (record.status !== 'watching' || record.pendingChange) return undefined;
    const { clients } = this.#services;
    try {
      const found = await findObject(clients.getClient(), record.bucket, record.key);
      if (found && isSameETag(found.ETag, record.etag)) return undefined;
      const change = found ? 'has changed on S3' : 'was deleted on S3';
      return `${record.fileName} ${change} since you opened it. Your local copy was left as it is; when you save it, you choose what to do. To edit the object as it is now, stop this session first.`;
    } catch (error) {
      console.warn(`[editInPlace] ${record.key} could not be compared with its copy:`, messageOf(error));
      return undefined;
    }
  }

  /** Opens the local file in its program. */
  async #show(edit: EditedObject, notes: readonly (string | undefined)[] = []): Promise<EditReply> {
    const { localPath } = edit.record;
    if (edit.record.status !== 'paused') edit.watch();
    const problem = await this.#openPath(localPath);
    edit.tell('started', [problem, ...notes].filter(Boolean).join(' '));
    return { success: true, session: sessionOf(edit.record) };
  }

  async #openPath(path: string): Promise<string | undefined> {
    if (!isEditableExtension(path)) {
      return `${describeFileType(path)} are not opened automatically because they could run code. The file is at ${path}.`;
    }
    try {
      await this.#services.shell.system.openPath(path);
      return undefined;
    } catch (error) {
      return `Opened for editing, but the system could not launch an app: ${messageOf(error)} The file is at ${path}.`;
    }
  }

  async #resume(edit: EditedObject): Promise<EditReply> {
    if (!edit.owner) {
      const code = this.#services.identity.currentOwner() ? 'IDENTITY_MISMATCH' : 'NOT_SIGNED_IN';
      return edit.refuse(code, foreignSignIn(edit.record));
    }
    if (!(await edit.isThere())) {
      edit.fail(fileIsGone);
      return edit.refuse('FILE_MISSING', fileIsGone);
    }
    const rest = { pausedReason: undefined, pausedBy: undefined, lastError: undefined };
    if (edit.record.conflict) edit.note({ ...rest, status: 'conflict' }, 'conflict');
    else edit.note({ ...rest, status: 'watching' }, 'resumed');
    // A new watch notices what was saved before.
    edit.unwatch();
    edit.watch();
    return { success: true, session: sessionOf(edit.record) };
  }

  async #lookAfter(edit: EditedObject): Promise<void> {
    if (edit.record.status !== 'paused') return;
    if (await edit.isGone()) {
      const { fileName } = edit.record;
      const text = `The temporary copy of ${fileName} no longer exists, so its edit session was closed.`;
      await this.#remove(edit, text);
    } else if (!edit.isPending && (await edit.hasChanged())) edit.note({ pendingChange: true }, 'changed');
  }
}

/** Sends a file that was saved, unless the user has to decide something first. */
async function takeSave(edit: EditedObject): Promise<void> {
  if (!edit.isWatched || !(edit.record.pendingChange || (await edit.hasChanged()))) return;
  edit.note({ pendingChange: true }, 'changed');
  if (edit.record.status === 'conflict' || edit.record.status === 'paused') return;
  await saveEdit(edit);
}

function noteOn(left: string, { localPath }: EditRecord): string {
  return left === localPath
    ? `The temp file could not be deleted: ${localPath}`
    : `Another file was saved beside the local copy, and stays there: ${left}`;
}

function isUnsynced({ isPending, record }: EditedObject): boolean {
  if (record.status === 'downloading') return false;
  const now = lstatSync(record.localPath, { throwIfNoEntry: false });
  return isPending || (now !== undefined && !isSameLook(now, record.synced));
}

/** How a session stands when the program starts again. */
function asPaused({ downloadedBytes: _, waiting: __, lastError: ___, ...record }: EditRecord): EditRecord {
  const pendingChange = record.pendingChange || record.status === 'uploading';
  if (record.status === 'paused') return { ...record, pendingChange };
  return { ...record, pendingChange, status: 'paused', pausedReason: restarted, pausedBy: 'restart' };
}
