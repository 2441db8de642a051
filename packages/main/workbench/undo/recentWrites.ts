import { AsyncLocalStorage } from 'node:async_hooks';
import { randomUUID } from 'node:crypto';
import type { S3Client } from '@aws-sdk/client-s3';
import type { Owner, RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import { mostUndone, undoMinutes } from '@corvane/bridge/workbench/undo.ts';
import type { Shell } from '@corvane/shell';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import type { ObjectWrite, WriteListener } from '../../connections/index.ts';
import { findVersionsMade } from './findVersionsMade.ts';

/** An object as a change has left it. It is stored: fields keep their names. */
export interface RecentWrite {
  id: string;
  /** What it was done with. */
  change: string;
  at: number;
  operation: string;
  owner: RecordedOwner;
  bucketName: string;
  key: string;
  /** The version that is the newest for as long as nobody changes the object again. */
  versionId: string;
  /** The version that the change has made, where another with the same content has come on top of it since. */
  madeAs?: string;
  isDeletion: boolean;
}

interface Change {
  id: string;
  operation: string;
}

const longest = undoMinutes * 60_000;
const kept = 20_000;
/** Uploads that end so shortly one after the other count as one change. */
const pause = 3000;

/** The requests whose changes of single objects can be taken back. Whole folders that move are too much for that. */
const undoable = new Set([
  'deleteObjects',
  'deleteFolder',
  'renameObject',
  'copyObject',
  'tier4:saveObjectTextContent',
  'tier4:crossBucketCopy',
]);

/** Which versions were made in the last half hour, so that they can be taken back. */
export class RecentWrites implements WriteListener {
  readonly #shell: Pick<Shell, 'records'>;
  #records: RecordFile<RecentWrite> | undefined;
  readonly #currentOwner: () => Owner | undefined;
  readonly #current = new AsyncLocalStorage<Change>();
  /** Buckets without versions, each with the time of its last change. */
  readonly #withoutVersions = new Map<string, number>();
  #lastUploads: (Change & { bucketName: string; at: number; keys: Set<string> }) | undefined;

  constructor(shell: Pick<Shell, 'records'>, currentOwner: () => Owner | undefined) {
    this.#shell = shell;
    this.#currentOwner = currentOwner;
  }

  /** Answers a request, and keeps what it changes if that can be taken back. */
  during<Reply>(operation: string, answer: () => Reply): Reply {
    return undoable.has(operation) ? this.#current.run({ id: randomUUID(), operation }, answer) : answer();
  }

  isListening(): boolean {
    return this.#current.getStore() !== undefined;
  }

  onWritten(client: S3Client, writes: ObjectWrite[]): void {
    const change = this.#current.getStore();
    const owner = this.#currentOwner();
    if (change && owner) this.#keep(change, owner, writes, client);
  }

  /** Uploads run in a thread of their own, long after they were asked for. */
  onUploaded(write: Omit<ObjectWrite, 'isDeletion'>, owner: Owner): void {
    const at = Date.now();
    const { bucketName, key } = write;
    let uploads = this.#lastUploads;
    // What is uploaded twice can be taken back twice.
    if (uploads?.bucketName !== bucketName || at - uploads.at > pause || uploads.keys.has(key))
      uploads = { id: randomUUID(), operation: 'uploadFiles', bucketName, at, keys: new Set() };
    uploads.at = at;
    uploads.keys.add(key);
    this.#lastUploads = uploads;
    this.#keep(uploads, owner, [{ ...write, isDeletion: false }]);
  }

  /** Those that can still be taken back, the oldest first. */
  list(): RecentWrite[] {
    const records = this.#getRecords();
    const since = Date.now() - longest;
    records.remove(records.list().flatMap(({ id, at }) => (at < since ? id : [])));
    return records.list();
  }

  listWithoutVersions(): string[] {
    const since = Date.now() - longest;
    return [...this.#withoutVersions].flatMap(([bucketName, at]) => (at < since ? [] : bucketName));
  }

  save(writes: readonly RecentWrite[]): void {
    this.#getRecords().save(writes);
  }

  forget(ids: Iterable<string>): void {
    this.#getRecords().remove(ids);
  }

  #getRecords(): RecordFile<RecentWrite> {
    this.#records ??= this.#shell.records<RecentWrite>('recent-writes');
    return this.#records;
  }

  #keep({ id, operation }: Change, owner: Owner, writes: ObjectWrite[], client?: S3Client): void {
    const [write] = writes;
    if (!write) return;
    const at = Date.now();
    const save = (named: readonly (ObjectWrite & { versionId: string })[]) =>
      this.#save(named.map((each) => ({ id: randomUUID(), change: id, at, operation, owner, ...each })));
    const hasVersion = (each: ObjectWrite): each is ObjectWrite & { versionId: string } =>
      !!each.versionId && each.versionId !== 'null';
    save(writes.filter(hasVersion));
    const unnamed = writes.filter((each) => !hasVersion(each));
    if (!unnamed.length) return;
    if (!client?.config.isCustomEndpoint) {
      this.#withoutVersions.set(write.bucketName, at);
      return;
    }
    // Some servers keep versions and do not name them.
    void findVersionsMade(client, unnamed.slice(0, mostUndone)).then(save, (error) =>
      console.warn('[Undo] The versions that were made are not known:', error),
    );
  }

  /** Whoever made the change does not fail when this cannot be written. */
  #save(writes: readonly RecentWrite[]): void {
    try {
      const records = this.#getRecords();
      records.save(writes);
      records.remove(records.ids().take(Math.max(0, records.size - kept)));
    } catch (error) {
      console.error('[Undo] What was changed could not be written down:', error);
    }
  }
}
