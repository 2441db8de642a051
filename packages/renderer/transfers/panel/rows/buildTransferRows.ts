/*
 * Has each source's records turned into rows of one shape, then sorts them together. The order
 * matters to the caller, which keeps running rows where they were and reverses the waiting ones to
 * put the oldest first.
 */
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { RestoreQueueEntry } from '@corvane/bridge/transfers/transferList.ts';
import { crossBucketTransferRows } from './crossBucketTransferRows.ts';
import { journalTransferRows, type TransferNews } from './journalTransferRows.ts';
import { multiDownloadTransferRows } from './multiDownloadTransferRows.ts';
import { prefixMoveTransferRows } from './prefixMoveTransferRows.ts';
import { restoreTransferRows } from './restoreTransferRows.ts';
import { type TransferRow, transferGroups } from './transferRow.ts';

/** What the parts of the main process have recorded; a missing list is an empty one. */
export interface TransferSources {
  /**
   * Wider than the main process's own entries, as the feed passes the journal already merged with
   * the upload list.
   */
  journal?: readonly TransferNews[] | undefined;
  restores?: readonly RestoreQueueEntry[] | undefined;
  crossProfile?: readonly CrossProfileTransferJob[] | undefined;
  multiDownloads?: readonly MultiDownloadJob[] | undefined;
  prefixMoves?: readonly PrefixMoveJob[] | undefined;
}

/** All transfers as one list: by group, and the last changed first. */
export function buildTransferRows(sources: TransferSources): TransferRow[] {
  // The group decides first, and the time only within a group. Times are compared as text, which
  // works for ISO strings of one form; an older row gives 1 - 0 and moves down. Equal times give
  // 0, and the stable sort keeps the sequence of the sources below.
  return [
    ...journalTransferRows(sources.journal ?? []),
    ...multiDownloadTransferRows(sources.multiDownloads ?? []),
    ...prefixMoveTransferRows(sources.prefixMoves ?? []),
    ...crossBucketTransferRows(sources.crossProfile ?? []),
    ...restoreTransferRows(sources.restores ?? []),
  ].sort(
    (one, other) =>
      transferGroups.indexOf(one.group) - transferGroups.indexOf(other.group) ||
      Number(one.updatedAt < other.updatedAt) - Number(one.updatedAt > other.updatedAt),
  );
}
