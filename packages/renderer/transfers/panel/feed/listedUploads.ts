import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import type { TransfersSummary } from '../../transfersPanelStore.ts';
import { uploadRows } from '../../upload-list/uploadListStore.ts';
import type { UploadRow, UploadStatus } from '../../upload-list/uploadRow.ts';
import { groupOf, type TransferNews, transferOf } from '../rows/journalTransferRows.ts';

/** How many uploads there are of which no row tells. */
export interface OtherUploads extends TransfersSummary {
  /** Among those that are done. */
  canceled: number;
}

/** What the upload list knows at one moment. */
export interface ListedUploads {
  /** The newest uploads, as the journal would tell of them. */
  entries: readonly TransferNews[];
  others: OtherUploads;
}

/** As many as the main process tells of its journal. */
const mostEntries = 100;

const statuses: Record<UploadStatus, TransferJournalEntry['status'] | undefined> = {
  pending: 'queued',
  uploading: 'active',
  completed: 'completed',
  error: 'failed',
  canceled: 'canceled',
  paused: 'interrupted',
  // Nothing was transferred.
  skipped: undefined,
};

/**
 * Reads the upload list: the newest uploads, and those that the journal has as well, which are not to count twice. Nothing
 * while the list's view is about to change, as its rows and its counts agree only then.
 */
export function readUploadList(journal: readonly TransferJournalEntry[]): ListedUploads | undefined {
  if (uploadRows.isViewAwaited) return undefined;
  const { current, earlier, counts, earlierCounts, active } = uploadRows.view.getState();
  const newest = [...earlier.slice(-mostEntries), ...current.slice(-mostEntries)].slice(-mostEntries);
  const recorded = journal.flatMap((entry) =>
    entry.direction === 'upload'
      ? (uploadRows.find(entry.key, { bucketName: entry.bucket, owner: entry }) ?? [])
      : [],
  );
  const ids = new Set([...recorded, ...newest]);
  const entries = [...ids].flatMap((id) => entryOf(id, uploadRows.row(id)) ?? []).reverse();
  const canceled = counts.canceled + earlierCounts.canceled;
  const others = {
    active,
    attention: counts.error + earlierCounts.error,
    paused: counts.paused,
    done: counts.completed + earlierCounts.completed + canceled,
    canceled,
  };
  for (const entry of entries) {
    others[groupOf(entry)]--;
    if (entry.status === 'canceled') others.canceled--;
  }
  return { entries, others };
}

function entryOf(id: number, row: UploadRow | undefined): TransferNews | undefined {
  const status = row && statuses[row.status];
  if (!status || !row.bucketName) return undefined;
  const at = new Date(row.lastActivity).toISOString();
  return {
    ...row.owner,
    id: `upload-list:${id}`,
    direction: 'upload',
    status,
    bucket: row.bucketName,
    key: row.s3Key,
    localPath: row.filePath,
    step: isWebAddress(row.filePath) ? row.statusMessage : undefined,
    transferredBytes: row.transferredBytes,
    totalBytes: row.totalBytes,
    error: row.errorMessage,
    checksumVerified: row.checksumVerified,
    waitsFor: row.waitsFor,
    createdAt: at,
    updatedAt: at,
    // Of a failed one, only the journal knows.
    ...(status !== 'failed' && { resumable: status === 'interrupted' }),
  };
}

/**
 * Completes the journal with the upload list: files that were chosen or dropped stand only there, and of the others it
 * hears first. An upload keeps the list's id, as the journal has a new one for some tries.
 */
export function withListedUploads(
  journal: readonly TransferJournalEntry[],
  { entries }: ListedUploads,
): TransferNews[] {
  const listed = new Set(entries.map(transferOf));
  const recorded = new Map(journal.toReversed().map((entry) => [transferOf(entry), entry]));
  return [
    ...entries.map((entry) => {
      const known = recorded.get(transferOf(entry));
      return known && known.updatedAt > entry.updatedAt
        ? { ...known, id: entry.id, step: entry.step }
        : { ...known, ...entry };
    }),
    ...journal.filter((entry) => !listed.has(transferOf(entry))),
  ];
}
