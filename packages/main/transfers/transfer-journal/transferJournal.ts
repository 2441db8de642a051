import { resolve } from 'node:path';
import { isRestoring } from '@corvane/bridge/transfers/isRestoring.ts';
import type { RestoreQueueEntry, TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import type { Shell } from '@corvane/shell';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import { openMovedRecords } from '../../disk/movedRecords.ts';
import { StoreFile } from '../../disk/storeFile.ts';
import { normalizeBandwidthLimit, smallerLimit } from './bandwidthLimit.ts';
import {
  interrupted,
  MAX_TRANSFER_HISTORY,
  mergeTransfer,
  newestFirst,
  type TransferRecord,
  validHistory,
  withTransfer,
} from './transferHistory.ts';
import { isFromWeb, readShortened } from './urlTransfers.ts';

interface Values extends Record<string, unknown> {
  bandwidthLimitBps: number;
  /** Where earlier versions kept the restores and the history. */
  restoreQueue: RestoreQueueEntry[];
  transferJournal: TransferJournalEntry[];
}

/** What has come of the request to restore an object. "settled" says that there is nothing left to do. */
export interface RestoreNews extends Omit<RestoreQueueEntry, 'id' | 'updatedAt' | 'status'> {
  status: RestoreQueueEntry['status'] | 'settled';
}

const progressInterval = 1000;

/**
 * The history of transfers, the limit on their speed and the queue of archive restores. Nothing else writes to their
 * files. No transfer and no restore fails because its row cannot be written.
 */
export class TransferJournal {
  readonly #file: StoreFile<Values>;
  readonly #getRecords: () => RecordFile<TransferJournalEntry>;
  readonly #getRestores: () => RecordFile<RestoreQueueEntry>;
  #history: readonly TransferJournalEntry[] | undefined;
  /** The transfers that this run of the program has under way, by their ids, and when their progress was last taken. */
  readonly #underWay = new Map<string, number>();

  constructor(shell: Pick<Shell, 'settings' | 'records'>) {
    this.#file = new StoreFile(shell, 'transfer-settings', {});
    this.#getRecords = openMovedRecords(shell, 'transfer-journal', {
      getStore: () => this.#file.replaceable,
      key: 'transferJournal',
    });
    this.#getRestores = openMovedRecords(shell, 'restore-queue', {
      getStore: () => this.#file.replaceable,
      key: 'restoreQueue',
    });
  }

  /** The newest first. */
  listTransfers(): readonly TransferJournalEntry[] {
    if (this.#history) return this.#history;
    try {
      this.#history = validHistory(readShortened(this.#getRecords()));
      return this.#history;
    } catch (error) {
      console.error('[transferJournal] Could not read transfer history', error);
      return [];
    }
  }

  /** Adds a transfer, or tells something new of one. */
  recordTransfer(record: TransferRecord): TransferJournalEntry {
    const history = this.listTransfers();
    const row = mergeTransfer(
      history.find(({ id }) => id === record.id),
      record,
    );
    if (isFinished(row.status)) this.#underWay.delete(row.id);
    else this.#underWay.set(row.id, this.#underWay.get(row.id) ?? 0);
    this.#tryToWrite(withTransfer(history, row), 'Could not persist transfer history');
    return row;
  }

  /** Tells something new of a transfer, unless it is unknown. */
  updateTransfer(id: string, changes: Partial<TransferJournalEntry>): TransferJournalEntry | undefined {
    const stored = this.listTransfers().find((row) => row.id === id);
    return stored && this.recordTransfer({ ...stored, ...changes, id, updatedAt: new Date().toISOString() });
  }

  /** Takes the progress of a running transfer, at this endpoint if one is given, once a second, and its end always. */
  updateActiveTransferProgress(
    direction: TransferJournalEntry['direction'],
    bucket: string,
    key: string,
    transferredBytes: number,
    totalBytes: number,
    endpoint?: string,
  ): void {
    const row = this.listTransfers().find(
      (transfer) =>
        transfer.status === 'active' &&
        transfer.key === key &&
        transfer.bucket === bucket &&
        transfer.direction === direction &&
        (endpoint ?? transfer.endpoint) === transfer.endpoint,
    );
    if (!row) return;
    const now = Date.now();
    const isAtEnd = transferredBytes >= totalBytes;
    if (!isAtEnd && now - (this.#underWay.get(row.id) ?? 0) < progressInterval) return;
    this.#underWay.set(row.id, isAtEnd && totalBytes > 0 ? 0 : now);
    this.updateTransfer(row.id, { transferredBytes, totalBytes });
  }

  /**
   * Marks what an earlier run has left unfinished. `resumable` has the bucket and key, joined by ":", of each upload that
   * can go on. Answers how many rows were changed.
   */
  reconcileInterruptedTransfers(resumable: ReadonlySet<string>): number {
    const updatedAt = new Date().toISOString();
    return this.#change(
      ({ id, status }) => !isFinished(status) && !this.#underWay.has(id),
      (row) => ({ ...row, status: 'interrupted', ...interrupted(row, resumable), updatedAt }),
      'Could not reconcile interrupted transfers',
    );
  }

  /**
   * The chosen uploads were interrupted or paused, and will not go on: for this reason, or as they are complete. One from
   * the web could go on also after a failure.
   */
  endInterruptedUploads(isChosen: (row: TransferJournalEntry) => boolean, error?: string): void {
    const status = error === undefined ? 'completed' : 'canceled';
    this.#change(
      (row) =>
        (row.resumable === true || (row.status === 'failed' && isFromWeb(row))) &&
        row.direction === 'upload' &&
        isFinished(row.status) &&
        isChosen(row),
      (row) => ({ ...row, status, resumable: false, error }),
      'Could not end interrupted uploads',
    );
  }

  /**
   * The chosen transfers cannot go on any more. They keep their time: an old failure that is corrected is no newer than a
   * later attempt.
   */
  disableRecoveryWhere(isChosen: (row: TransferJournalEntry) => boolean): void {
    this.#change(
      (row) => row.resumable === true && isChosen(row),
      (row) => ({ ...row, resumable: false }),
      'Could not correct transfer recovery metadata',
    );
  }

  /**
   * Whether the user has chosen this path for a download of this object. Rows of earlier versions do not tell; there
   * `isLegacyPathAllowed` decides.
   */
  isRecordedDownloadDestination(
    bucket: string,
    key: string,
    localPath: string,
    isLegacyPathAllowed: (path: string) => boolean = () => false,
  ): boolean {
    if (!localPath) return false;
    const path = resolve(localPath);
    return this.listTransfers().some(
      (row) =>
        row.direction === 'download' &&
        row.bucket === bucket &&
        row.key === key &&
        typeof row.localPath === 'string' &&
        resolve(row.localPath) === path &&
        (row.saveDialogDestination ?? (!row.origin && isLegacyPathAllowed(row.localPath))) === true,
    );
  }

  /** Forgets the transfers that have ended and cannot go on, and the restores that are over. Answers how many. */
  clearFinishedTransferHistory(): number {
    const history = this.listTransfers();
    const kept = history.filter(({ status, resumable }) => !isFinished(status) || resumable);
    this.#write(kept);
    const restores = this.listRestores().filter((restore) => !isRestoring(restore));
    if (restores.length > 0) this.#getRestores().remove(restores.map(({ id }) => id));
    return history.length - kept.length + restores.length;
  }

  /** In bytes per second; 0 is no limit. */
  getGlobalBandwidthLimit(): number {
    return normalizeBandwidthLimit(this.#file.replaceable.get('bandwidthLimitBps'));
  }

  /** Answers the limit as it is stored. Transfers that run keep theirs. */
  setGlobalBandwidthLimit(value: unknown): number {
    const limit = normalizeBandwidthLimit(value);
    this.#file.replaceable.set('bandwidthLimitBps', limit);
    return limit;
  }

  /** The limit for a transfer that may have one of its own. */
  effectiveBandwidthLimit(localLimit?: number): number {
    return smallerLimit(this.getGlobalBandwidthLimit(), localLimit);
  }

  /** The newest first. */
  listRestores(): RestoreQueueEntry[] {
    try {
      return this.#getRestores().list().reverse();
    } catch (error) {
      console.error('[transferJournal] Could not read the restores', error);
      return [];
    }
  }

  /** Notes what has come of the request to restore an object, in place of what was noted before. */
  recordRestoreQueue({ status, ...restore }: RestoreNews): void {
    const id = `${restore.region ?? ''}:${restore.bucket}:${restore.key}`;
    try {
      const restores = this.#getRestores();
      const before = restores.get(id);
      // S3 is still at what it was asked for earlier.
      if (status === 'failed' && before && isRestoring(before)) return;
      if (status === 'settled' && before?.status !== 'failed') return;
      // A record keeps its place, but this one is now the newest.
      if (before) restores.remove([id]);
      if (status === 'settled') return;
      restores.save([{ ...restore, status, id, updatedAt: new Date().toISOString() }]);
      restores.remove(restores.ids().take(Math.max(0, restores.size - MAX_TRANSFER_HISTORY)));
    } catch (error) {
      console.error('[transferJournal] Could not persist a restore', error);
    }
  }

  /** Answers how many rows were changed; none when that could not be written. */
  #change(
    isChosen: (row: TransferJournalEntry) => boolean,
    change: (row: TransferJournalEntry) => TransferJournalEntry,
    complaint: string,
  ): number {
    const history = this.listTransfers();
    const count = history.filter(isChosen).length;
    if (count === 0) return 0;
    const changed = newestFirst(history.map((row) => (isChosen(row) ? change(row) : row)));
    return this.#tryToWrite(changed, complaint) ? count : 0;
  }

  #tryToWrite(history: readonly TransferJournalEntry[], complaint: string): boolean {
    try {
      this.#write(history);
      return true;
    } catch (error) {
      console.error(`[transferJournal] ${complaint}`, error);
      return false;
    }
  }

  /** Writes down what is new in this history, and what is gone. */
  #write(history: readonly TransferJournalEntry[]): void {
    if (!this.#history) throw new Error('The history has not been read.');
    const before = new Set(this.#history);
    const ids = new Set<unknown>(history.map(({ id }) => id));
    const records = this.#getRecords();
    records.save(history.filter((row) => !before.has(row)));
    records.remove(records.ids().filter((id) => !ids.has(id)));
    this.#history = history;
  }
}

const isFinished = (status: TransferJournalEntry['status']) => status !== 'active' && status !== 'queued';
