import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import { s3Uri, type TransferAction, type TransferGroup, type TransferRow } from './transferRow.ts';

/** A transfer of the journal with what the upload list alone knows. */
export interface TransferNews extends TransferJournalEntry {
  /** What an upload from the web is at, in words. */
  step?: string | undefined;
  /** The account for which an upload waits, to go on by itself. */
  waitsFor?: string | undefined;
}

/** The uploads and downloads of single objects; of several tries of one transfer, the last. */
export function journalTransferRows(entries: readonly TransferNews[]): TransferRow[] {
  const latest = new Map<string, TransferNews>();
  for (const entry of entries) {
    const transfer = transferOf(entry);
    const known = latest.get(transfer);
    if (!known || entry.updatedAt > known.updatedAt) latest.set(transfer, entry);
  }
  return [...latest.values()].map(rowOf);
}

/** Names a transfer: all tries of it have the same name. */
export function transferOf({
  direction,
  endpoint = 'aws',
  bucket,
  key,
  localPath = '',
}: TransferJournalEntry) {
  // An upload from the web is still the same when its link was given again.
  const source = isWebAddress(localPath) ? 'web' : localPath;
  return [direction, endpoint, bucket, key, source].join('\0');
}

function rowOf(entry: TransferNews): TransferRow {
  const { id, direction, status, bucket, key, localPath, transferredBytes, totalBytes, updatedAt } = entry;
  const { identity, endpoint, profileName } = entry;
  const isEdit = entry.origin === 'edit-in-place';
  return {
    id: `journal:${id}`,
    sourceId: id,
    kind: direction,
    title: `${direction === 'upload' ? 'Upload to' : 'Download'} ${s3Uri(bucket, key)}`,
    detail: localPath,
    status,
    statusLabel: entry.waitsFor ? 'Waiting' : status === 'active' ? runningLabels[direction] : labels[status],
    group: groupOf(entry),
    transferredBytes,
    totalBytes: totalBytes || undefined,
    error: status === 'completed' ? undefined : entry.error,
    note: isEdit ? editNote(entry) : noteOf(entry),
    updatedAt,
    actions: isEdit ? editActions(entry) : actionsOf(entry),
    bucket,
    key,
    localPath,
    owner: { identity, endpoint, profileName },
    editSessionId: isEdit ? entry.editSessionId : undefined,
  };
}

const runningLabels = { upload: 'Uploading', download: 'Downloading' };
const labels = {
  queued: 'Queued',
  completed: 'Completed',
  failed: 'Failed',
  canceled: 'Canceled',
  interrupted: 'Interrupted',
};
const groups: Record<TransferJournalEntry['status'], TransferGroup> = {
  queued: 'active',
  active: 'active',
  completed: 'done',
  failed: 'attention',
  canceled: 'done',
  interrupted: 'paused',
};

export function groupOf({ status, resumable }: TransferJournalEntry): TransferGroup {
  return status === 'canceled' && resumable ? 'paused' : groups[status];
}

const isRunning = ({ status }: TransferJournalEntry) => groups[status] === 'active';

function actionsOf(entry: TransferNews): TransferAction[] {
  if (isRunning(entry)) return ['cancel'];
  if (entry.waitsFor) return ['discard'];
  if (entry.status === 'completed' || !entry.localPath) return [];
  // What has been sent of an upload costs money until it is thrown away, and what has come of its source takes space.
  const isKept = entry.resumable || (entry.status === 'failed' && isWebAddress(entry.localPath));
  return entry.direction === 'upload' && isKept ? ['retry', 'discard'] : ['retry'];
}

/** Only its session can save an edited object again, as it must not replace what others have written. */
function editActions(entry: TransferJournalEntry): TransferAction[] {
  if (entry.direction === 'download' || entry.status === 'completed') return [];
  if (isRunning(entry)) return ['cancel'];
  if (!entry.editSessionId) return [];
  return [entry.preconditionFailed ? 'resolve-conflict' : 'edit-retry'];
}

function noteOf({ status, checksumVerified, resumable, step, waitsFor }: TransferNews): string | undefined {
  if (waitsFor) return `Waits until you are back in ${waitsFor}`;
  if (status === 'completed') return checksumVerified ? 'Checksum verified' : undefined;
  if (status === 'active' && step) return step;
  return resumable ? 'Resumable' : undefined;
}

function editNote({ direction, preconditionFailed }: TransferJournalEntry): string {
  if (direction === 'download') return 'For editing in place';
  return preconditionFailed
    ? 'Edit in place: the object changed on S3; nothing was overwritten.'
    : 'Edit in place save';
}
