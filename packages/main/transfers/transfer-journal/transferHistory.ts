import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { shownAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import { isSameOwner } from '../../connections/index.ts';
import { isRecord } from '../../requests/isRecord.ts';

export const MAX_TRANSFER_HISTORY = 500;

/** What a transfer tells of itself. Fields that it does not mention stay as they were; undefined ones go. */
export type TransferRecord = Omit<
  TransferJournalEntry,
  'createdAt' | 'updatedAt' | 'transferredBytes' | 'totalBytes'
> &
  Partial<Pick<TransferJournalEntry, 'createdAt' | 'updatedAt' | 'transferredBytes' | 'totalBytes'>>;

const statuses = ['queued', 'active', 'completed', 'failed', 'canceled', 'interrupted'];
const texts = ['id', 'bucket', 'key', 'createdAt', 'updatedAt'];
const counts = ['transferredBytes', 'totalBytes'];

/** The stored rows that can be worked with, the newest first. */
export function validHistory(stored: readonly unknown[]): TransferJournalEntry[] {
  return newestFirst(stored.filter(isTransfer).reverse());
}

/** Rows of the same time keep their order. */
export function newestFirst(history: readonly TransferJournalEntry[]): TransferJournalEntry[] {
  return history.toSorted((a, b) => (a.updatedAt === b.updatedAt ? 0 : a.updatedAt < b.updatedAt ? 1 : -1));
}

function isTransfer(row: unknown): row is TransferJournalEntry {
  return (
    isRecord(row) &&
    texts.every((field) => typeof row[field] === 'string') &&
    counts.every((field) => Number.isFinite(row[field]) && Number(row[field]) >= 0) &&
    statuses.includes(String(row.status)) &&
    ['upload', 'download'].includes(String(row.direction))
  );
}

/** The row that comes of a stored one, if any, and what its transfer tells now. */
export function mergeTransfer(
  stored: TransferJournalEntry | undefined,
  record: TransferRecord,
): TransferJournalEntry {
  const updatedAt = record.updatedAt ?? new Date().toISOString();
  return withShownAddress({
    ...stored,
    ...record,
    transferredBytes: byteCount(record.transferredBytes),
    totalBytes: byteCount(record.totalBytes),
    createdAt: record.createdAt ?? stored?.createdAt ?? updatedAt,
    updatedAt,
  });
}

/** A row as it may be stored: the whole address of an upload from the web may be the key to the file. */
export function withShownAddress(row: TransferJournalEntry): TransferJournalEntry {
  const { localPath } = row;
  return typeof localPath === 'string' ? { ...row, localPath: shownAddress(localPath) } : row;
}

const byteCount = (count: number | undefined) =>
  count !== undefined && Number.isFinite(count) ? Math.max(0, count) : 0;

/** The history with one more row, the newest first. */
export function withTransfer(
  history: readonly TransferJournalEntry[],
  row: TransferJournalEntry,
): TransferJournalEntry[] {
  return newestFirst([row, ...history.filter(({ id }) => id !== row.id)]).slice(0, MAX_TRANSFER_HISTORY);
}

/** A local file on its way to its place. */
interface FileTransfer {
  bucketName: string;
  s3Key: string;
  filePath: string;
}

/** Whether a row of the history tells of the owner's upload of this file. */
export function isOfFile(row: TransferJournalEntry, upload: FileTransfer, owner: Owner): boolean {
  return (
    row.direction === 'upload' &&
    row.key === upload.s3Key &&
    row.bucket === upload.bucketName &&
    row.localPath === upload.filePath &&
    isSameOwner(row, owner)
  );
}

/** What an unfinished transfer of an earlier run is now. `resumable` has the buckets and keys of uploads that can go on. */
export function interrupted(
  row: TransferJournalEntry,
  resumable: ReadonlySet<string>,
): Pick<TransferJournalEntry, 'resumable' | 'error'> {
  if (row.origin === 'edit-in-place') {
    const error =
      row.direction === 'upload'
        ? 'Interrupted; the edit session kept your save. Resume the session to upload it.'
        : 'Interrupted while opening the object for editing.';
    return { resumable: false, error };
  }
  return row.direction === 'upload' && resumable.has(`${row.bucket}:${row.key}`)
    ? { resumable: true, error: 'Interrupted; upload can resume' }
    : { resumable: false, error: 'Interrupted before completion' };
}
